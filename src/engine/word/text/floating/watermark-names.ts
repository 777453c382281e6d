import { parentsOf } from '../containers/item-rows'
import { isParagraphItem } from '../cursor/content-pos'
import type { CParagraphDrawing } from './paragraph-drawing'

/** Part of the names that other programs give to watermarks. A number can come before it. */
const watermarkName = 'PowerPlusWaterMarkObject'
/** Kind of building blocks that watermarks belong to. */
export const watermarkGallery = 'Watermarks'

/**
 * Whether the drawing is a watermark: an anchored shape or picture in a header or footer, with the name or the gallery
 * of one.
 */
export function isWatermarkDrawing(drawing: CParagraphDrawing): boolean {
  const { graphic, run, paragraph, isInline, docPr } = drawing
  const content = paragraph?.parent
  if (!graphic?.canBeWatermark || isInline || !run || !content?.getHeaderFooterKind() || content.isInShape())
    return false
  const galleries = parentsOf(run).map(parent => (isParagraphItem(parent) ? parent.docPartGallery : undefined))
  if ([content.docPartGallery, ...galleries].includes(watermarkGallery)) return true
  return docPr?.name?.includes(watermarkName) === true
}
