import type { ViewPort } from '../../common/page/view-port'
import { refreshCursorPosition, transformAtCursor } from '../blocks/container-cursor'
import { drawSelectionOnPage as drawTextSelection } from '../blocks/container-drawing'
import { isSelectionEmpty, isSelectionUse, removeSelection, selectedRange } from '../blocks/container-selection'
import { layOutToElement } from '../layout/layout-slices'
import { columnsOnPage, firstColumnOf } from '../layout/page-records'
import type { CursorPlace, SelectionTarget } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'

/** Where the caret is shown; undefined while its text is on no page. */
function findCursor(document: Document): CursorPlace | undefined {
  layOutToElement(document, document.cursor.index)
  document.headersFooters.bindCurrentPart()
  document.footnotes.settle()
  return refreshCursorPosition(currentText(document), { keepsRealX: true })
}

/** Shows the caret or the selection where they are now. */
export function updateSelectionState(document: Document): void {
  const { viewPort } = document
  const text = currentText(document)
  const { isInProgress } = text.selection
  // What holds nothing is a cursor.
  if (isSelectionUse(text) && isSelectionEmpty(text) && !isInProgress) removeSelection(text)
  if (viewPort) show(document, viewPort)
  if (isInProgress) return
  document.editor?.raise(isSelectionUse(text) ? 'zyl_onSelectionEnd' : 'zyl_onCursorMove')
}

function show(document: Document, viewPort: ViewPort): void {
  const text = currentText(document)
  viewPort.clearSelection()
  if (isSelectionUse(text) && !isSelectionEmpty(text)) {
    viewPort.setCaret(undefined)
    const { first, last } = viewPort.visiblePages ?? { first: 0, last: document.pageRecords.length - 1 }
    for (let page = first; page <= last; page++) drawSelectionOnPage(document, page, viewPort)
  } else {
    const place = findCursor(document)
    viewPort.setCaret(
      place && { x: place.x, y: place.y, width: 0, height: place.height, page: place.page },
      transformAtCursor(text),
    )
  }
}

/** Names the rectangles of what is selected on a page. */
export function drawSelectionOnPage(document: Document, page: number, target: SelectionTarget): void {
  const text = currentText(document)
  if (text !== document) {
    for (const index of text.pages.keys()) if (text.absolutePage(index) === page) drawTextSelection(text, index, target)
    return
  }
  const [first, last] = selectedRange(document)
  const start = firstColumnOf(document.pages, page)
  columnsOnPage(document.pages, page).forEach((column, i) => {
    if (column.first <= last && first <= column.last) drawTextSelection(document, start + i, target)
  })
}

export function scrollToCursor(document: Document): void {
  const { viewPort } = document
  const place = viewPort && findCursor(document)
  if (place) viewPort.scrollTo({ x: place.x, y: place.y, width: 0, height: place.height, page: place.page })
}
