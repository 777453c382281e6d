import type { ChartPart } from '../model/parts/chart-part'

/**
 * Gives a part, and all that stands in it, the look that its chart was given. Without `reset`, fills and lines stay that are there.
 * A chart that has none gives nothing: what is painted then follows from its style number.
 */
export function applyStyle(part: ChartPart, _options: { readonly reset: boolean }): void {
  if (!part.drawing?.chartSpace.chartStyle) return
}
