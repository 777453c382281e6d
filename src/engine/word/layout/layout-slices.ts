import { platform } from '../../common/base/platform'
import { checkScriptTime } from '../../common/base/script-limits'
import type { Document } from '../document/document'
import { finishScrollRequest } from '../document/held-view'
import { markRenumberedPages } from '../document/line-counting'
import { collectChanges, layOutNextColumn } from './page-flow'
import { firstColumnOf } from './page-records'

/** Duration of a slice of the layout, in ms. */
const sliceLength = 10

const waiting = new WeakMap<Document, number>()

/** Lays out the columns up to the index that `column` returns. */
function layOutToColumn(document: Document, column: () => number): void {
  collectChanges(document)
  while (document.flow.column <= column() && goOn(document)) checkScriptTime()
}

/** Does the next step of the layout. Returns false if the layout is complete. */
function goOn(document: Document): boolean {
  return layOutNextColumn(document) || showPageCount(document) || showNoteNumbers(document)
}

function showNoteNumbers(document: Document): boolean {
  if (!document.noteNumbers.updateByPages()) return false
  collectChanges(document)
  return true
}

/**
 * Updates lines that show the number of pages, which is only known at the end. Returns true if the layout has to
 * continue because of this. A change of the number that these lines cause themselves is ignored.
 */
function showPageCount(document: Document): boolean {
  const { pages } = document
  const isOutdated = pages.length !== document.shownPageCount
  document.shownPageCount = pages.length
  if (!isOutdated || document.isUpdatingPageCount) {
    document.isUpdatingPageCount = false
    return false
  }
  document.onPageCountChanged()
  document.headersFooters.layOutChanged()
  if (document.firstChanged === Infinity) return false
  document.isUpdatingPageCount = true
  collectChanges(document)
  return true
}

/** Lays out all pages up to this one, for example before a jump to it. */
export function layOutToPage(document: Document, page: number): void {
  layOutToColumn(document, () => {
    const { columns } = document
    return (columns.at(-1)?.page ?? -1) < page ? Infinity : firstColumnOf(columns, page + 1) - 1
  })
}

/** Lays out the text up to an element of the body, which is given by its index. */
export function layOutToElement(document: Document, element: number): void {
  layOutToColumn(document, () => {
    const { columns, flow } = document
    const last = columns[flow.column - 1]
    // The element is laid out if the text continues after it in the next column.
    return last && !flow.isFinished && last.next && last.next.index > element ? -1 : Infinity
  })
}

/** Lays out the whole document. Printing and the number of pages require this. */
export function finishLayout(document: Document): void {
  layOutToColumn(document, () => Infinity)
  showPages(document)
}

/**
 * Lays out the visible pages at once, and the rest in slices between input and painting. Without a view, the whole
 * document is laid out at once.
 */
export function layOutVisible(document: Document): void {
  const { viewPort, flow } = document
  if (!viewPort) {
    finishLayout(document)
    return
  }
  layOutToPage(document, viewPort.visiblePages?.last ?? 0)
  showPages(document)
  if (!flow.isFinished) continueLater(document)
}

function continueLater(document: Document): void {
  if (waiting.has(document)) return
  const id = platform.requestFrame(() => {
    waiting.delete(document)
    collectChanges(document)
    const end = platform.elapsed() + sliceLength
    while (goOn(document) && platform.elapsed() < end) {}
    showPages(document)
    if (!document.flow.isFinished) continueLater(document)
  })
  waiting.set(document, id)
}

/** Reports the number of pages and all changed pages to the view. */
export function showPages(document: Document): void {
  const { viewPort, changedPages, pages } = document
  if (viewPort) {
    markRenumberedPages(document)
    viewPort.setPagesCount?.(pages.length)
    for (const page of changedPages) if (page < pages.length) viewPort.pageChanged(page)
  }
  changedPages.clear()
  finishScrollRequest(document)
}
