import type { ChartMetrics } from './chart-metrics'

/**
 * Returns the total free space between the parts on one side of the plot, in mm. The parameters are the sizes of these
 * parts, or 0 if they are missing.
 */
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

/** Corrects margins that are negative or leave no space for the plot. */
export function clampMargins({ margins, chartWidthPx, chartHeightPx, standardGap }: ChartMetrics): void {
  for (const side of ['left', 'right', 'top', 'bottom'] as const) if (margins[side] < 0) margins[side] = standardGap
  if (margins.left + margins.right > chartWidthPx) margins.left = standardGap
  if (margins.right > chartWidthPx) margins.right = standardGap
  if (margins.top + margins.bottom > chartHeightPx) margins.top = 0
  if (margins.bottom > chartHeightPx) margins.bottom = 0
}
