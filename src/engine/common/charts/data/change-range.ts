import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { Worksheet } from '../../../cell/model/worksheet'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import type { ChartType } from '../model/chart-type'
import { seriesFields } from '../model/parts/series'
import { getChartType } from '../model/plot-type'
import type { CChartSeriesData } from '../model/series-data'
import { setSeriesData } from '../model/series-operations'
import { validateForChartType } from './check-data-range'
import { sheetOf } from './followed-cells'
import { toGrid } from './range-grid'
import { guessLayout, seriesFromGrid } from './series-from-range'

/** The series that a chart of the type makes of these cells; none when it can't read them. */
export function readSeries(
  sheet: Worksheet,
  range: string,
  inColumns: boolean | undefined,
  type: ChartType,
): readonly CChartSeriesData[] {
  const grid = toGrid(getRangesOfReference(range, sheet))
  if (!grid) return []
  const layout = guessLayout(grid)
  return seriesFromGrid(grid, { ...layout, inColumns: inColumns ?? layout.inColumns }, type)
}

/**
 * The chart shows these cells from now on, and its series keep their looks. Answers `No`, or why it can't. Without `inColumns`, the
 * series run as they would in a new chart.
 */
export function changeChartRange(chart: CChartDrawing, range: string, inColumns?: boolean): ErrorId {
  const sheet = sheetOf(chart)
  const type = getChartType(chart.plotArea)
  const data = sheet ? readSeries(sheet, range, inColumns, type) : []
  const error = validateForChartType(data, type)
  if (error !== c_oZylError.ID.No) return error
  const result = setSeriesData(chart, data)
  // Names and categories that the cells don't have any more would stay.
  seriesInOrder(chart.plotArea).forEach((series, place) => {
    const { name, categories } = data[place] ?? {}
    if (!name) seriesFields.tx.set(series, undefined)
    if (!categories) seriesFields[series.isScatterLike ? 'xVal' : 'cat'].set(series, undefined)
  })
  return result
}
