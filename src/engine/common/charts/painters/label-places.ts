import type { Point } from '../../graphics/matrix-2d'
import type { ChartMetrics } from '../layout/chart-metrics'
import { LabelPosition } from '../model/chart-codes'
import type { LabelBox } from './chart-painter'

/** Distance between a point and its label, in pixels. */
export const labelDistance = 5

/**
 * Returns the upper left corner of a label that is centred on a point or placed beside it, in mm. The label stays
 * inside the chart. Undefined for gaps.
 */
export function placeAtPoint({ x, y }: Point, label: LabelBox, metrics: ChartMetrics): Point | undefined {
  if (!Number.isFinite(x + y)) return undefined
  const { height, position, width } = label
  const gap = labelDistance / metrics.pxPerMm
  const { b, l, r, t } = LabelPosition
  const across = position === l ? -width / 2 - gap : position === r ? width / 2 + gap : 0
  const down = position === t ? -height / 2 - gap : position === b ? height / 2 + gap : 0
  return keepInChart({ x: x - width / 2 + across, y: y - height / 2 + down }, label, metrics)
}

/**
 * Moves a label so that it is inside the chart. If it is larger than the chart, it extends beyond the left or upper
 * edge.
 */
export function keepInChart({ x, y }: Point, { width, height }: LabelBox, metrics: ChartMetrics): Point {
  const { chartHeightPx, chartWidthPx, pxPerMm } = metrics
  return {
    x: Math.min(Math.max(x, 0), chartWidthPx / pxPerMm - width),
    y: Math.min(Math.max(y, 0), chartHeightPx / pxPerMm - height),
  }
}
