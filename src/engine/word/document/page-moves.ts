import { refreshCursorPosition } from '../blocks/container-cursor'
import { getSelectionBounds, isSelectionEmpty, selectedDrawings } from '../blocks/container-selection'
import { moveCursorToPoint } from '../blocks/pointer-selection'
import { layOutToPage } from '../layout/layout-slices'
import type { CursorMove } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import type { Document } from './document'
import { columnAt } from './document-positions'
import { currentText } from './position-types'

/**
 * Moves the cursor by the height of the view, at the same x. It stops at the ends of the text. Does nothing in a
 * drawing, header, footer or note.
 */
export function moveByView(document: Document, direction: Direction, move: CursorMove = {}): void {
  if (currentText(document) !== document || selectedDrawings(document)?.isEditingText()) return
  const from = movingEnd(document)
  if (!from) return
  const heightOf = (index: number): number => document.getPageFrame(index).yLimit
  let { page } = from
  let y = from.y + direction * (document.viewPort?.visibleHeight ?? heightOf(page))
  while (y < 0 && page > 0) y += heightOf(--page)
  layOutToPage(document, page + 1)
  while (y >= heightOf(page) && page < document.pageRecords.length - 1) {
    y -= heightOf(page++)
    layOutToPage(document, page + 1)
  }
  moveCursorToPoint(document, from.x, y, columnAt(document, from.x, y, page), move)
}

/** Returns the position of the cursor or of the moving end of the selection, at the middle of the line. */
function movingEnd(document: Document): { readonly x: number; readonly y: number; readonly page: number } | undefined {
  const bounds = isSelectionEmpty(document) ? undefined : getSelectionBounds(document)
  if (bounds) {
    const { start, end, direction } = bounds
    const { x, y, width, height, page } = direction < 0 ? start : end
    return { x: direction < 0 ? x : x + width, y: y + height / 2, page }
  }
  const place = refreshCursorPosition(document, { keepsRealX: true })
  return place && { x: document.cursor.realX, y: place.y + place.height / 2, page: place.page }
}
