import { moveCursorToPoint } from '../blocks/pointer-selection'
import { layOutToPage } from '../layout/layout-slices'
import type { CursorMove } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import type { Document } from './document'
import { columnAt } from './document-positions'
import { currentText } from './position-types'

/** Moves the cursor as far as can be seen at once, at the same x. Beyond the text it goes to its edge. */
export function moveByView(document: Document, direction: Direction, move: CursorMove = {}): void {
  const text = currentText(document)
  const { cursor, viewPort } = document
  if (text !== document) return
  let page = document.absolutePage(document.currentPage)
  const heightOf = (index: number): number => document.getPageFrame(index).yLimit
  const { realX } = cursor
  let y = cursor.realY + direction * (viewPort?.visibleHeight ?? heightOf(page))
  while (y < 0 && page > 0) y += heightOf(--page)
  layOutToPage(document, page + 1)
  while (y >= heightOf(page) && page < document.pageRecords.length - 1) {
    y -= heightOf(page++)
    layOutToPage(document, page + 1)
  }
  moveCursorToPoint(document, realX, y, columnAt(document, realX, y, page), move)
}
