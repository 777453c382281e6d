import { nested, record, string } from '../../base/records/records'
import type { CChartDrawing } from './chart-drawing'
import { seriesInOrder } from './chart-walks'
import { CDataSource } from './parts/records'

/** What a series is built from: references to cells, with the values that were last read there. */
export class CChartSeriesData extends record({
  name: nested(CDataSource),
  /** Of scatter charts the x values. */
  categories: nested(CDataSource),
  values: nested(CDataSource),
  /** The number format of the values; unset or empty: that of their cache. */
  formatCode: string,
}) {}

/** What a chart of any type could be built from again. */
export function seriesDataOf({ plotArea, chartSpace }: CChartDrawing): readonly CChartSeriesData[] {
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (!plotAreaRegion) {
    return seriesInOrder(plotArea).map(
      ({ props, categories, values }) => new CChartSeriesData({ name: props.tx, categories, values }),
    )
  }
  const shown = plotAreaRegion.series.filter(({ props }) => props.dataId !== undefined)
  return shown.map(({ props }) => {
    const block = chartSpace.chartData?.findBlock(props.dataId)
    return new CChartSeriesData({
      name: props.tx,
      categories: block?.strDim?.source,
      values: block?.numDim?.source,
    })
  })
}
