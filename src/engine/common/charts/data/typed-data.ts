/*
 * Writes what the user typed for one part of a series into the chart. Names are handed to
 * `setSeriesName`, while categories and values are parsed here and stored only once there is a
 * source, so invalid text leaves them unchanged.
 */
import { withDataWorkbook } from '../../../cell/model/external/current-data-workbook'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { seriesFields } from '../model/parts/series'
import { setSeriesName } from '../model/data/typed-names'
import { sheetOf } from './followed-cells'
import { parseCategoryReference, parseLiteralValues, parseValuesReference } from './series-references'

const { ChartReferenceError, No } = c_oZylError.ID

/**
 * Changes the name, categories or values of a series to what the user has typed. The chart must be on a sheet. Returns
 * `No` or the error.
 */
export function putSeriesReference(
  chart: CChartDrawing,
  seriesIndex: number,
  role: 'name' | 'categories' | 'values',
  text: string,
): ErrorId {
  const sheet = sheetOf(chart)
  const series = seriesInOrder(chart.plotArea)[seriesIndex]
  if (!sheet || !series) return ChartReferenceError
  if (role === 'name') return withDataWorkbook(sheet.workbook, () => setSeriesName(series, text)).error
  // Constants are tried first, and any other text is then parsed as a reference, whose error is
  // the one returned. Texts are kept only for categories: in values, a text among the constants
  // counts as 0.
  const literal = parseLiteralValues(text, role === 'categories')
  const parse = role === 'values' ? parseValuesReference : parseCategoryReference
  const { error, source } = literal.error === No ? literal : parse(text, sheet)
  if (!source) return error
  const { cat, val, xVal, yVal } = seriesFields
  // Scatter-like series store their categories as x values and their values as y values.
  const [categories, values] = series.isScatterLike ? [xVal, yVal] : [cat, val]
  const field = role === 'values' ? values : categories
  field.set(series, source)
  return No
}
