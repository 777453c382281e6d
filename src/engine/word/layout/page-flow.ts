import type { Document } from '../document/document'
import type { BlockElement } from '../text/block-element'
import { haveEdgesChanged, isParagraph } from '../text/layout/paragraph-spacing'
import { balanceColumns } from './balanced-columns'
import { fillColumn } from './column-filling'
import { planColumn, isFilledAsPlanned } from './column-plan'
import { columnBeforeMove, keepsNext } from './keep-rules'
import { endNotes } from './notes-flow'
import { columnOfElement, type ColumnRecord } from './page-records'

/**
 * Stretch of the text that has to be laid out. It begins with a column and contains at least the elements up to
 * `until`.
 */
interface Stretch {
  column: number
  /** Index of the last element that has changed. */
  until: number
}

/** Progress of a document's layout. Everything outside of the stretches is up to date. */
export class PageFlow {
  /** Stretches in the order of the text. */
  readonly stretches: Stretch[] = []
  /** Tables of which only the first parts have been laid out. */
  readonly halfTables = new Set<BlockElement>()
  /**
   * First paragraphs of groups that are kept together, but were moved to the next column in vain. These groups stay in
   * their column, and only the element without room moves.
   */
  readonly divided = new Set<BlockElement | undefined>()
  /** Number of pages when the end of the text was last laid out. */
  pageCount = Infinity

  get isFinished(): boolean {
    return this.stretches.length === 0
  }

  /** Index of the next column to fill, or `Infinity` if all columns are up to date. */
  get column(): number {
    return this.stretches[0]?.column ?? Infinity
  }

  /** Returns the index before which all elements are laid out. */
  reachedElement(columns: readonly ColumnRecord[]): number {
    return this.isFinished ? Infinity : (columns[this.column - 1]?.next?.index ?? 0)
  }

  elementsMoved(position: number, count: number): void {
    for (const stretch of this.stretches) {
      if (stretch.until >= position) stretch.until = Math.max(stretch.until + count, position)
    }
  }

  add(added: Stretch): void {
    const { stretches } = this
    stretches.push(added)
    stretches.sort((a, b) => a.column - b.column)
  }
}

/** Adds all changes since the last call to the stretches that have to be laid out. */
export function collectChanges(document: Document): void {
  const { flow, content, columns } = document
  if (document.firstChanged === Infinity) return
  const { firstChanged, unchangedAtEnd } = document
  const until = Math.max(content.length - unchangedAtEnd - 1, firstChanged)
  document.firstChanged = document.unchangedAtEnd = Infinity
  let first = Math.min(firstChanged, content.length - 1)
  while (first > 0 && keepsNext(content[first - 1])) first--
  const [stretch] = flow.stretches
  // The requested page break belongs to a paragraph that is now laid out again.
  document.recalcInfo.request = undefined
  flow.divided.clear()
  if (stretch && first > flow.reachedElement(columns)) {
    // The running layout will reach the change anyway.
    stretch.until = Math.max(stretch.until, until)
    return
  }
  // Columns after the one being filled may overlap with new columns, so they aren't searched.
  const standing = stretch ? columns.slice(0, stretch.column) : columns
  const column = firstColumnToFill(document, standing, first)
  document.floats?.changedFrom(columns[column]?.page ?? 0)
  flow.add({ column, until })
}

/**
 * Returns the column from which a change has to be laid out. This can be the one before, because the changed text, or
 * text that is kept with it, may now fit there.
 */
function firstColumnToFill(document: Document, columns: readonly ColumnRecord[], first: number): number {
  let column = columnOfElement(columns, first)
  while (column > 0 && (columns[column]?.start.index ?? Infinity) >= first) column--
  return startOfConnected(document, columns, column)
}

/** Returns the first of the columns that can only be filled together with this one. */
function startOfConnected(document: Document, columns: readonly ColumnRecord[], from: number): number {
  let column = from
  for (; column > 0; column--) {
    const { start, isBalanced, page } = columns[column]!
    // Columns of equal height belong together, and so do the parts of a table.
    const isTable = start.part > 0 && !isParagraph(document.content[start.index])
    const isOnPage = page === columns[column - 1]!.page && isFilledAsOne(document, page)
    const isSameHeight = isBalanced && columns[column]!.isBeside(columns[column - 1])
    if (!isTable && !isOnPage && !isSameHeight && !isCutBesideText(document, columns[column - 1]!, page)) break
  }
  return column
}

/**
 * Whether a paragraph is divided at the end of a page next to floating objects. The length of its lines can be
 * different on the next page, so that it may have to be divided differently.
 */
function isCutBesideText({ floats }: Document, { isCut, page }: ColumnRecord, next: number): boolean {
  return isCut && floats !== undefined && (floats.isBesideText(page) || floats.isBesideText(next))
}

/** Whether the columns of a page depend on later ones, because of floating objects or notes that need room. */
function isFilledAsOne({ floats, footnotes }: Document, page: number): boolean {
  return floats?.hasDrawings(page) === true || footnotes.hasReserved(page)
}

/** Fills the next column that isn't up to date. Returns false if there is none. */
export function layOutNextColumn(document: Document): boolean {
  const { flow, columns } = document
  const [stretch] = flow.stretches
  if (!stretch) return false
  const { column } = stretch
  const plan = planColumn(document, column)
  if (!plan) {
    endText(document, column)
    return false
  }
  document.floats?.beginPage(plan.page)
  const restartAt = fillColumn(document, column, plan, stretch.until) ?? takeBackMove(document, column)
  if (restartAt !== undefined) {
    stretch.column = restartAt
    return true
  }
  const last = balanceColumns(document, column, stretch.until)
  const again = document.floats?.placeDrawings(last)
  if (again !== undefined) {
    stretch.column = startOfConnected(document, columns, again)
    for (let index = stretch.column; index <= last; index++) columns[index]!.contentLength = 0
    return true
  }
  stretch.column = last + 1
  const next = flow.stretches[1]
  if (next && next.column <= stretch.column) {
    stretch.until = Math.max(stretch.until, next.until)
    flow.stretches.splice(1, 1)
  }
  if (continuesAsBefore(document, stretch)) {
    flow.stretches.shift()
    // Attempts to fill columns may have added a page at the end.
    if (flow.isFinished) dropPagesFrom(document, flow.pageCount)
  } else if (!columns[last]!.next) endText(document, last + 1)
  return flow.stretches.length > 0
}

/** Leaves paragraphs in their previous column if moving them to this one has gained nothing. Returns that column. */
function takeBackMove(document: Document, index: number): number | undefined {
  const { columns, content, flow } = document
  const first = content[columns[index]!.start.index]
  const earlier = flow.divided.has(first) ? undefined : columnBeforeMove(document, index)
  if (earlier === undefined) return undefined
  flow.divided.add(first)
  columns[earlier]!.contentLength = 0
  return earlier
}

/** Ends the text after this number of columns. */
function endText(document: Document, count: number): void {
  const { columns, flow } = document
  columns.length = count
  flow.pageCount = endNotes(document)
  dropPagesFrom(document, flow.pageCount)
  flow.stretches.length = 0
}

function dropPagesFrom({ pages, headersFooters, floats }: Document, count: number): void {
  if (pages.length > count) pages.length = count
  headersFooters.dropFrom(count)
  floats?.dropFrom(count)
}

/** Whether the next column begins as before and nothing has changed after it. */
function continuesAsBefore(document: Document, { column, until }: Stretch): boolean {
  const { columns, content } = document
  const [last, next] = [columns[column - 1], columns[column]]
  const from = last?.next
  if (!next?.contentLength || !from || from.index <= until) return false
  if (next.page === last.page && isFilledAsOne(document, next.page)) return false
  // The text below several columns begins below the longest one.
  let below = column
  while (last.isBeside(columns[below])) below++
  if (below > column && columns[below]?.page === last.page) return false
  const { footnotes } = document
  footnotes.restoreState(last.page, last.notesBehind)
  if (from.index !== next.start.index || from.part !== next.start.part) return false
  const element = content[from.index]
  if (!element || element.getPartCount() <= from.part) return false
  if (isParagraph(element)) {
    const part = element.parts[from.part]
    if (part?.page !== next.page || part.column !== next.column || haveEdgesChanged(element)) return false
  } else if (from.part > 0 || element.placement.page !== next.page || element.placement.column !== next.column) {
    // The rest of a table depends on the part before it.
    return false
  }
  const plan = planColumn(document, column)
  if (!plan || !isFilledAsPlanned(next, plan)) return false
  const hasSameNotes =
    next.page === last.page
      ? footnotes.isSameState(last.notesBehind, next.notes)
      : footnotes.continuesFromBefore(next.page)
  if (!hasSameNotes) return false
  // The following columns of the page are kept with their notes.
  let end = column
  while (columns[end]?.page === last.page) end++
  footnotes.restoreState(last.page, columns[end - 1]!.notesBehind)
  return true
}
