import { platform } from '../../common/base/platform'
import type { Document } from '../document/document'
import { finishScrollRequest } from '../document/held-view'
import { markRenumberedPages } from '../document/line-counting'
import { collectChanges, layOutNextColumn } from './page-flow'
import { firstColumnOf } from './page-records'

/** In ms. */
const sliceLength = 10

const waiting = new WeakMap<Document, number>()

/** Lays out until the columns up to `column` stand, whatever comes behind. */
function layOutToColumn(document: Document, column: () => number): void {
  collectChanges(document)
  while (document.flow.column <= column() && goOn(document)) {}
}

/** Fills the next column. False when everything stands. */
function goOn(document: Document): boolean {
  return layOutNextColumn(document) || showPageCount(document) || showNoteNumbers(document)
}

function showNoteNumbers(document: Document): boolean {
  if (!document.noteNumbers.updateByPages()) return false
  collectChanges(document)
  return true
}

/** Lines that say how many pages there are can be written only now. They can't change that number a second time. */
function showPageCount(document: Document): boolean {
  const { pageRecords } = document
  const isOutdated = pageRecords.length !== document.shownPageCount
  document.shownPageCount = pageRecords.length
  if (!isOutdated || document.isCountWritten) {
    document.isCountWritten = false
    return false
  }
  document.onPageCountChanged()
  document.headersFooters.layOutChanged()
  if (document.firstChanged === Infinity) return false
  document.isCountWritten = true
  collectChanges(document)
  return true
}

/** Brings everything up to a page to its place, as before a jump there. */
export function layOutToPage(document: Document, page: number): void {
  layOutToColumn(document, () => {
    const { pages } = document
    return (pages.at(-1)?.page ?? -1) < page ? Infinity : firstColumnOf(pages, page + 1) - 1
  })
}

/** The same up to an element of the body, by its index. */
export function layOutToElement(document: Document, element: number): void {
  layOutToColumn(document, () => {
    const { pages, flow } = document
    const last = pages[flow.column - 1]
    // Text behind the last filled column is where the stretch goes on.
    return last && !flow.isFinished && last.next && last.next.index > element ? -1 : Infinity
  })
}

/** Lays out everything, as printing and the page count need it. */
export function finishLayout(document: Document): void {
  layOutToColumn(document, () => Infinity)
  showPages(document)
}

/** Lays out what the user sees at once, and the rest in slices behind input and painting. */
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

/** Tells the view port which pages look different. */
export function showPages(document: Document): void {
  const { viewPort, changedPages, pageRecords } = document
  if (viewPort) {
    markRenumberedPages(document)
    viewPort.setPagesCount(pageRecords.length)
    for (const page of changedPages) if (page < pageRecords.length) viewPort.pageChanged(page)
  }
  changedPages.clear()
  finishScrollRequest(document)
}
