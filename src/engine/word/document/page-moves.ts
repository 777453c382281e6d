import { refreshCursorPosition } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { moveCursorToPoint } from '../blocks/pointer-selection'
import { layOutToPage } from '../layout/layout-slices'
import type { CursorMove } from '../text/block-element'
import { isEndMarkSelected } from '../text/cursor/paragraph-selection'
import { layoutPlaceOf } from '../text/fields/layout-places'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { Document } from './document'
import { columnAt } from './document-positions'
import { currentText } from './position-types'

/**
 * Moves the cursor by the height of the view, at the same x. It stops at the ends of the text. If it would stay in its
 * place because a page has little text or a high margin, it moves to the next or previous one. Does nothing in a
 * drawing, header, footer or note.
 */
export function moveByView(document: Document, direction: Direction, move: CursorMove = {}): void {
  if (currentText(document) !== document || selectedDrawings(document)?.isEditingText()) return
  const from = cursorPlace(document)
  if (!from) return
  const heightOf = (index: number): number => document.getPageFrame(index).yLimit
  const moveTo = (y: number, page: number): void =>
    moveCursorToPoint(document, from.x, y, columnAt(document, from.x, y, page), move)
  let { page } = from
  let y = from.y + direction * (document.viewPort?.visibleHeight ?? heightOf(page))
  while (y < 0 && page > 0) y += heightOf(--page)
  layOutToPage(document, page + 1)
  while (y >= heightOf(page) && page < document.pages.length - 1) {
    y -= heightOf(page++)
    layOutToPage(document, page + 1)
  }
  moveTo(y, page)
  const reached = cursorPlace(document)
  if (reached?.page !== from.page || (reached.y - from.y) * direction > 0) return
  if (direction < 0) {
    if (page > 0) moveTo(heightOf(page - 1), page - 1)
    return
  }
  const next = from.page + 1
  layOutToPage(document, next)
  if (next < document.pages.length) moveTo(0, next)
}

interface LinePlace {
  readonly x: number
  /** Middle of the line, in mm. */
  readonly y: number
  readonly page: number
}

/** Returns the place of the cursor. With a selection, this is the end that moves. */
function cursorPlace(document: Document): LinePlace | undefined {
  const place = refreshCursorPosition(document, { keepsX: true })
  const { keptX: x, index } = document.cursor
  const current = document.content[index]
  const next = isParagraph(current) && isCursorBehindMark(document, current) ? current.next : undefined
  const [line] = isParagraph(next) ? next.lines : []
  const start = isParagraph(next) && next.content[0] && layoutPlaceOf(next.content[0], next)
  if (start && line) return { x, y: start.y + (line.bottom - line.top) / 2, page: start.page }
  return place && { x, y: place.y + place.height / 2, page: place.page }
}

/** Whether the selection ends behind the mark of the paragraph, which is the start of the next one. */
function isCursorBehindMark({ selection }: Document, paragraph: CParagraph): boolean {
  return selection.isUsed && selection.start <= selection.end && isEndMarkSelected(paragraph)
}
