import type { CBlockContainer } from '../../../word/blocks/block-container'
import { formColor } from '../../../word/text/drawing/line-decorations'
import { shadingColor } from '../../../word/text/drawing/text-colors'
import { shownTextMarks } from '../../../word/text/drawing/text-marks'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import type { RendererBase } from '../../graphics/renderer-base'
import type { Shape } from '../objects/shape/shape'
import { textRect } from './text-frame'

/** Returns the form for which the shape is the box, or undefined for other shapes. */
export function formInBox({ isFixedForm }: Shape, { content }: CBlockContainer): ParagraphItem | undefined {
  const [paragraph] = isFixedForm && content.length === 1 ? content : []
  return isParagraph(paragraph) ? paragraph.content.find(item => item.isForm) : undefined
}

/**
 * Fills the whole box of a form with its background or highlight, because a press anywhere in the box hits the form.
 */
export function shadeFormBox(shape: Shape, text: CBlockContainer, renderer: RendererBase): void {
  const form = formInBox(shape, text)
  const onScreen = form && !renderer.purpose.isThumbnail ? formColor(shownTextMarks()) : undefined
  const color = shadingColor(form?.ownBackground, text.surroundings?.colorContext ?? {}) ?? onScreen
  if (!color) return
  const { left, top, right, bottom } = textRect(shape)
  renderer.setBrushColor(color.R, color.G, color.B, color.A)
  renderer.fillRect(left, top, right - left, bottom - top)
}
