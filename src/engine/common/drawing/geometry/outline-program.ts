import { emuPerMillimetre } from '../../base/constants/units'
import { lazy } from '../../base/lazy'
import { ellipseParameter, unitsPerRadian } from './ellipse-arc'
import { Geometry } from './geometry'
import { GuideProgram } from './guide-formulas'
import { PathCommandId, type CPathCommandList, type PathValue } from './path-commands'
import { commandLengths, noCommand } from './path-numbers'
import { presetDefinition, presetGeometry, wholeGeometry } from './preset-geometries'

/**
 * Compiled adjustment handle. `first` and `second` are the names of its adjustments. `indexes` are those of x, y and
 * the minimum and maximum of both adjustments in the guide values.
 */
export interface HandleProgram {
  readonly first: string | undefined
  readonly second: string | undefined
  readonly indexes: readonly number[]
}

interface PathProgram {
  readonly list: Readonly<CPathCommandList>
  /** Id of each command, followed by the indexes of its values. */
  readonly steps: readonly number[]
}

/** Number of values of each command, by its id. */
const valueCounts = commandLengths.map(length => length - 1)
valueCounts[PathCommandId.arcTo] = valueCounts[PathCommandId.secondArc] = 4

/** Compiled outline, whose names and numbers are replaced by indexes into the values of its guides. */
export class OutlineProgram {
  /** Geometry from which the program was compiled. Its lists are compared in `serves`. */
  readonly source: Readonly<Geometry>
  readonly guides: GuideProgram
  /** Indexes of the left, top, right and bottom of the text rectangle. */
  readonly rect: readonly number[]
  readonly xyHandles: readonly HandleProgram[]
  readonly polarHandles: readonly HandleProgram[]
  /** Indexes of the angle, x and y of each connection site. */
  readonly sites: readonly (readonly number[])[]
  readonly paths: readonly PathProgram[]

  constructor(source: Readonly<Geometry>) {
    this.source = source
    const whole = wholeGeometry(source)
    const guides = new GuideProgram(whole)
    this.guides = guides
    const indexesOf = (...values: readonly (PathValue | undefined)[]): number[] =>
      values.map(value => guides.indexOf(value))
    const { l = 'l', t = 't', r = 'r', b = 'b' } = whole.rect ?? {}
    this.rect = indexesOf(l, t, r, b)
    const { xyHandles = [], polarHandles = [], connectionSites = [], paths = [] } = whole
    this.xyHandles = xyHandles.map(({ pos, gdRefX, minX, maxX, gdRefY, minY, maxY }) => ({
      first: gdRefX,
      second: gdRefY,
      indexes: indexesOf(pos.x, pos.y, minX, maxX, minY, maxY),
    }))
    this.polarHandles = polarHandles.map(({ pos, gdRefAng, minAng, maxAng, gdRefR, minR, maxR }) => ({
      first: gdRefAng,
      second: gdRefR,
      indexes: indexesOf(pos.x, pos.y, minAng, maxAng, minR, maxR),
    }))
    this.sites = connectionSites.map(({ ang, pos }) => indexesOf(ang, pos.x, pos.y))
    this.paths = paths.map(list => {
      const steps: number[] = []
      for (const { id, values } of list.commands ?? []) {
        steps.push(id)
        for (let i = 0; i < (valueCounts[id] ?? 0); i++) steps.push(guides.indexOf(values[i]))
      }
      return { list, steps }
    })
  }

  /**
   * Whether the program can also be used for another geometry, which may only differ in the values of its adjustments.
   */
  serves({ preset, guides, xyHandles, polarHandles, connectionSites, rect, paths, adjustments }: Outline): boolean {
    const { source } = this
    return (
      source.preset === preset &&
      source.guides === guides &&
      source.xyHandles === xyHandles &&
      source.polarHandles === polarHandles &&
      source.connectionSites === connectionSites &&
      source.rect === rect &&
      source.paths === paths &&
      source.adjustments?.length === adjustments?.length &&
      (adjustments ?? []).every(({ name }, i) => name === source.adjustments?.[i]?.name)
    )
  }
}

type Outline = Readonly<Geometry>

const presetPrograms = new Map<string, OutlineProgram>()
/** Programs of custom outlines. The key is one of the geometry's own lists, which its copies share. */
const ownPrograms = new WeakMap<object, OutlineProgram>()
const emptyProgram = lazy(() => new OutlineProgram(new Geometry()))

export function programOf(geometry: Readonly<Geometry>): OutlineProgram {
  const { preset, guides, xyHandles, polarHandles, connectionSites, rect, paths } = geometry
  const ownList = paths ?? guides ?? xyHandles ?? polarHandles ?? connectionSites ?? rect
  if (!ownList) return preset === undefined ? emptyProgram() : presetProgram(preset)
  const known = ownPrograms.get(ownList)
  if (known?.serves(geometry)) return known
  const program = new OutlineProgram(geometry)
  ownPrograms.set(ownList, program)
  return program
}

/** Returns the program of a preset, or that of `rect` if the name is unknown. */
function presetProgram(preset: string): OutlineProgram {
  const known = presetPrograms.get(preset)
  if (known) return known
  if (!presetDefinition(preset)) return presetProgram('rect')
  const program = new OutlineProgram(presetGeometry(preset))
  presetPrograms.set(preset, program)
  return program
}

/**
 * Calculates a path for one size and writes it to `numbers`; see `PathNumbers`. The guides must have been evaluated for
 * that size. Coordinates are in EMU, unless the path has a size of its own.
 */
export function calculatePath(
  { list, steps }: PathProgram,
  guideValues: readonly number[],
  width: number,
  height: number,
  numbers: number[],
): void {
  const { pathW = 0, pathH = 0 } = list
  const scaleX = pathW > 0 ? width / pathW : 1 / emuPerMillimetre
  const scaleY = pathH > 0 ? height / pathH : 1 / emuPerMillimetre
  let count = 0
  // Current point, and start of the current subpath
  let x = 0
  let y = 0
  let startX = 0
  let startY = 0
  for (let stepIndex = 0; stepIndex < steps.length;) {
    const id = steps[stepIndex] ?? 0
    const valueCount = valueCounts[id] ?? 0
    const commandIndex = count
    numbers[count++] = id
    if (id === PathCommandId.arcTo || id === PathCommandId.secondArc) {
      const wR = guideValues[steps[stepIndex + 1] ?? 0] ?? 0
      const hR = guideValues[steps[stepIndex + 2] ?? 0] ?? 0
      const from = (guideValues[steps[stepIndex + 3] ?? 0] ?? 0) / unitsPerRadian
      const sweep = (guideValues[steps[stepIndex + 4] ?? 0] ?? 0) / unitsPerRadian
      const start = ellipseParameter(from, wR, hR)
      const end = ellipseParameter(from + sweep, wR, hR)
      const radiusX = wR * scaleX
      const radiusY = hR * scaleY
      numbers[count++] = x
      numbers[count++] = y
      numbers[count++] = radiusX
      numbers[count++] = radiusY
      numbers[count++] = start
      numbers[count++] = end - start
      if (areFinite(numbers, commandIndex, count)) {
        x += radiusX * (Math.cos(end) - Math.cos(start))
        y += radiusY * (Math.sin(end) - Math.sin(start))
      }
    } else {
      for (let i = 1; i <= valueCount; i += 2) {
        numbers[count++] = (guideValues[steps[stepIndex + i] ?? 0] ?? 0) * scaleX
        numbers[count++] = (guideValues[steps[stepIndex + i + 1] ?? 0] ?? 0) * scaleY
      }
      if (id === PathCommandId.close) {
        x = startX
        y = startY
      } else if (areFinite(numbers, commandIndex, count)) {
        x = numbers[count - 2] ?? 0
        y = numbers[count - 1] ?? 0
        if (id === PathCommandId.moveTo) {
          startX = x
          startY = y
        }
      }
    }
    if (!areFinite(numbers, commandIndex, count)) {
      numbers[commandIndex] = noCommand
      count = commandIndex + 1
    }
    stepIndex += 1 + valueCount
  }
  numbers.length = count
}

function areFinite(numbers: readonly number[], start: number, end: number): boolean {
  for (let i = start; i < end; i++) if (!Number.isFinite(numbers[i])) return false
  return true
}
