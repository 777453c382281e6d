import type { ChartMetrics } from './chart-metrics'

/** How much is free between everything that stands at one side of the plot, in mm. The extents are 0 for what isn't there. */
export function edgeGap(
  { standardGap, pxPerMm }: Pick<ChartMetrics, 'standardGap' | 'pxPerMm'>,
  labels: number,
  axisTitle: number,
  legend: number,
  chartTitle: number,
): number {
  const gap = standardGap / pxPerMm
  if (chartTitle) return gap * (axisTitle ? 2 : labels ? 1 : 1.5)
  if (axisTitle) return gap * (legend ? 1.5 : 1)
  return gap * (labels && !legend ? 0.5 : 1)
}

/** Margins that leave nothing for the plot, or are none, become sound ones. */
export function clampMargins({ margins, chartWidthPx, chartHeightPx, standardGap }: ChartMetrics): void {
  for (const side of ['left', 'right', 'top', 'bottom'] as const) if (margins[side] < 0) margins[side] = standardGap
  if (margins.left + margins.right > chartWidthPx) margins.left = standardGap
  if (margins.right > chartWidthPx) margins.right = standardGap
  if (margins.top + margins.bottom > chartHeightPx) margins.top = 0
  if (margins.bottom > chartHeightPx) margins.bottom = 0
}
