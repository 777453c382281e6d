import { parentsOf } from '../containers/item-rows'
import { isParagraphItem } from '../cursor/content-pos'
import type { CParagraphDrawing } from './paragraph-drawing'

/** How the names of watermarks begin that other programs have made, perhaps behind a number. */
const watermarkName = 'PowerPlusWaterMarkObject'
/** The kind of building blocks that watermarks are. */
export const watermarkGallery = 'Watermarks'

/** An anchored shape or picture of a header or footer that lies behind the text of every page. */
export function isWatermarkDrawing(drawing: CParagraphDrawing): boolean {
  const { graphic, run, paragraph, isInline, docPr } = drawing
  const content = paragraph?.parent
  if (!graphic?.canBeWatermark || isInline || !run || !content?.getHeaderFooterKind() || content.isInShape())
    return false
  const galleries = parentsOf(run).map(parent => (isParagraphItem(parent) ? parent.docPartGallery : undefined))
  if ([content.docPartGallery, ...galleries].includes(watermarkGallery)) return true
  return docPr?.name?.includes(watermarkName) === true
}
