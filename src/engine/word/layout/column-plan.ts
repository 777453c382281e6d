/*
 * Works out where the next column of text goes, from the record of the column before it. Depending
 * on how that column ended, the text goes on beside it, below it on the same page, or at the top
 * of a later page. Planning also changes the document: it sets first pages of sections, places
 * endnotes and recalculates headers and footers. Columns therefore have to be planned in order,
 * each after the previous one is filled.
 */
import type { AreaStart } from '../blocks/container-column'
import type { PageFrame } from '../blocks/container-owner'
import type { Document } from '../document/document'
import type { CSectionProps } from '../sections/section-props'
import type { ColumnFrame } from '../sections/section-columns'
import type { SectionType } from '../sections/section-settings'
import { isNear } from '../text/props/text-constants'
import { placeEndnotes } from './notes-flow'
import { notePage, type ColumnRecord } from './page-records'

/** Position of a column that hasn't been filled yet. Lengths are in mm on the page. */
export interface ColumnPlan extends PageFrame {
  /**
   * A `part` above 0 here means that the element began in an earlier column.
   */
  readonly from: AreaStart
  readonly page: number
  readonly column: number
  readonly columnsCount: number
  /**
   * 0 for columns at the top of the page. A continuous section below them gets 1, the next one 2,
   * and columns side by side share the number.
   */
  readonly part: number
  readonly sectionIndex: number
  readonly section: CSectionProps
}

/** Smallest height, in mm, that a column beside another one in the middle of a page must have for its first line. */
const leastHeight = 4

/**
 * Returns the position of the column with this index, which follows the previous one. Undefined if the text has ended.
 */
export function planColumn(document: Document, index: number): ColumnPlan | undefined {
  const previous = document.columns[index - 1]
  if (!previous) return planPage(document, { index: 0, part: 0 }, 0, 0)
  const { next: from, endsWith, page, sectionIndex } = previous
  if (!from) return undefined
  if (endsWith === 'section') return planSection(document, index, previous, from)
  // If the first column of a lower part stayed empty, the ones beside it, which would begin at the
  // same height, aren't tried.
  const movesOn = endsWith === 'page' || (previous.isEmpty && previous.column === 0 && previous.part > 0)
  return (
    (movesOn ? undefined : planBeside(document, previous, from)) ?? planPage(document, from, page + 1, sectionIndex)
  )
}

/**
 * Only 'nextColumn' and 'continuous' can stay on the page, and only if the page size is the same.
 * Other types, and plans that fail, begin on the next page.
 */
function planSection(
  document: Document,
  index: number,
  previous: ColumnRecord,
  from: AreaStart,
): ColumnPlan | undefined {
  const { page, section: before } = previous
  const sectionIndex = previous.sectionIndex + 1
  const { section } = document.sections.entries[sectionIndex] ?? {}
  if (!section) return planPage(document, from, page + 1, previous.sectionIndex)
  const notes = placeEndnotes(document, previous)
  // Endnotes that ran on to page 5 make the section begin on page 6, whatever its type.
  if (notes && notes.page > page) return planPage(document, from, notes.page + 1, sectionIndex)
  const type: SectionType = section.settings.type ?? 'nextPage'
  const hasSameSize =
    section.pageSize.width === before.pageSize.width && section.pageSize.height === before.pageSize.height
  let plan: ColumnPlan | undefined
  if (type === 'nextColumn' && hasSameSize) {
    const [old, now] = [before, section].map(({ settings }) => settings.cols)
    if (old && now?.isEqual(old)) plan = planBeside(document, previous, from)
  } else if (type === 'continuous' && hasSameSize) {
    plan = planBelow(document, index, previous, from, section, notes?.bottom)
  }
  if (plan) {
    document.sections.setFirstPage(sectionIndex, page)
    // `planBeside` returns the section of the previous column, so the new one has to replace it.
    return { ...plan, section, sectionIndex }
  }
  return planPage(document, from, page + 1, sectionIndex)
}

/** Whether there is room for a column between `y` and the notes of the page, including notes of previous sections. */
function hasRoom(document: Document, page: number, { x, xLimit }: ColumnFrame, y: number): boolean {
  return y + leastHeight <= document.footnotes.limitBetween(page, x, xLimit)
}

function planBeside(document: Document, previous: ColumnRecord, from: AreaStart): ColumnPlan | undefined {
  // `fullLimit` is used because balancing may have filled the previous column to a lower `yLimit`,
  // which must not carry over.
  const { section, sectionIndex, page, part, y, fullLimit } = previous
  const columns = section.getColumns(page)
  // In a lower part, columns with too little room above the notes are skipped, so the result
  // needn't be the very next one.
  const column = columns.findIndex(
    (frame, i) => i > previous.column && (part === 0 || hasRoom(document, page, frame, y)),
  )
  const frame = columns[column]
  if (!frame) return undefined
  return {
    from,
    page,
    column,
    part,
    section,
    sectionIndex,
    columnsCount: columns.length,
    x: frame.x,
    xLimit: frame.xLimit,
    y,
    yLimit: fullLimit,
  }
}

function planBelow(
  document: Document,
  index: number,
  previous: ColumnRecord,
  from: AreaStart,
  section: CSectionProps,
  notesBottom = 0,
): ColumnPlan | undefined {
  const { page, part, fullLimit, sectionIndex } = previous
  let y = notesBottom
  // The new section begins below the lowest column of the row and the endnotes: bottoms of 120 and
  // 95 with notes down to 130 give 130.
  for (let i = index - 1; i >= 0 && document.columns[i]!.isBeside(previous); i--) {
    y = Math.max(y, document.columns[i]!.bounds.bottom)
  }
  const columns = section.getColumns(page)
  const { x, xLimit } = columns[0]!
  return {
    from,
    page,
    column: 0,
    part: part + 1,
    section,
    sectionIndex: sectionIndex + 1,
    columnsCount: columns.length,
    x,
    xLimit,
    y,
    yLimit: fullLimit,
  }
}

function planPage(document: Document, from: AreaStart, page: number, sectionIndex: number): ColumnPlan {
  const entry = document.sections.entries[sectionIndex]!
  const { section } = entry
  // If the previous section ends with element 11, this one begins only at element 12, part 0.
  // Otherwise the page merely continues it, and its first page stays as set.
  const begins = document.sections.entries[sectionIndex - 1]?.end?.index === from.index - 1 && from.part === 0
  if (begins || sectionIndex === 0) document.sections.setFirstPage(sectionIndex, begins ? page : 0)
  notePage(document, page, section)
  document.headersFooters.recalculatePage(page)
  const frame = document.getContentFrame(page, sectionIndex)
  const columns = section.getColumns(page)
  const { x, xLimit } = columns[0]!
  return {
    from,
    page,
    column: 0,
    part: 0,
    section,
    sectionIndex,
    columnsCount: columns.length,
    x,
    xLimit,
    y: frame.y,
    yLimit: frame.yLimit,
  }
}

/** Whether the column was filled at the planned position. */
export function isFilledAsPlanned(column: ColumnRecord, plan: ColumnPlan): boolean {
  // The plan is compared with `fullLimit`, since a balanced column has a lower `yLimit`, which
  // `fillColumn` checks itself.
  return (
    column.page === plan.page &&
    column.column === plan.column &&
    column.part === plan.part &&
    column.section === plan.section &&
    column.sectionIndex === plan.sectionIndex &&
    isNear(column.x, plan.x) &&
    isNear(column.xLimit, plan.xLimit) &&
    isNear(column.y, plan.y) &&
    isNear(column.fullLimit, plan.yLimit)
  )
}
