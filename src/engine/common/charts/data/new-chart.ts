import { runWithoutHistory } from '../../base/history/run-without-history'
import { CTransform2D } from '../../drawing/format/transform'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { buildChartFromSeries, newChartSize } from '../model/build-chart'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartSettings } from '../model/chart-settings'
import { ChartType } from '../model/chart-type'
import { sampleSeries } from '../model/sample-series'
import { applyTitleAndLegend } from './chart-operations'

interface Room {
  readonly width: number
  readonly height: number
}

/** A chart of sample numbers, smaller in proportion where it has less room than that, in mm. */
export function makeChartForType(settings: CChartSettings, room: Room): CChartDrawing | undefined {
  return runWithoutHistory(() => {
    const { width, height } = newChartSize
    const factor = Math.min(1, room.width / width, room.height / height)
    const chart =
      buildChartFromSeries(sampleSeries(settings.type), settings) ??
      buildChartFromSeries(sampleSeries(ChartType.columnClustered), settings)
    if (!chart) return undefined
    applyTitleAndLegend(chart, settings)
    shapeFields.xfrm.set(chart, new CTransform2D({ offX: 0, offY: 0, extX: width * factor, extY: height * factor }))
    return chart
  })
}
