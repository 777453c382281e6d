import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { stockSeries } from '../model/build-chart'
import { ChartType } from '../model/types/chart-type'
import type { CChartSeriesData } from '../model/data/series-data'
import { mostSeries } from '../model/data/series-operations'
import { needsXValues } from './series-from-range'

const { ChartPointCountError, ChartReferenceError, ChartSeriesCountError, MaxDataSeriesError, No, StockChartError } =
  c_oZylError.ID

/** Largest number of points in a series. */
const mostPoints = 32_000

/** Returns `No` if a chart of the type can show the series, otherwise the error. */
export function validateForChartType(series: readonly CChartSeriesData[], type: ChartType): ErrorId {
  const counts = series.map(({ values }) => values?.numbers?.count ?? 0)
  if (series.length === 0) return ChartReferenceError
  if (type === ChartType.stock) {
    return series.length === stockSeries && counts.every(count => count > 0) ? No : StockChartError
  }
  // The x values count as one series.
  if (needsXValues(type) && !series[0]?.categories) return ChartSeriesCountError
  if (series.length > mostSeries) return MaxDataSeriesError
  return counts.some(count => count > mostPoints) ? ChartPointCountError : No
}
