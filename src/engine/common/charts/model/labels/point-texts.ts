import { DateSystem } from '../../../../cell/format/numbers/serial-date'
import { NumberFormatCache } from '../../../../cell/format/numbers/number-format'
import type { CChartDrawing } from '../chart-drawing'
import type { CChartNumberFormat, CDataSource } from '../parts/records'
import { NumberCache, TextCache } from '../data/value-cache'

/** Formats a number for display. Dates depend on the date system of the chart. */
export function formatNumber(value: number, formatCode = 'General', drawing?: CChartDrawing): string {
  const dateSystem = drawing?.chartSpace.date1904 ? DateSystem.From1904 : DateSystem.From1900
  return NumberFormatCache.get(formatCode).formatToText(value, { dateSystem })
}

/** Returns the number format of a part. The format of the cells is used if the part has none or is linked to them. */
export function formatCodeOf(
  numFmt: Readonly<CChartNumberFormat> | undefined,
  ofCells: string | undefined,
): string | undefined {
  return (numFmt?.sourceLinked ? ofCells : numFmt?.formatCode) ?? ofCells
}

/**
 * Returns the category name of a point. With several levels, the outermost one comes first. Without categories, it is
 * the number of the point.
 */
export function getCategoryText(
  source: Readonly<CDataSource> | undefined,
  index: number,
  drawing?: CChartDrawing,
): string {
  const { cache } = source ?? {}
  if (cache instanceof TextCache) return cache.at(index) ?? ''
  if (cache instanceof NumberCache) {
    const value = cache.at(index)
    return value === undefined ? '' : formatNumber(value, cache.formatAt(index), drawing)
  }
  if (!cache) return String(index + 1)
  const texts = cache.map((level, depth) => (depth === 0 ? level.at(index) : lastBefore(level, index)))
  return texts
    .toReversed()
    .filter(text => text)
    .join(' ')
}

/**
 * Returns the last text up to `index`, or undefined if there is none. A category above several points is stored only at
 * the first one.
 */
function lastBefore(level: TextCache, index: number): string | undefined {
  for (let pointIndex = index; pointIndex >= 0; pointIndex--) {
    const text = level.at(pointIndex)
    if (text !== undefined) return text
  }
  return undefined
}
