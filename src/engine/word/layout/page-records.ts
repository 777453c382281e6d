import { ContainerPage, type AreaStart, type FrameArea } from '../blocks/container-page'
import type { CSectionProps } from '../sections/section-props'
import type { Bounds } from '../text/layout/layout-records'
import { positionTolerance } from '../text/props/text-constants'

/** What ended a column: its bottom, a break, the end of a section or of the text. */
export type ColumnEnd = 'full' | 'column' | 'page' | 'section' | 'text'

/**
 * A column of text as layout has filled it. A page has several of them when its section has columns, and when sections follow
 * each other on it. In the document they are the pages of its body, in the order of the text.
 */
export class ColumnRecord extends ContainerPage {
  section: CSectionProps
  /** Of the section, in the document. */
  sectionIndex = 0
  /** Sections that begin in the midst of a page are its second part, third part and so on. */
  part = 0
  /** How far down it reached before it was made as high as the columns beside it. */
  fullLimit = 0
  endsWith: ColumnEnd = 'full'
  /** Its last paragraph goes on in the next one with more lines than it would have to, so that none stands alone. */
  isCut = false
  /** The document had footnotes when the column was filled. */
  hasNotes = false
  /** What the notes of the page were before the column's first line, and behind its last one. */
  notes: unknown = undefined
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

/** A page of a document. */
export class PageRecord {
  /** In mm. */
  readonly width: number
  readonly height: number
  /** The section that it begins with. */
  readonly section: CSectionProps

  constructor(section: CSectionProps) {
    this.section = section
    ;({ width: this.width, height: this.height } = section.pageSize)
  }
}

/** The page has the size of the section that it begins with. */
export function notePage(
  { pageRecords }: { readonly pageRecords: PageRecord[] },
  page: number,
  section: CSectionProps,
): void {
  const known = pageRecords[page]
  const { width, height } = section.pageSize
  if (known?.section !== section || known.width !== width || known.height !== height) {
    pageRecords[page] = new PageRecord(section)
  }
}

/** The index of the first column of a page, or of the first one behind it. */
export function firstColumnOf(columns: readonly ColumnRecord[], page: number): number {
  let [low, high] = [0, columns.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (columns[middle]!.page < page) low = middle + 1
    else high = middle
  }
  return low
}

/** The same for the page of a column that has just been filled: those behind it may be of earlier pages still. */
export function firstBeside(columns: readonly ColumnRecord[], index: number): number {
  let first = index
  while (first > 0 && columns[first - 1]!.page === columns[index]!.page) first--
  return first
}

/** From left to right, one part of the page after the other. */
export function columnsOnPage(columns: readonly ColumnRecord[], page: number): readonly ColumnRecord[] {
  const first = firstColumnOf(columns, page)
  let end = first
  while (columns[end]?.page === page) end++
  return columns.slice(first, end)
}

/** The column of a page that a line stands in. */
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

export function framesOnPage(columns: readonly ColumnRecord[], page: number): readonly FrameArea[] {
  const frames: FrameArea[] = []
  for (let i = firstColumnOf(columns, page); columns[i]?.page === page; i++) frames.push(...columns[i]!.frames)
  return frames
}

/** The column in which an element of the body begins, by its index. */
export function columnOfElement(columns: readonly ColumnRecord[], element: number): number {
  let [low, high] = [0, columns.length - 1]
  while (low < high) {
    const middle = (low + high + 1) >> 1
    const { start } = columns[middle]!
    // One that goes on in the column has begun before.
    if (start.index < element || (start.index === element && start.page === 0)) low = middle
    else high = middle - 1
  }
  return Math.max(low, 0)
}

/** Elements have come in at `position`, or have gone from there, with a negative count: the columns hold what they held. */
export function shiftRecords(columns: readonly ColumnRecord[], position: number, count: number): void {
  const move = (index: number, gone: number): number => {
    if (index < position) return index
    return count > 0 || index >= position - count ? index + count : gone
  }
  const moveStart = (start: AreaStart): AreaStart => {
    const index = move(start.index, position)
    const isGone = count < 0 && position <= start.index && start.index < position - count
    return index === start.index && !isGone ? start : { index, page: isGone ? 0 : start.page }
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
