import { c_oZylError } from '../../../base/constants/error-ids'
import { chartDataSource, type ReferenceParseResult } from './data-source'
import { textSource } from '../parts/records'
import { seriesFields, type ChartSeries } from '../parts/series'

const { ChartReferenceError, DataRangeError, No } = c_oZylError.ID

/**
 * Sets the name of a series from typed text: a reference to a cell, a formula that is only a text constant, or the name
 * itself.
 */
export function setSeriesName(series: ChartSeries, text: string): ReferenceParseResult {
  if (text === '') return { error: ChartReferenceError }
  const parsed = chartDataSource.parse?.(text, 'name')
  // The text refers to cells, but not to any that can provide a name.
  if (parsed && parsed.error !== No && parsed.error !== ChartReferenceError) return parsed
  const constant = text.startsWith('=') ? chartDataSource.readStringConstant?.(text) : text
  const source = parsed?.source ?? (constant === undefined ? undefined : textSource(constant))
  if (!source) return { error: DataRangeError }
  seriesFields.tx.set(series, source)
  return { error: No, source }
}
