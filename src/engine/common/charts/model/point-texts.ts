import { DateSystem } from '../../../cell/format/numbers/serial-date'
import { NumberFormatCache } from '../../../cell/format/numbers/number-format'
import type { CChartDrawing } from './chart-drawing'
import type { CChartNumberFormat, CDataSource } from './parts/records'
import { NumberCache, TextCache } from './value-cache'

/** A number as the chart shows it. */
export function formatNumber(value: number, formatCode = 'General', drawing?: CChartDrawing): string {
  const dateSystem = drawing?.chartSpace.date1904 ? DateSystem.From1904 : DateSystem.From1900
  return NumberFormatCache.get(formatCode).formatToText(value, { dateSystem })
}

/** The format that a part names, unless the cells have it. */
export function formatCodeOf(
  numFmt: Readonly<CChartNumberFormat> | undefined,
  ofCells: string | undefined,
): string | undefined {
  return (numFmt?.sourceLinked ? ofCells : numFmt?.formatCode) ?? ofCells
}

/** The category of a point: with several levels, the outermost one first. Points without one have their number. */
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

/** What stands above several categories is named once. */
function lastBefore(level: TextCache, index: number): string | undefined {
  for (let place = index; place >= 0; place--) {
    const text = level.at(place)
    if (text !== undefined) return text
  }
  return undefined
}
