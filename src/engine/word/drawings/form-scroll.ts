import type { Shape } from '../../common/drawing/objects/shape/shape'
import type { CursorPlace } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'

/**
 * Scrolls text that is too long for the box of a form so that the cursor is visible. A single line scrolls
 * horizontally, several lines vertically. Returns whether the text has moved.
 */
export function scrollContentToCursor(shape: Shape, { x, y, height }: CursorPlace): boolean {
  const { shownText, isFixedForm } = shape
  const { content = [] } = shownText?.text ?? {}
  const [paragraph] = content
  if (!shownText || !isFixedForm || content.length !== 1 || !isParagraph(paragraph)) return false
  const { lines, parts } = paragraph
  if (lines.length === 1) return shownText.showPart(shape, { x: [x, x] })
  const start = parts[0]?.y ?? 0
  const line = lines.find(({ bottom }) => y < start + bottom)
  const [top, bottom] = [start + (line?.top ?? Infinity), start + (line?.bottom ?? -Infinity)]
  return shownText.showPart(shape, { y: [Math.min(y, top), Math.max(y + height, bottom)] })
}
