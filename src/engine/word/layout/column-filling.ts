import { fillArea, invalidateOvertakenColumns, type AreaRules } from '../blocks/container-layout'
import type { AreaStart, ContainerColumn } from '../blocks/container-column'
import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { noteColumnBelow } from '../document/document-notes'
import { Table } from '../tables/table'
import type { BlockElement } from '../text/block-element'
import { isEndInfoEqual } from '../text/layout/field-state'
import { RecalcResult, type CParagraphEndInfo, type ProposedLine } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { isFilledAsPlanned, type ColumnPlan } from './column-plan'
import { endsSection, findEnd, keepTogether, startsPage } from './keep-rules'
import { ColumnRecord } from './page-records'

/**
 * Fills a column of the document. Returns undefined when it is finished. Otherwise returns the index of the column from
 * which the layout has to be repeated, which is this one or an earlier one. `until` is the index of the last element
 * that has changed.
 */
export function fillColumn(
  document: Document,
  index: number,
  plan: ColumnPlan,
  until: number,
  yLimit = plan.yLimit,
): number | undefined {
  const { content, columns, footnotes, pages, floats } = document
  const { from, page, column: columnIndex, part, section, sectionIndex, x, xLimit, y } = plan
  const known = columns[index]
  const isKnown =
    known !== undefined &&
    isFilledAsPlanned(known, plan) &&
    known.yLimit === yLimit &&
    known.start.index === from.index &&
    known.start.part === from.part &&
    known.contentLength > 0 &&
    // If the document has notes, every line with a note has to be accepted again.
    !known.hasNotes &&
    footnotes.notes.length === 0 &&
    // The rest of a table depends on the part before it.
    !(known.next && known.next.part > 0 && !isParagraph(content[known.next.index]))
  const column = isKnown ? known : new ColumnRecord(section)
  Object.assign(column, { page, column: columnIndex, part, section, sectionIndex, x, xLimit, y, yLimit })
  column.fullLimit = plan.yLimit
  column.contentLength = isKnown ? content.length : 0
  const before = columns[index - 1]
  // Earlier attempts to fill this column may have left notes on the page.
  if (before) footnotes.restoreState(before.page, before.notesBehind)
  if (part === 0 && columnIndex === 0) footnotes.beginPage(page, section.getColumns(page))
  column.notes = footnotes.saveState(page)
  column.hasNotes = footnotes.notes.length > 0
  columns[index] = column
  document.filling = column
  const { request } = document.recalcInfo
  const requestBefore = request && { ...request }
  floats?.beginColumn(column, from)
  const rules = new FlowRules(document, index)
  // Number of elements at the end that haven't changed since the column was filled last.
  document.unchangedAtEnd = Math.max(content.length - until - 1, 0)
  try {
    fillArea(document, from, column, rules)
  } finally {
    document.unchangedAtEnd = Infinity
    document.filling = undefined
  }
  document.changedPages.add(page)
  // Later columns that began with an element of this column are out of date, even if the element was here only in an
  // attempt.
  invalidateOvertakenColumns(columns, index, column.next ?? { index: content.length, part: 0 })
  if (rules.hasPassedOver(column)) {
    column.contentLength = 0
    return index
  }
  if (rules.parted) {
    // A column that is only half filled never counts as up to date.
    column.contentLength = 0
    return restartFrom(document, index, rules.parted)
  }
  if (columnIndex > 0 && part > 0 && footnotes.reserveNoteRoom(page, y)) {
    let first = index
    while (column.isBeside(columns[first - 1])) first--
    return first
  }
  if (floats?.hasNoPlace(column)) {
    leaveEmpty(document, column)
    // Restores the earlier request. A paragraph that continues in the next column can't request another page end.
    document.recalcInfo.request = requestBefore
  } else placeRefusedNotes(document, column)
  column.endsWith = findEnd(document, column)
  const { next } = column
  keepTogether(document, column, document.flow.divided)
  if (column.next && next && column.next.index < next.index && footnotes.notes.length > 0) {
    acceptAgain(document, column)
  }
  if (column.endsWith === 'full' && floats?.endsPage(page)) column.endsWith = 'page'
  // Notes below several columns stay below all of them.
  if (plan.columnsCount > (pages[page]?.section.getColumns(page).length ?? 1)) {
    footnotes.keepFree(page, plan.x, plan.xLimit, column.bounds.bottom)
  }
  column.notesBehind = footnotes.saveState(page)
  column.isCut = column.next !== undefined && column.next.part > 0 && document.recalcInfo.request?.isDone === true
  // Elements that begin in the next column are laid out from their start, and can request a page end again.
  if (column.next?.part === 0) document.recalcInfo.request = undefined
  return undefined
}

/** Empties a column after an attempt to fill it. The text continues in the next column. */
function leaveEmpty({ footnotes }: Document, column: ColumnRecord): void {
  const { start, x, xLimit, y, page, notes } = column
  const bounds = { left: x, top: y, right: xLimit, bottom: y }
  Object.assign(column, { first: start.index, last: start.index - 1, next: start, bounds, contentLength: 0 })
  column.frames = column.clipGroups = column.floatingTables = []
  footnotes.restoreState(page, notes)
}

/** Places the notes of a column again without those of the lines that have moved to the next column. */
function acceptAgain(document: Document, column: ColumnRecord): void {
  const { page, notes } = column
  document.footnotes.restoreState(page, notes)
  for (const line of linesWithNotes(document, column)) document.acceptLine(line)
  placeRefusedNotes(document, column)
}

function* linesWithNotes({ content }: Document, { page, column, first, last }: ColumnRecord): Generator<ProposedLine> {
  for (const paragraph of paragraphsOf({ content: content.slice(first, last + 1) })) {
    for (const part of paragraph.parts) {
      if (part.page !== page || part.column !== column) continue
      for (const { notes, drawings, baseline, metrics } of paragraph.lines.slice(part.firstLine, part.lastLine + 1)) {
        const bottom = part.y + baseline + metrics.descent
        if (notes.length > 0) yield { page, left: part.x, right: part.xLimit, bottom, notes, drawings }
      }
    }
  }
}

/** Moves notes without room to the next page if their line has stayed. The first line of a column always stays. */
function placeRefusedNotes(document: Document, column: ColumnRecord): void {
  const { footnotes } = document
  if (!footnotes.hasRefusedLines) return
  for (const { page, left, right, notes } of linesWithNotes(document, column)) {
    footnotes.postponeRefused(page, noteColumnBelow(document, page, left, right), notes)
  }
  // The other refused lines are tried again in the next column.
  footnotes.forgetRefusedLines()
}

/** Returns the column from which a paragraph is laid out again, starting with its first line. */
function restartFrom({ columns }: Document, index: number, element: BlockElement): number {
  let column = index
  while (column > 0 && columns[column]!.start.index === element.index && columns[column]!.start.part > 0) column--
  columns[column]!.contentLength = 0
  return column
}

/** Rules for filling a column with the main text of a document, which has sections, notes and page breaks. */
class FlowRules implements AreaRules {
  /** Paragraph that began in an earlier column and has to be divided differently. */
  parted: BlockElement | undefined = undefined
  /** Element after a paragraph whose end has changed, for example because a field continues from there. */
  private touched: BlockElement | undefined = undefined
  private readonly document: Document
  private readonly index: number
  private endBefore: CParagraphEndInfo | undefined = undefined
  /** Position where the current element begins, in mm. */
  private y = 0
  /** State of the page's notes before the current element. */
  private notesBefore: unknown = undefined

  /** `index` is the index of the column. */
  constructor(document: Document, index: number) {
    this.document = document
    this.index = index
  }

  /** Whether the column contains the touched element, which was treated as unchanged. */
  hasPassedOver({ last }: ColumnRecord): boolean {
    const { touched, document } = this
    return touched !== undefined && touched.index <= last && document.changedElements?.has(touched) === true
  }

  laysOutAgain(element: BlockElement): boolean {
    const { footnotes, flow } = this.document
    if (flow.halfTables.has(element)) return true
    if (footnotes.notes.length === 0) return false
    if (!isParagraph(element) || element.lines.some(({ notes }) => notes.length > 0)) return true
    return this.reachesNotes(element)
  }

  /** Returns the position above which a table has to end because of notes. The cells of a table accept every line. */
  limitOf(element: BlockElement, { page, x, xLimit, yLimit }: ContainerColumn): number | undefined {
    const { footnotes } = this.document
    if (!(element instanceof Table) || footnotes.notes.length === 0) return undefined
    return Math.min(yLimit, footnotes.limitBetween(page, x, xLimit))
  }

  /** Whether the element could overlap the notes below it. */
  private reachesNotes(element: BlockElement): boolean {
    const { footnotes, columns } = this.document
    const { page, x, xLimit } = columns[this.index]!
    const bottom = this.y + element.getPartBounds(0).bottom - element.placement.y
    return bottom > footnotes.limitBetween(page, x, xLimit)
  }

  endsBefore(element: BlockElement, y: number, { start, page }: ContainerColumn): boolean {
    this.y = y
    this.notesBefore = this.document.footnotes.saveState(page)
    this.endBefore = isParagraph(element) ? element.parts.at(-1)?.endInfo : undefined
    const { index } = element
    const isBeginning = index > start.index || start.part === 0
    if (isBeginning && this.document.floats?.refusesTable(element, page)) return true
    if (index === start.index) return start.part === 0 && startsPage(element) && this.hasTextBefore()
    return endsSection(element.previous) || startsPage(element)
  }

  private hasTextBefore(): boolean {
    const { columns } = this.document
    for (let i = this.index - 1; columns[i]?.page === columns[this.index]!.page; i--) {
      if (!columns[i]!.isEmpty) return true
    }
    return false
  }

  fillsAgainFrom(element: BlockElement, result: RecalcResult, { start, page }: ContainerColumn): AreaStart | undefined {
    const { changedElements, content, flow, footnotes } = this.document
    // Removes the notes of accepted lines, because these lines are laid out again or move to the next column.
    const isRefused = isParagraph(element) && element.parts.at(-1)!.lastLine < element.parts.at(-1)!.firstLine
    if (result & RecalcResult.LayOutAgain || isRefused) footnotes.restoreState(page, this.notesBefore)
    if (result & RecalcResult.LayOutAgain) {
      const { index } = element
      if (index > start.index || start.part === 0) return { index, part: 0 }
      this.parted = element
      return undefined
    }
    if (!(result & RecalcResult.Finished)) {
      if (!isParagraph(element)) flow.halfTables.add(element)
      return undefined
    }
    flow.halfTables.delete(element)
    changedElements?.delete(element)
    const now = isParagraph(element) ? element.parts.at(-1)?.endInfo : undefined
    const next = content[element.index + 1]
    if (next && now && this.endBefore && !isEndInfoEqual(this.endBefore, now)) {
      ;(this.document.changedElements ??= new Set()).add(next)
      this.touched = next
      const [stretch] = flow.stretches
      if (stretch) stretch.until = Math.max(stretch.until, next.index)
    }
    return undefined
  }
}
