import { showCursor } from '../../../word/blocks/container-cursor'
import { showSelection } from '../../../word/blocks/container-drawing'
import { isSelectionEmpty } from '../../../word/blocks/container-selection'
import type { Shape } from '../objects/shape'
import { textRect } from './text-frame'

/** Shows the caret in the text of a shape or a chart, or what is selected there. */
export function updateCaretDisplay({ viewPort, textContent: text }: Pick<Shape, 'viewPort' | 'textContent'>): void {
  if (!viewPort) return
  viewPort.clearSelection()
  if (text && isSelectionEmpty(text)) showCursor(text)
  else viewPort.setCaret(undefined)
  if (text) showSelection(text, viewPort)
}

/** Tells the rulers of a document where the text of the shape stands. */
export function updateTextRulers(shape: Shape): void {
  const { viewPort, textContent: text, transform, props } = shape
  if (!viewPort || !text || !props.isWordShape) return
  const rect = textRect(shape)
  // Rulers show the text without the room that the line takes.
  const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = props.bodyPr ?? {}
  const [left, top, right, bottom] = [rect.left + lIns, rect.top + tIns, rect.right - rIns, rect.bottom - bIns]
  const x = (transform.mapX(left, top) + transform.mapX(right, bottom)) / 2
  const y = (transform.mapY(left, top) + transform.mapY(right, bottom)) / 2
  const [halfWidth, halfHeight] = [(right - left) / 2, (bottom - top) / 2]
  viewPort.setRulerParagraph({
    left: x - halfWidth,
    top: y - halfHeight,
    right: x + halfWidth,
    bottom: y + halfHeight,
  })
}
