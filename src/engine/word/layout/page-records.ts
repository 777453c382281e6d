import { ContainerColumn, type AreaStart } from '../blocks/container-column'
import type { CSectionProps } from '../sections/section-props'
import type { BlockElement } from '../text/block-element'
import type { Bounds } from '../text/layout/layout-records'
import { positionTolerance } from '../text/props/text-constants'

/**
 * Why a column ended: its bottom was reached, or there was a column break, a page break, or the end of a section or of
 * the text.
 */
export type ColumnEnd = 'full' | 'column' | 'page' | 'section' | 'text'

/**
 * Filled column of text. A page has several columns if its section has, or if several sections follow each other on it.
 * The columns of a document are in the order of the text.
 */
export class ColumnRecord extends ContainerColumn {
  section: CSectionProps
  /** Index of the section in the document. */
  sectionIndex = 0
  /**
   * Part of the page to which the column belongs. Each section that begins in the middle of a page begins a new part.
   */
  part = 0
  /** Bottom of the available room, in mm, before the column was given the same height as adjacent columns. */
  fullLimit = 0
  endsWith: ColumnEnd = 'full'
  /**
   * Whether the last paragraph continues in the next column with more lines than necessary, so that no line is left
   * alone.
   */
  isCut = false
  /** Element without room in the column, if paragraphs that are kept with it moved to the next column too. */
  refused: BlockElement | undefined = undefined
  /** Whether the document had footnotes when the column was filled. */
  hasNotes = false
  /** State of the page's notes before the first line of the column. */
  notes: unknown = undefined
  /** State of the page's notes after the last line of the column. */
  notesBehind: unknown = undefined

  constructor(section: CSectionProps) {
    super()
    this.section = section
  }

  get isEmpty(): boolean {
    return this.last < this.first
  }

  get isBalanced(): boolean {
    return this.yLimit < this.fullLimit
  }

  get isFirstOnPage(): boolean {
    return this.column === 0 && this.part === 0
  }

  isBeside(other: ColumnRecord | undefined): boolean {
    return other?.page === this.page && other.part === this.part
  }
}

/** Page of a document. Width and height are in mm. */
export class PageRecord {
  readonly width: number
  readonly height: number
  /** Section with which the page begins. */
  readonly section: CSectionProps

  constructor(section: CSectionProps) {
    this.section = section
    ;({ width: this.width, height: this.height } = section.pageSize)
  }
}

/** Records a page, which has the size of the section with which it begins. */
export function notePage({ pages }: { readonly pages: PageRecord[] }, page: number, section: CSectionProps): void {
  const known = pages[page]
  const { width, height } = section.pageSize
  if (known?.section !== section || known.width !== width || known.height !== height) {
    pages[page] = new PageRecord(section)
  }
}

/** Returns the index of the first column of a page, or of the next column after it. */
export function firstColumnOf(columns: readonly ColumnRecord[], page: number): number {
  let [low, high] = [0, columns.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (columns[middle]!.page < page) low = middle + 1
    else high = middle
  }
  return low
}

/**
 * Returns the index of the first column on the same page as a column that has just been filled. Columns after that one
 * can still belong to earlier pages.
 */
export function firstBeside(columns: readonly ColumnRecord[], index: number): number {
  let first = index
  while (first > 0 && columns[first - 1]!.page === columns[index]!.page) first--
  return first
}

/** Returns the columns of a page, part by part, each from left to right. */
export function columnsOnPage(columns: readonly ColumnRecord[], page: number): readonly ColumnRecord[] {
  const first = firstColumnOf(columns, page)
  let end = first
  while (columns[end]?.page === page) end++
  return columns.slice(first, end)
}

/**
 * Returns the first column of a page that contains a line horizontally. The height of the line on the page isn't
 * checked.
 */
export function columnAround(
  columns: readonly ColumnRecord[],
  page: number,
  { left, right }: Bounds,
): ColumnRecord | undefined {
  for (let i = firstColumnOf(columns, page); columns[i]?.page === page; i++) {
    const { x, xLimit } = columns[i]!
    if (x <= left + positionTolerance && right <= xLimit + positionTolerance) return columns[i]
  }
  return undefined
}

/** Returns the index of the column in which an element of the body begins. The element is given by its index. */
export function columnOfElement(columns: readonly ColumnRecord[], element: number): number {
  let [low, high] = [0, columns.length - 1]
  while (low < high) {
    const middle = (low + high + 1) >> 1
    const { start } = columns[middle]!
    // An element that continues in this column has begun in an earlier one.
    if (start.index < element || (start.index === element && start.part === 0)) low = middle
    else high = middle - 1
  }
  return Math.max(low, 0)
}

/**
 * Adjusts the element indexes in columns after `count` elements were added at `position`, or removed there if `count`
 * is negative.
 */
export function shiftRecords(columns: readonly ColumnRecord[], position: number, count: number): void {
  const move = (index: number, gone: number): number => {
    if (index < position) return index
    return count > 0 || index >= position - count ? index + count : gone
  }
  const moveStart = (start: AreaStart): AreaStart => {
    const index = move(start.index, position)
    const isRemoved = count < 0 && position <= start.index && start.index < position - count
    return index === start.index && !isRemoved ? start : { index, part: isRemoved ? 0 : start.part }
  }
  for (const column of columns) {
    if (column.last < position && (column.next?.index ?? 0) < position && column.start.index < position) continue
    column.first = move(column.first, position)
    column.last = move(column.last, position - 1)
    column.start = moveStart(column.start)
    column.next = column.next && moveStart(column.next)
    if (column.clipGroups.length > 0) {
      column.clipGroups = column.clipGroups.map(group => ({ ...group, first: move(group.first, position) }))
    }
  }
}
