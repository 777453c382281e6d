import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { ViewPort } from '../../common/page/view-port'
import { caretAt, refreshCursorPosition, transformAtCursor } from '../blocks/container-cursor'
import { drawSelectionInColumn as drawTextSelection, findFirstSelectionRect } from '../blocks/container-drawing'
import { isSelectionUse, selectedDrawings, selectedRange } from '../blocks/container-selection'
import { scrollForReading } from '../blocks/scroll-for-reading'
import { layOutToElement, showPages } from '../layout/layout-slices'
import { columnsOnPage, firstColumnOf } from '../layout/page-records'
import { layOutChanges } from '../layout/relayout'
import type { CursorPlace, PageRect, SelectionTarget } from '../text/block-element'
import { removeLeftItem } from '../blocks/left-items'
import type { Document } from './document'
import { currentText } from './position-types'
import { getDocumentSelectionBounds, hasSelection, selectedTexts } from './selected-texts'
import { enterTouchedRange } from './touched-range'

/** Lays out the text with the cursor, so that it has its final place. */
function layOutToCursor(document: Document): void {
  layOutToElement(document, document.cursor.index)
  document.headersFooters.bindCurrentPart()
  document.footnotes.settle()
}

/** Returns the position of the caret, or undefined if its text is on no page. */
function findCursor(document: Document): CursorPlace | undefined {
  layOutToCursor(document)
  return refreshCursorPosition(currentText(document), { keepsX: true })
}

/** Shows the caret or the selection at the current position. */
export function updateSelectionState(document: Document): void {
  const { viewPort } = document
  const text = currentText(document)
  const { isInProgress } = text.selection
  // An empty selection becomes a cursor.
  const isEmpty = selectedTexts(document).some(isSelectionUse) && !hasSelection(document)
  if (isEmpty && !isInProgress) document.removeSelection()
  if (!isInProgress) {
    enterTouchedRange(document)
    if (removeLeftItem(document, currentText(document), document)) {
      layOutChanges(document)
      document.editor?.reportState()
    }
  }
  document.drawings?.followNotes()
  if (viewPort) show(document, viewPort)
  if (isInProgress) return
  const isSelected = selectedTexts(document).some(isSelectionUse)
  document.editor?.raise(isSelected ? 'zyl_onSelectionEnd' : 'zyl_onCursorMove')
}

function show(document: Document, viewPort: ViewPort): void {
  viewPort.clearSelection()
  if (hasSelection(document)) {
    viewPort.setCaret(undefined)
    const { first, last } = viewPort.visiblePages ?? { first: 0, last: document.pages.length - 1 }
    for (let page = first; page <= last; page++) drawSelectionOnPage(document, page, viewPort)
  } else {
    const place = findCursor(document)
    viewPort.setCaret(place && caretAt(place), transformAtCursor(currentText(document)))
  }
}

/** Passes the rectangles of the selection on a page to `target`. */
export function drawSelectionOnPage(document: Document, page: number, target: SelectionTarget): void {
  const text = currentText(document)
  if (text !== document) {
    for (const selected of selectedTexts(document)) {
      for (const index of selected.columns.keys()) {
        if (selected.pageOfColumn(index) === page) drawTextSelection(selected, index, target)
      }
    }
    return
  }
  const [first, last] = selectedRange(document)
  const start = firstColumnOf(document.columns, page)
  columnsOnPage(document.columns, page).forEach((column, i) => {
    if (column.first <= last && first <= column.last) drawTextSelection(document, start + i, target)
  })
}

/** Returns the cursor's rectangle on the page. `transform` is that of the rotated text or the shape around it. */
export function placeOnPage(place: CursorPlace, transform: Readonly<Matrix2D> | undefined): PageRect {
  const { x, y, height, page } = place
  const corner = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
  return { ...corner, width: 0, height, page }
}

interface ShownSelection {
  readonly start: PageRect
  /**
   * Rectangle from the start of the selection to its end. If the selection has several lines, only the edge at its start
   * counts, and the width is 0.
   */
  readonly rect: PageRect
  /** Whether the selection is higher than the view and partly visible. */
  readonly isPartSeen: boolean
}

/** Returns the place of the selection, or of the cursor if nothing is selected. */
export function findSelection(document: Document, viewPort: ViewPort): ShownSelection | undefined {
  const { start, end } = getDocumentSelectionBounds(document) ?? {}
  if (!start || !end) return undefined
  const transform = transformAtCursor(currentText(document))
  const [first, last] = [placeOnPage(start, transform), placeOnPage(end, transform)]
  const [top, bottom] = [viewPort.toScreen(first).y, viewPort.toScreen({ ...last, y: last.y + last.height }).y]
  const room = (viewPort.visibleHeight ?? Infinity) / viewPort.pixelSize
  const isOneLine = first.page === last.page && first.y === last.y
  const x = isOneLine ? Math.min(first.x, last.x) : first.x
  const width = isOneLine ? Math.abs(last.x - first.x) : 0
  return {
    start: first,
    rect: { x, y: first.y, width, height: (bottom - top) * viewPort.pixelSize, page: first.page },
    isPartSeen: bottom - top > room && top < room && bottom > 0,
  }
}

/**
 * Scrolls to the cursor, unless part of a long selection is visible. Formatting a long selection thus doesn't move the
 * view.
 */
export function scrollToSelection(document: Document): void {
  const { viewPort } = document
  const isPartSeen = viewPort && hasSelection(document) && findSelection(document, viewPort)?.isPartSeen
  if (!isPartSeen) scrollToCursor(document)
}

/** Scrolls to the cursor, or to the selected drawings if there is no cursor. */
export function scrollToCursor(document: Document): void {
  const { viewPort } = document
  const place =
    viewPort && (findCursor(document) ?? selectedDrawings(currentText(document))?.getSelectionBounds()?.start)
  if (!place) return
  // After a long text was inserted, the view doesn't know all pages yet.
  showPages(document)
  viewPort.scrollTo(placeOnPage(place, transformAtCursor(currentText(document))))
}

/** Shows the beginning of the selected text for reading, or scrolls to the cursor if no letters are selected. */
export function scrollToSelectedText(document: Document): void {
  const { viewPort } = document
  if (!viewPort) return
  layOutToCursor(document)
  showPages(document)
  const page = getDocumentSelectionBounds(document)?.start.page
  const shown =
    page === undefined ? undefined : findFirstSelectionRect(target => drawSelectionOnPage(document, page, target))
  if (shown) scrollForReading(viewPort, shown)
  else scrollToCursor(document)
}
