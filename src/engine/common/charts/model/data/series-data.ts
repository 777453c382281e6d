import { nested, record, string } from '../../../base/records/records'
import type { CChartDrawing } from '../chart-drawing'
import { seriesInOrder } from '../chart-walks'
import { CDataSource } from '../parts/records'

/** Data from which a series is created: references to cells, with the values that were last read there. */
export class CChartSeriesData extends record({
  name: nested(CDataSource),
  /** Category names. For scatter charts, the x values. */
  categories: nested(CDataSource),
  values: nested(CDataSource),
  /** Number format of the values. If it is unset or empty, the format of their cache is used. */
  formatCode: string,
}) {}

/** Returns the data of all series, from which a chart of any type can be created. */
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
