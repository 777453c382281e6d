import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { Worksheet } from '../../../cell/model/worksheet'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { stockSeries } from '../model/build-chart'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { ChartType } from '../model/types/chart-type'
import { seriesFields } from '../model/parts/series'
import { getChartType } from '../model/types/plot-type'
import type { CChartSeriesData } from '../model/data/series-data'
import { setSeriesData } from '../model/data/series-operations'
import { withNeededLegend } from './chart-operations'
import { validateForChartType } from './check-data-range'
import { sheetOf } from './followed-cells'
import { toGrid } from './range-grid'
import { guessLayout, seriesFromGrid } from './series-from-range'

/**
 * Returns the series that a chart of the type reads from the range. Empty if the range can't be used. For stock charts,
 * `inColumns` is ignored if only the other direction gives the right number of series.
 */
export function readSeries(
  sheet: Worksheet,
  range: string,
  inColumns: boolean | undefined,
  type: ChartType,
): readonly CChartSeriesData[] {
  const grid = toGrid(getRangesOfReference(range, sheet))
  if (!grid) return []
  const layout = guessLayout(grid)
  const read = (isDown: boolean) => seriesFromGrid(grid, { ...layout, inColumns: isDown }, type)
  const usesColumns = inColumns ?? layout.inColumns
  const series = read(usesColumns)
  if (type !== ChartType.stock || series.length === stockSeries) return series
  const turned = read(!usesColumns)
  return turned.length === stockSeries ? turned : series
}

/**
 * Makes the chart show the cells of the range. Its series keep their formatting. Returns `No`, or the error that
 * prevents the change. If `inColumns` is missing, the direction of the series is chosen as for a new chart.
 */
export function changeChartRange(chart: CChartDrawing, range: string, inColumns?: boolean): ErrorId {
  const sheet = sheetOf(chart)
  const type = getChartType(chart.plotArea)
  const data = sheet ? readSeries(sheet, range, inColumns, type) : []
  const error = validateForChartType(data, type)
  if (error !== c_oZylError.ID.No) return error
  const result = withNeededLegend(chart, () => setSeriesData(chart, data))
  // Removes the names and categories that the new range doesn't have.
  seriesInOrder(chart.plotArea).forEach((series, index) => {
    const { name, categories } = data[index] ?? {}
    if (!name) seriesFields.tx.set(series, undefined)
    if (!categories) seriesFields[series.isScatterLike ? 'xVal' : 'cat'].set(series, undefined)
  })
  return result
}
