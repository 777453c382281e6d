import type { CChartDrawing } from '../model/chart-drawing'
import { seriesOf } from '../model/chart-walks'
import { isTree, variesByPoint } from './point-format'

/**
 * Whether a legend says more than the title of the chart, because there are several series, or points with their own
 * colours.
 */
export function needsLegend({ plotArea }: CChartDrawing): boolean {
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (plotAreaRegion) return plotAreaRegion.series.some(isTree)
  return seriesOf(plotArea).length > 1 || plotArea?.plots.some(variesByPoint) === true
}
