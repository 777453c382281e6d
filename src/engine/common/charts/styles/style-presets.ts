import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartType } from '../model/chart-type'

/** Gives the chart one of the designs of that type, by default the first one. */
export function applyDesign(_drawing: CChartDrawing, _type: ChartType, _design?: number): void {}

/** The ids of the designs that are offered for charts of that type. */
export function designsOf(_type: ChartType): readonly number[] {
  return []
}
