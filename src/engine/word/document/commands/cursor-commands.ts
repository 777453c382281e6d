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

/** Puts the cursor into an element of the body, which keeps a selection of its own. Indexes beyond the text mean its ends. */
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

/** In mm. */
const roomAbove = 10

/** The text there gets the cursor and comes to the top of the view: what follows is what the user wants to read. */
export function goToPlace(document: Document, place: TextPlace): void {
  moveCursorToPlace(document, behindPageBreaks(place))
  // Text in drawings is no part of what goes down the pages.
  const isOnPage = transformAtCursor(currentText(document)) === undefined
  request(document, isOnPage ? ActionFlag.All & ~ActionFlag.ScrollToCursor : ActionFlag.All)
  if (!isOnPage) return
  document.scrollRequest = { distance: roomAbove }
  finishScrollRequest(document)
}

/** Text that begins with a page break is read on the next page. */
function behindPageBreaks(place: TextPlace): TextPlace {
  const next = elementBehind(place)
  if (!(next?.element instanceof CRunBreak) || next.element.breakKind === BreakKind.Line) return place
  const behind = elementBehind({ run: next.run, position: next.position + 1 })
  return behind ? behindPageBreaks(behind) : place
}

/** From one try to the next, in mm. */
const step = 3

/**
 * Puts the cursor at the start of a page, or of the next one that has text. The view does not follow. Answers that page; undefined
 * while the layout has not come there.
 */
export function moveCursorToPage(document: Document, wanted: number): number | undefined {
  const { flow, pages, pageRecords } = document
  const reached = flow.isFinished ? pageRecords.length : (pages[flow.column - 1]?.page ?? 0)
  if (!flow.isFinished && wanted >= reached) return undefined
  const hasText = (page: number): boolean => columnsOnPage(pages, page).some(column => !column.isEmpty)
  let page = Math.max(0, wanted)
  while (page < reached && !hasText(page)) page++
  if (page >= reached) {
    page = Math.min(wanted, reached - 1)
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

/** A selection that ends in the midst of a field takes in the whole field. */
export function extendSelectionOverFields(document: Document): void {
  const [text, ...others] = selectedTexts(document)
  if (!text || others.length > 0 || !isSelectionUse(text)) return
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  const given = first && placeAt(first, selectionEnds(first)[0])
  const start = given && behindFieldEnds(given)
  const end = last && placeAt(last, selectionEnds(last)[1])
  if (!start || !end) return
  const [atStart, atEnd] = [wholeFieldsAt(first, start), wholeFieldsAt(last, end)]
  const cutAtStart = atStart.find(field => !atEnd.includes(field))
  const cutAtEnd = atEnd.find(field => !atStart.includes(field))
  if (!cutAtStart && !cutAtEnd && start === given) return
  const isBackwards = isSelectedBackwards(text)
  selectBetween(document, placeOf(cutAtStart?.begin, 0) ?? start, placeOf(cutAtEnd?.end, 1) ?? end, { isBackwards })
}

/** Nothing of a field is selected when only its end is: the selection begins behind that. */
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
