import { millimetresPerInch, millimetresPerPoint } from '../base/constants/units'

/** Values are those of the settings. */
export const RulerUnit = { Point: 0, Centimetre: 1, Inch: 2 } as const
export type RulerUnit = (typeof RulerUnit)[keyof typeof RulerUnit]

interface Scale {
  /** Between two marks, in mm. */
  readonly step: number
  /** Every so many marks there is a number, and between two numbers a longer mark at half the way. */
  readonly marks: number
  /** What the first number counts. */
  readonly value: number
  /** Dragged things move in steps of so many mm. */
  readonly grid: number
}

const scales: Readonly<Record<RulerUnit, Scale>> = {
  [RulerUnit.Centimetre]: { step: 2.5, marks: 4, value: 1, grid: 1.25 },
  [RulerUnit.Inch]: { step: millimetresPerInch / 8, marks: 8, value: 1, grid: millimetresPerInch / 16 },
  [RulerUnit.Point]: { step: 12 * millimetresPerPoint, marks: 3, value: 36, grid: millimetresPerInch / 16 },
}

/** Numbers closer than this, in layout pixels, leave out every second. */
const closestNumbers = 18

interface RulerMark {
  /** In mm on the page. */
  readonly position: number
  /** Missing: a line. */
  readonly text?: string
  /** The line at half the way between two numbers. */
  readonly isLong: boolean
}

/** The marks of a ruler from `start` to `end`, which counts both ways from `origin`; all in mm. */
export function rulerMarks(
  unit: RulerUnit,
  { start, end, origin }: { readonly start: number; readonly end: number; readonly origin: number },
  pixelsPerMm: number,
): readonly RulerMark[] {
  const { step, marks, value } = scales[unit]
  const between = step * marks * pixelsPerMm
  if (!(between > 0)) return []
  let every = 1
  while (between * every < closestNumbers) every *= 2
  const found: RulerMark[] = []
  // So dense that nobody could tell them apart, lines are left out with the numbers.
  const stride = every > 1 ? marks * every : 1
  for (let i = Math.ceil((start - origin) / step / stride) * stride; origin + i * step <= end; i += stride) {
    const position = origin + i * step
    if (i % (marks * every) !== 0) found.push({ position, isLong: i % marks === marks / 2 })
    else if (i !== 0) found.push({ position, text: String((Math.abs(i) / marks) * value), isLong: false })
  }
  return found
}

/** Moves a position, counted from `origin`, onto the grid of the unit. */
export function onGrid(unit: RulerUnit, position: number, origin: number): number {
  const { grid } = scales[unit]
  return origin + Math.round((position - origin) / grid) * grid
}
