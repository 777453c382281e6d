import { showCursor } from '../../../word/blocks/container-cursor'
import { showSelection } from '../../../word/blocks/container-drawing'
import { isSelectionEmpty } from '../../../word/blocks/container-selection'
import type { Shape } from '../objects/shape/shape'
import { textRect } from './text-frame'

/** Shows the caret or the selection in the text of a shape or chart. */
export function updateCaretDisplay({ viewPort, textContent: text }: Pick<Shape, 'viewPort' | 'textContent'>): void {
  if (!viewPort) return
  viewPort.clearSelection()
  if (text && isSelectionEmpty(text)) showCursor(text)
  else viewPort.setCaret(undefined)
  if (text) showSelection(text, viewPort)
}

/** Sets the rulers of a text document to the text area of a shape. */
export function updateTextRulers(shape: Shape): void {
  const { viewPort, textContent: text, transform, props } = shape
  if (!viewPort || !text || !props.isWordShape) return
  const rect = textRect(shape)
  // The rulers ignore the room that the outline of the shape takes from the text.
  const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = props.bodyPr ?? {}
  const [left, top, right, bottom] = [rect.left + lIns, rect.top + tIns, rect.right - rIns, rect.bottom - bIns]
  const x = (transform.mapX(left, top) + transform.mapX(right, bottom)) / 2
  const y = (transform.mapY(left, top) + transform.mapY(right, bottom)) / 2
  const [halfWidth, halfHeight] = [(right - left) / 2, (bottom - top) / 2]
  viewPort.setRulerParagraph?.({
    left: x - halfWidth,
    top: y - halfHeight,
    right: x + halfWidth,
    bottom: y + halfHeight,
  })
}
