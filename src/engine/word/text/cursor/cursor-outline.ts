import type { PageRect } from '../block-element'
import { itemAround } from '../layout/self-laid-item'
import type { CParagraph } from '../paragraph/paragraph'
import { placePiece } from './cursor-point'
import { cursorPlace } from './text-walk'

/**
 * Returns the rectangle that the view outlines around the cursor: the innermost part of an equation. Undefined in
 * ordinary text.
 */
export function getCursorOutline(paragraph: CParagraph): PageRect | undefined {
  const place = cursorPlace(paragraph)
  const item = place && itemAround(place.run)
  if (!place || !item) return undefined
  const outline = item.outlineAt(place)
  const piece = outline && placePiece(paragraph, item, outline.piece)
  if (!outline || !piece) return undefined
  const { width, height } = outline
  return { x: piece.x + outline.x, y: piece.baseline + outline.top, width, height, page: piece.page }
}
