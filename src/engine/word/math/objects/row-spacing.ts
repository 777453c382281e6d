import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { FontRecord } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { MathAlignment, MathSpacing, spacingFactors } from '../math-kinds'

/** Size of a row above and below its baseline, in mm. */
export interface RowSize {
  readonly ascent: number
  readonly descent: number
}

interface RowRules {
  readonly rowSpacingRule?: MathSpacing | undefined
  readonly rowSpacing?: number | undefined
  readonly baseAlignment?: MathAlignment | undefined
}

/**
 * Largest distances that can be entered: `exactly` in twentieths of a point, `multiple` in half lines. Damaged files
 * can have larger ones.
 */
export const mostSpacing = { exactly: 633_600, multiple: 222 } as const

/** Converts a stored length from twentieths of a point to mm, and limits it to the valid range. */
export function millimetresOf(twips: number | undefined = 0): number {
  return (Math.max(0, Math.min(twips, mostSpacing.exactly)) * millimetresPerPoint) / 20
}

/**
 * Limits a stored multiple to the valid range. It counts half lines between rows, or units of 0.21163 em between
 * columns.
 */
export function multipleOf(value: number | undefined = 0): number {
  return Math.max(0, Math.min(value, mostSpacing.multiple))
}

const measurer = new FontTextMeasurer()

/** Least distance between the contents of two rows, as a part of the font size. */
const leastDistance = 0.15

/**
 * Returns the baseline of each row, in mm below the baseline of the object. `axis` is the height of the mathematical
 * axis above a baseline, in mm.
 */
export function baselinesOf(
  rows: readonly RowSize[],
  { rowSpacingRule = MathSpacing.Single, rowSpacing, baseAlignment }: RowRules,
  font: Readonly<FontRecord>,
  axis: number,
): readonly number[] {
  measurer.setFont(font)
  const line = measurer.getHeight()
  const distance =
    rowSpacingRule === MathSpacing.Exactly
      ? millimetresOf(rowSpacing)
      : rowSpacingRule === MathSpacing.Multiple
        ? (multipleOf(rowSpacing) / 2) * line
        : spacingFactors[rowSpacingRule] * line
  const least = rowSpacingRule === MathSpacing.Exactly ? -Infinity : leastDistance * font.size * millimetresPerPoint
  const baselines: number[] = []
  rows.forEach(({ ascent }, i) => {
    const before = rows[i - 1]
    const last = baselines.at(-1)
    baselines.push(before && last !== undefined ? last + Math.max(distance, before.descent + least + ascent) : 0)
  })
  const [first, last] = [rows[0], rows.at(-1)]
  const end = baselines.at(-1)
  if (!first || !last || end === undefined || baseAlignment === MathAlignment.Start) return baselines
  const base = baseAlignment === MathAlignment.End ? end : (end + last.descent - first.ascent) / 2 + axis
  return baselines.map(baseline => baseline - base)
}
