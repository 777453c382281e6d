import { runWithoutHistory } from '../../base/history/run-without-history'
import { CTransform2D } from '../../drawing/format/transform'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { buildChartFromSeries, newChartSize } from '../model/build-chart'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartSettings } from '../model/chart-settings'
import { ChartType } from '../model/types/chart-type'
import { sampleSeries } from '../model/data/sample-series'
import type { CChartSeriesData } from '../model/data/series-data'
import { plotTypeOf } from '../model/types/type-table'
import { applyNewTitleAndLegend } from './chart-operations'
import { placeInOwnCells } from './own-cells'

/** Largest size of a new chart, in mm. */
interface Room {
  readonly width: number
  readonly height: number
}

/**
 * Creates a chart of the given type with sample data. If there can be no chart of this type, it has clustered columns.
 * It is scaled down if `room` is smaller than the usual size.
 */
export function makeChartForType(settings: CChartSettings, room: Room): CChartDrawing | undefined {
  return runWithoutHistory(() => {
    const { width, height } = newChartSize
    const factor = Math.min(1, room.width / width, room.height / height)
    const chart =
      buildChartFromSeries(samplesInCells(settings.type), settings) ??
      buildChartFromSeries(samplesInCells(ChartType.columnClustered), settings)
    if (!chart) return undefined
    applyNewTitleAndLegend(chart, settings)
    shapeFields.xfrm.set(chart, new CTransform2D({ offX: 0, offY: 0, extX: width * factor, extY: height * factor }))
    return chart
  })
}

function samplesInCells(type: ChartType): readonly CChartSeriesData[] {
  const samples = sampleSeries(type)
  // A pie chart only shows its first series.
  return placeInOwnCells(plotTypeOf(type)?.plot === 'pie' ? samples.slice(0, 1) : samples)
}
