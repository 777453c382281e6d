import { millimetresPerInch, millimetresPerPoint } from '../base/constants/units'

/** Unit of the rulers. The values are those of the settings. */
export const RulerUnit = { Point: 0, Centimetre: 1, Inch: 2 } as const
export type RulerUnit = (typeof RulerUnit)[keyof typeof RulerUnit]

interface Scale {
  /** Distance between two marks, in mm. */
  readonly step: number
  /** Number of marks from one number to the next. The mark half-way between two numbers is longer. */
  readonly marks: number
  /** Value of the first number. */
  readonly value: number
  /** Step in which dragged objects move, in mm. */
  readonly grid: number
}

const scales: Readonly<Record<RulerUnit, Scale>> = {
  [RulerUnit.Centimetre]: { step: 2.5, marks: 4, value: 1, grid: 1.25 },
  [RulerUnit.Inch]: { step: millimetresPerInch / 8, marks: 8, value: 1, grid: millimetresPerInch / 16 },
  [RulerUnit.Point]: { step: 12 * millimetresPerPoint, marks: 3, value: 36, grid: millimetresPerInch / 16 },
}

/**
 * Smallest distance between two numbers, in layout pixels. If they would be closer, only every second number is shown,
 * or every fourth, and so on.
 */
const closestNumbers = 18

interface RulerMark {
  /** Position on the page, in mm. */
  readonly position: number
  /** Number to show, or undefined for a line. */
  readonly text?: string
  /** Whether this is the line half-way between two numbers. */
  readonly isLong: boolean
}

/**
 * Returns the marks of a ruler from `start` to `end`, which count in both directions from `origin`. All positions are
 * in mm.
 */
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
  // If numbers are left out, lines are too, because they would be too dense to distinguish.
  const stride = every > 1 ? marks * every : 1
  for (let i = Math.ceil((start - origin) / step / stride) * stride; origin + i * step <= end; i += stride) {
    const position = origin + i * step
    if (i % (marks * every) !== 0) found.push({ position, isLong: i % marks === marks / 2 })
    else if (i !== 0) found.push({ position, text: String((Math.abs(i) / marks) * value), isLong: false })
  }
  return found
}

/** Rounds a position to the grid of the unit, which begins at `origin`. */
export function onGrid(unit: RulerUnit, position: number, origin: number): number {
  const { grid } = scales[unit]
  return origin + Math.round((position - origin) / grid) * grid
}
