import { translate } from '../../../base/translate'
import { ChartType } from '../types/chart-type'
import { CDataSource, textSource } from '../parts/records'
import { CChartSeriesData } from './series-data'
import { plotTypeOf } from '../types/type-table'
import { NumberCache, TextCache } from './value-cache'

const columns = [
  [4.3, 2.5, 3.5, 4.5],
  [2.4, 4.4, 1.8, 2.8],
  [2, 2, 3, 5],
]
const points = [
  [0.7, 1.8, 2.6, 3.4],
  [2.7, 3.2, 0.8, 1.5],
]
/** Opening, highest, lowest and closing prices for two rising days, then two falling days. */
const prices = [
  [24, 30, 38, 33],
  [34, 41, 42, 36],
  [21, 28, 30, 25],
  [31, 39, 32, 27],
]

/** Returns the data that a chart type shows in galleries, and in a new chart until the user enters other data. */
export function sampleSeries(type: ChartType): readonly CChartSeriesData[] {
  const { plot } = plotTypeOf(type) ?? {}
  const isScatter = plot === 'scatter' || plot === 'bubble'
  const rows = type === ChartType.stock ? prices : isScatter ? points : columns
  const names = TextCache.of(...[1, 2, 3, 4].map(number => `${translate('Category')} ${number}`))
  const categories = new CDataSource({ cache: isScatter ? NumberCache.of([1, 2, 3, 4]) : names })
  return rows.map((numbers, index) => {
    const name = textSource(`${translate('Series')} ${index + 1}`)
    return new CChartSeriesData({ name, categories, values: new CDataSource({ cache: NumberCache.of(numbers) }) })
  })
}
