import {
  getCurrentParagraph,
  moveCursorToElement as moveTo,
  refreshCursorPosition,
  transformAtCursor,
} from '../../blocks/container-cursor'
import { isSelectionUse, removeSelection, setCurrentElement } from '../../blocks/container-selection'
import { moveCursorToPoint } from '../../blocks/pointer-selection'
import { columnsOnPage } from '../../layout/page-records'
import { complexFieldsAt } from '../../text/fields/fields-at-cursor'
import type { CFieldCharGroup } from '../../text/fields/complex-field'
import { CFieldChar } from '../../text/fields/field-char'
import { BreakKind } from '../../text/item-contract'
import type { CRunElement } from '../../text/run/run-element'
import { CRunBreak } from '../../text/run/simple-elements'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import { elementBehind, placeAt, type TextPlace } from '../../text/cursor/text-walk'
import { ActionFlag, request } from '../actions'
import type { Document } from '../document'
import { columnAt } from '../document-positions'
import { isSelectedBackwards, moveCursorToPlace, selectBetween } from '../field-edits'
import { finishScrollRequest } from '../held-view'
import { currentText, makeTextCurrent } from '../position-types'
import { selectedTexts } from '../selected-texts'

/**
 * Moves the cursor into a body element. A selection in that element is kept. Indexes outside the body are limited to
 * its ends.
 */
export function moveCursorToElement(document: Document, index: number): void {
  const element = document.content[Math.max(0, Math.min(index, document.content.length - 1))]
  if (!element) return
  makeTextCurrent(document, document)
  if (element.isSelectionUse()) setCurrentElement(document, element.index)
  else {
    removeSelection(document)
    moveTo(document, element)
  }
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface | ActionFlag.UpdateRulers)
}

/** Space above the text after a jump, in mm. */
const roomAbove = 10

/** Moves the cursor to a place and scrolls its text to the top of the view, so that the text after it can be read. */
export function goToPlace(document: Document, place: TextPlace): void {
  moveCursorToPlace(document, behindPageBreaks(place))
  // Text in drawings doesn't continue down the page, so it is only scrolled into view.
  const isOnPage = transformAtCursor(currentText(document)) === undefined
  request(document, isOnPage ? ActionFlag.All & ~ActionFlag.ScrollToCursor : ActionFlag.All)
  if (!isOnPage) return
  document.scrollRequest = { distance: roomAbove }
  finishScrollRequest(document)
}

/** Returns the place after page and column breaks, where the text is visible. */
function behindPageBreaks(place: TextPlace): TextPlace {
  const next = elementBehind(place)
  if (!(next?.element instanceof CRunBreak) || next.element.breakKind === BreakKind.Line) return place
  const behind = elementBehind({ run: next.run, position: next.position + 1 })
  return behind ? behindPageBreaks(behind) : place
}

/** Distance between the points that are tried, in mm. */
const step = 3

/**
 * Moves the cursor to the start of a page without scrolling. If the page has no text, the cursor moves to the next page
 * with text, or else to the last one. Returns the index of the page with the cursor, or undefined if the wanted page
 * isn't laid out yet.
 */
export function moveCursorToPage(document: Document, wantedPage: number): number | undefined {
  const { flow, columns, pages } = document
  const reached = flow.isFinished ? pages.length : (columns[flow.column - 1]?.page ?? 0)
  if (!flow.isFinished && wantedPage >= reached) return undefined
  const hasText = (page: number): boolean => columnsOnPage(columns, page).some(column => !column.isEmpty)
  let page = Math.max(0, wantedPage)
  while (page < reached && !hasText(page)) page++
  if (page >= reached) {
    page = Math.min(wantedPage, reached - 1)
    while (page > 0 && !hasText(page)) page--
  }
  makeTextCurrent(document, document)
  removeSelection(document)
  const { xLimit, yLimit } = document.getPageFrame(page)
  search: for (let y = 0; y <= yLimit; y += step) {
    for (let x = 0; x <= xLimit; x += step) {
      moveCursorToPoint(document, x, y, columnAt(document, x, y, page))
      if (refreshCursorPosition(document)?.page === page) break search
    }
  }
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface | ActionFlag.UpdateRulers)
  return page
}

/** Extends a selection that ends inside a field to the whole field. */
export function extendSelectionOverFields(document: Document): void {
  const [text, ...others] = selectedTexts(document)
  if (!text || others.length > 0 || !isSelectionUse(text)) return
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  const selectionStart = first && placeAt(first, selectionEnds(first)[0])
  const start = selectionStart && behindFieldEnds(selectionStart)
  const end = last && placeAt(last, selectionEnds(last)[1])
  if (!start || !end) return
  const [atStart, atEnd] = [wholeFieldsAt(first, start), wholeFieldsAt(last, end)]
  const cutAtStart = atStart.find(field => !atEnd.includes(field))
  const cutAtEnd = atEnd.find(field => !atStart.includes(field))
  if (!cutAtStart && !cutAtEnd && start === selectionStart) return
  const isBackwards = isSelectedBackwards(text)
  selectBetween(document, placeOf(cutAtStart?.begin, 0) ?? start, placeOf(cutAtEnd?.end, 1) ?? end, { isBackwards })
}

/**
 * Returns the place after the ends of fields. A selection that contains only the end of a field doesn't include the
 * field.
 */
function behindFieldEnds(place: TextPlace): TextPlace {
  const { element, run, position } = elementBehind(place) ?? {}
  const isEnd = element instanceof CFieldChar && element.charKind === 'end'
  return isEnd && run && position !== undefined ? behindFieldEnds({ run, position: position + 1 }) : place
}

function wholeFieldsAt(paragraph: CParagraph, place: TextPlace): readonly CFieldCharGroup[] {
  return complexFieldsAt(paragraph, place).filter(({ end }) => end !== undefined)
}

function placeOf(
  element: (CRunElement & { readonly run?: TextPlace['run'] | undefined }) | undefined,
  offset: 0 | 1,
): TextPlace | undefined {
  const run = element?.run
  return element && run && { run, position: run.elements.indexOf(element) + offset }
}
