/** Whether a chart is on a slide, and how large its text is there. */
import type { CChartDrawing } from '../model/chart-drawing'
import { findDesign } from './preset-tables'

const slidePages: ReadonlySet<string | undefined> = new Set(['slide', 'layout', 'master', 'notes', 'notesMaster'])

export function isOnSlide({ parent }: CChartDrawing): boolean {
  return slidePages.has(parent?.drawingParentKind)
}

/** Font size of charts on slides, relative to the one in the definitions of designs. */
const slideTextScale = 1.5

/**
 * Returns the font size for text that has the given one in the chart's style definition, in points. Styles of other
 * programs already have the right sizes.
 */
export function shownSize(drawing: CChartDrawing, size: number): number {
  const isScaled = isOnSlide(drawing) && findDesign(drawing.chartSpace.chartStyle) !== undefined
  return isScaled ? Math.round(slideTextScale * size) : size
}
