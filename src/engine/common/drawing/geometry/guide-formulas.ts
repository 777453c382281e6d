import { emuPerMillimetre } from '../../base/constants/units'
import { unitsPerRadian } from './ellipse-arc'
import { GuideFormula, type CAdjustment, type Geometry } from './geometry'
import type { PathValue } from './path-commands'

// Sizes that built-in guides are fractions of
const Base = { One: 0, Width: 1, Height: 2, Shorter: 3, Longer: 4 } as const

const angle = 5_400_000

const builtIn = new Map<string, readonly [base: number, factor: number]>([
  ['w', [Base.Width, 1]],
  ['h', [Base.Height, 1]],
  ['l', [Base.One, 0]],
  ['t', [Base.One, 0]],
  ['r', [Base.Width, 1]],
  ['b', [Base.Height, 1]],
  ['hc', [Base.Width, 1 / 2]],
  ['vc', [Base.Height, 1 / 2]],
  ['ss', [Base.Shorter, 1]],
  ['ls', [Base.Longer, 1]],
  ['cd2', [Base.One, 2 * angle]],
  ['cd3', [Base.One, (4 / 3) * angle]],
  ['cd4', [Base.One, angle]],
  ['cd8', [Base.One, angle / 2]],
  ['3cd4', [Base.One, 3 * angle]],
  ['3cd8', [Base.One, 1.5 * angle]],
  ['5cd8', [Base.One, 2.5 * angle]],
  ['7cd8', [Base.One, 3.5 * angle]],
  ...[2, 3, 4, 5, 6, 8, 10, 12, 32].flatMap(n => [
    [`wd${n}`, [Base.Width, 1 / n]] as const,
    [`hd${n}`, [Base.Height, 1 / n]] as const,
  ]),
  ...[2, 4, 6, 8, 16, 32].map(n => [`ssd${n}`, [Base.Shorter, 1 / n]] as const),
])

/** Numbers per step: the formula, the index of the result and the indexes of x, y and z. */
const stepLength = 5

/**
 * Compiled guides of an outline, whose names are replaced by indexes into one array of numbers. This way a dragged
 * handle can evaluate them with every movement without allocating memory. Lengths are in EMU, as are literal numbers in
 * outlines.
 */
export class GuideProgram {
  /** Values calculated by the last call of `evaluate`. */
  readonly values: number[] = []
  private readonly indexes = new Map<string, number>()
  private readonly sizes: { readonly index: number; readonly base: number; readonly factor: number }[] = []
  private readonly steps: number[] = []
  private readonly adjustments = new Map<string, { readonly index: number; readonly value: number }>()

  constructor({ adjustments = [], guides = [] }: Pick<Readonly<Geometry>, 'adjustments' | 'guides'>) {
    for (const { name = '', value } of adjustments) {
      const number = numberOf(value)
      const index = this.values.push(number) - 1
      this.indexes.set(name, index)
      this.adjustments.set(name, { index, value: number })
    }
    for (const { name = '', fmla = GuideFormula.val, x, y, z } of guides) {
      const [px, py, pz] = [this.indexOf(x), this.indexOf(y), this.indexOf(z)]
      const index = this.values.push(0) - 1
      this.steps.push(fmla, index, px, py, pz)
      // From here on the name refers to this guide, even if it had a different meaning before.
      this.indexes.set(name, index)
    }
  }

  /** Returns the index of the value of a guide or a number in `values`. Unknown names have the value 0. */
  indexOf(value: PathValue | undefined): number {
    if (typeof value === 'string') {
      const known = this.indexes.get(value)
      if (known !== undefined) return known
      const size = builtIn.get(value)
      if (size) {
        const index = this.values.push(0) - 1
        this.indexes.set(value, index)
        this.sizes.push({ index, base: size[0], factor: size[1] })
        return index
      }
    }
    return this.values.push(numberOf(value)) - 1
  }

  /**
   * Calculates and returns all values for a size in mm. Adjustments that are not given keep the values of the outline.
   */
  evaluate(width: number, height: number, adjustments: readonly Readonly<CAdjustment>[] = []): readonly number[] {
    const { values, steps } = this
    const w = width * emuPerMillimetre
    const h = height * emuPerMillimetre
    for (const { index, base, factor } of this.sizes) values[index] = factor * sizeOf(base, w, h)
    for (const { index, value } of this.adjustments.values()) values[index] = value
    for (const { name = '', value } of adjustments) {
      const adjustment = this.adjustments.get(name)
      if (adjustment) values[adjustment.index] = numberOf(value)
    }
    for (let at = 0; at < steps.length; at += stepLength) {
      const x = values[steps[at + 2] ?? 0] ?? 0
      const y = values[steps[at + 3] ?? 0] ?? 0
      const z = values[steps[at + 4] ?? 0] ?? 0
      values[steps[at + 1] ?? 0] = calculate(steps[at] ?? GuideFormula.val, x, y, z)
    }
    return values
  }
}

/** Converts a literal value to a number. Adjustments can also contain the name of a built-in angle. */
export function numberOf(value: PathValue | undefined): number {
  const number = Number(value)
  if (Number.isFinite(number)) return number
  const [base, factor] = builtIn.get(String(value)) ?? noGuide
  return base === Base.One ? factor : 0
}

const noGuide = [Base.One, 0] as const

function sizeOf(base: number, w: number, h: number): number {
  if (base === Base.Width) return w
  if (base === Base.Height) return h
  if (base === Base.Shorter) return Math.min(w, h)
  return base === Base.Longer ? Math.max(w, h) : 1
}

function calculate(formula: number, x: number, y: number, z: number): number {
  switch (formula) {
    case GuideFormula['*/']:
      return z === 0 ? 0 : (x * y) / z
    case GuideFormula['+-']:
      return x + y - z
    case GuideFormula['+/']:
      return z === 0 ? 0 : (x + y) / z
    case GuideFormula['?:']:
      return x > 0 ? y : z
    case GuideFormula.abs:
      return Math.abs(x)
    case GuideFormula.at2:
      return Math.atan2(y, x) * unitsPerRadian
    case GuideFormula.cat2:
      return x * Math.cos(Math.atan2(z, y))
    case GuideFormula.sat2:
      return x * Math.sin(Math.atan2(z, y))
    case GuideFormula.cos:
      return x * Math.cos(y / unitsPerRadian)
    case GuideFormula.sin:
      return x * Math.sin(y / unitsPerRadian)
    case GuideFormula.tan:
      return x * Math.tan(y / unitsPerRadian)
    case GuideFormula.max:
      return Math.max(x, y)
    case GuideFormula.min:
      return Math.min(x, y)
    case GuideFormula.mod:
      return Math.hypot(x, y, z)
    case GuideFormula.pin:
      return y < x ? x : y > z ? z : y
    case GuideFormula.sqrt:
      return Math.sqrt(Math.max(0, x))
    default:
      return x
  }
}
