import { hasSameItems } from '../../../common/base/same-items'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { drawColumn } from '../../blocks/container-drawing'
import type { NoteRoom } from '../../blocks/container-owner'
import { RunElementKind } from '../../text/item-contract'
import type { Bounds } from '../../text/layout/layout-records'
import { isNear, positionTolerance } from '../../text/props/text-constants'
import { CNoteElement } from '../../text/run/note-references'
import type { CRunElement } from '../../text/run/run-element'
import type { ColumnFrame } from '../section-columns'
import type { SectionsDocument } from '../sections-document'
import { isBesideText, NoteColumn, type ColumnNotes, type NoteStart, type PlacedNote } from './footnote-placement'
import { CNoteContent } from './note-content'
import type { SelectableNotes } from './note-selection'
import { columnAt, noteAt } from './notes-at-point'
import { NotesSeparator } from './separator-element'

interface NotePage {
  readonly columns: readonly NoteColumn[]
  /** Position in each column, in mm on the page, above which no more notes may be placed. */
  lowest: readonly number[]
  /** Rest of the previous page's notes at the time when this page was laid out (see `restOf`). */
  readonly restBefore: readonly unknown[]
  /** Height, in mm, that text columns leave free at the bottom of the page for the notes of later columns. */
  reserved: number
  /** Height, in mm, of notes that had no room because the text columns next to theirs reach too far down. */
  wantedHeight: number
  /** Whether the notes still have to be moved to their places. */
  isMoved: boolean
}

interface SavedPage {
  readonly notes: readonly ColumnNotes[]
  readonly notesLimits: readonly number[]
  readonly refused: ReadonlySet<CRunElement>
}

const noReferences: ReadonlySet<CRunElement> = new Set()

/**
 * Height, in mm, that is kept for text on a page when notes continue there, but never more than a quarter of the page.
 */
const roomForText = 20

/** Places footnotes at the bottom of the pages that refer to them. */
export class CFootnoteManager implements SelectableNotes, NoteRoom {
  readonly document: SectionsDocument
  current: CNoteContent | undefined = undefined
  selectedFrom: CNoteContent | undefined = undefined
  private readonly pages: NotePage[] = []
  /** Page that was laid out last. */
  private filled = 0
  /** References to notes in lines that should move to the next page. A line stays if nothing precedes it. */
  private refused = noReferences
  private readonly separators: Readonly<Record<'separator' | 'continuation', NotesSeparator>>

  constructor(document: SectionsDocument) {
    this.document = document
    this.separators = {
      separator: new NotesSeparator(document, RunElementKind.NoteSeparator),
      continuation: new NotesSeparator(document, RunElementKind.ContinuationSeparator),
    }
  }

  get notes(): readonly CNoteContent[] {
    return this.document.noteList.footnotes.contents
  }

  // Called by page layout

  /**
   * Begins the layout of a page with the columns of its first section and the rest of the notes from the previous page.
   */
  beginPage(page: number, columns: readonly ColumnFrame[], isBehindText = false): void {
    const frame = this.document.getContentFrame(page)
    const before = this.pages[page - 1]
    const notePage: NotePage = {
      columns: columns.map((column, i) => new NoteColumn(column, frame.yLimit, page, i)),
      lowest: columns.map(() => -Infinity),
      reserved: 0,
      wantedHeight: 0,
      restBefore: restOf(before),
      isMoved: true,
    }
    this.pages[page] = notePage
    this.filled = page
    this.refused = noReferences
    const height = frame.yLimit - frame.y
    const room = isBehindText ? height : height - Math.min(roomForText, height / 4)
    const starts: NoteStart[][] = columns.map(() => [])
    before?.columns.forEach(({ notes }, i) => starts[Math.min(i, starts.length - 1)]!.push(...notes.rest))
    notePage.columns.forEach((column, i) => {
      column.placeRest(starts[i]!, room, top => this.heightAbove(column, 'continuation', top))
    })
  }

  private heightAbove({ page, x, xLimit }: NoteColumn, kind: 'separator' | 'continuation', top: number): number {
    return this.separators[kind].layOut(page, x, top, xLimit - x)
  }

  /**
   * Places the notes of a line that ends at `y`, in mm, in a column of notes. Returns false if there is no room, so
   * that the line has to move to the next page.
   */
  placeNotes(page: number, column: number, y: number, references: readonly CRunElement[]): boolean {
    this.filled = page
    const notePage = this.pages[page]
    const found = notePage?.columns[column]
    const notes = notesOf(references)
    if (!notePage || !found) return true
    if (notes.length === 0) return y <= this.getNotesTop(page, column) + positionTolerance
    const lowest = Math.max(y, notePage.lowest[column] ?? y)
    const isPlaced = found.place(lowest, notes, top => this.heightAbove(found, 'separator', top))
    if (!isPlaced && lowest > y) {
      const above = found.notes.placed.length > 0 ? found.notes.used : this.heightAbove(found, 'separator', found.top)
      notePage.wantedHeight = Math.max(notePage.wantedHeight, above + found.measure(notes))
    }
    notePage.isMoved = true
    if (!isPlaced) this.refuse(references)
    else if (this.hasRefused(references)) this.forgetRefused(references)
    return isPlaced
  }

  /**
   * Reserves room for the notes of a later text column if the columns next to it reach too far down. Returns true if
   * the columns have to be filled again, from `y` on. This happens where several text columns are above one column of
   * notes.
   */
  reserveNoteRoom(page: number, y: number): boolean {
    const notePage = this.pages[page]
    const [column] = notePage?.columns ?? []
    if (!notePage || !column) return false
    const { wantedHeight } = notePage
    notePage.wantedHeight = 0
    // The text keeps at least half of the room.
    if (wantedHeight <= notePage.reserved + positionTolerance || wantedHeight > (column.limit - y) / 2) return false
    notePage.reserved = wantedHeight
    return true
  }

  /** Whether the text columns of a page have left room for notes of later columns. */
  hasReserved(page: number): boolean {
    return (this.pages[page]?.reserved ?? 0) > 0
  }

  /** Moves the notes of refused lines that have stayed on the page to the next page. */
  postponeRefused(page: number, column: number, references: readonly CRunElement[]): void {
    const refused = references.filter(reference => this.refused.has(reference))
    this.forgetRefused(refused)
    this.pages[page]?.columns[column]?.postpone(notesOf(refused))
  }

  /** Remembers the notes of a line that has to move to the next page. It stays if nothing precedes it. */
  refuse(references: readonly CRunElement[]): void {
    this.refused = new Set([...this.refused, ...references])
  }

  private forgetRefused(references: readonly CRunElement[]): void {
    this.refused = new Set([...this.refused].filter(reference => !references.includes(reference)))
  }

  forgetRefusedLines(): void {
    this.refused = noReferences
  }

  get hasRefusedLines(): boolean {
    return this.refused.size > 0
  }

  hasRefused(references: readonly CRunElement[]): boolean {
    return this.refused.size > 0 && references.some(reference => this.refused.has(reference))
  }

  /** Returns the position, in mm on the page, below which no more text may be placed in a column. */
  getNotesTop(page: number, column: number): number {
    const notePage = this.pages[page]
    const found = notePage?.columns[column]
    return found ? Math.min(found.top, found.limit - notePage.reserved) : Infinity
  }

  /**
   * Returns the lowest position for something that covers several columns: the top of their highest notes. Those in
   * column `except` are ignored.
   */
  limitBetween(page: number, left: number, right: number, except?: number): number {
    let limit = Infinity
    for (const i of this.columnsBetween(page, left, right)) {
      if (i !== except) limit = Math.min(limit, this.getNotesTop(page, i))
    }
    return limit
  }

  private columnsBetween(page: number, left: number, right: number): readonly number[] {
    const { columns = [] } = this.pages[page] ?? {}
    const isMet = ({ x, xLimit }: NoteColumn): boolean =>
      Math.max(left, x) < Math.min(right, xLimit) - positionTolerance
    const met = [...columns.keys()].filter(i => isMet(columns[i]!))
    const nearest = met.length > 0 ? undefined : columnAt(columns, (left + right) / 2)
    return nearest ? [nearest.column] : met
  }

  /** Whether a floating object covers a part of the notes. */
  isTouchedBy({ left, top, right, bottom }: Bounds, page: number): boolean {
    const columns = this.pages[page]?.columns ?? []
    return columns.some(column => left < column.xLimit && column.x < right && column.top < bottom && top < column.limit)
  }

  /** Keeps notes that are placed later below `y` in all columns between these edges. Lengths are in mm. */
  keepFree(page: number, left: number, right: number, y: number): void {
    const notePage = this.pages[page]
    if (!notePage) return
    const above = this.columnsBetween(page, left, right)
    notePage.lowest = notePage.lowest.map((lowest, i) => (above.includes(i) ? Math.max(lowest, y) : lowest))
  }

  saveState(page: number): unknown {
    const notePage = this.pages[page]
    const { refused } = this
    return (
      notePage &&
      ({ notes: notePage.columns.map(({ notes }) => notes), notesLimits: notePage.lowest, refused } satisfies SavedPage)
    )
  }

  restoreState(page: number, state: unknown): void {
    const notePage = this.pages[page]
    if (!notePage || !isSavedPage(state)) return
    notePage.columns.forEach((column, i) => (column.notes = state.notes[i] ?? column.notes))
    notePage.lowest = state.notesLimits
    notePage.isMoved = true
    this.refused = state.refused
  }

  /** Whether two saved states have the same notes in the same places. */
  isSameState(a: unknown, b: unknown): boolean {
    if (!isSavedPage(a) || !isSavedPage(b)) return a === b
    return a.notes.length === b.notes.length && a.notes.every((notes, i) => isSameColumn(notes, b.notes[i]!))
  }

  /** Whether the page was laid out with the current rest of the previous page's notes. */
  continuesFromBefore(page: number): boolean {
    const rest = restOf(this.pages[page - 1])
    const { restBefore = [] } = this.pages[page] ?? {}
    return hasSameItems(rest, restBefore)
  }

  /** Whether notes continue on the next page. */
  hasMore(page: number): boolean {
    return this.pages[page]?.columns.some(({ notes }) => notes.rest.length > 0) ?? false
  }

  /** Forgets all pages from this index on, because they no longer exist. */
  dropFrom(count: number): void {
    this.pages.length = Math.min(this.pages.length, count)
  }

  // Display

  /**
   * Moves notes to their places on all pages that are up to date. Later pages can still list notes that are now on
   * earlier ones.
   */
  settle(): void {
    const count = Math.max(this.document.finishedPages, this.filled + 1)
    for (const page of this.pages.slice(0, count)) {
      if (!page) continue
      for (const column of page.columns) if (column.bringBack()) page.isMoved = true
      if (!page.isMoved) continue
      page.isMoved = false
      for (const column of page.columns) {
        if (column.notes.placed.length > 0) column.settle(this.topOf(column))
      }
    }
  }

  /**
   * Returns where the notes of a column begin: so that they end at the bottom of the page, or directly below the text.
   * Next to drawings they aren't moved, because they have been laid out around these.
   */
  private topOf(column: NoteColumn): number {
    const { document } = this
    if (isBesideText(column.notes.placed, column.page)) return column.top
    const section = document.sections.entries[document.getPageSection(column.page) ?? 0]?.section
    if (section?.settings.footnotePr.pos !== 'beneathText') return column.top
    return Math.min(column.top, document.getTextBottom(column.page, column))
  }

  drawPage(page: number, renderer: RendererBase): void {
    const notePage = this.pages[page]
    if (!notePage) return
    this.settle()
    for (const column of notePage.columns) {
      const { placed, separation } = column.notes
      if (placed.length === 0) continue
      const { x, xLimit } = column
      if (separation !== 'none') {
        this.separators[separation].draw(page, x, this.topOf(column), xLimit - x, renderer)
      }
      for (const { note, part } of placed) drawColumn(note, part, renderer)
    }
  }

  /** Returns the parts of notes on a page, column by column. Their positions are in the notes' own columns. */
  partsOn(page: number): readonly PlacedNote[] {
    this.settle()
    return this.pages[page]?.columns.flatMap(({ notes }) => notes.placed) ?? []
  }

  /** Returns the note at a point of a page, in mm, or the nearest one in that column. */
  noteAt(x: number, y: number, page: number): PlacedNote | undefined {
    this.settle()
    return noteAt(this.pages[page]?.columns ?? [], x, y)
  }

  isPointInArea(x: number, y: number, page: number): boolean {
    const column = columnAt(this.pages[page]?.columns ?? [], x)
    return column !== undefined && column.notes.placed.length > 0 && this.topOf(column) <= y && y <= column.limit
  }
}

function notesOf(references: readonly CRunElement[]): readonly CNoteContent[] {
  return references.flatMap(reference => {
    const note = reference instanceof CNoteElement && reference.ofFootnote ? reference.note : undefined
    return note instanceof CNoteContent ? [note] : []
  })
}

/** Returns a list that describes which notes continue after a page. It changes if one of these notes changes. */
function restOf(page: NotePage | undefined): readonly unknown[] {
  if (!page?.columns.some(({ notes }) => notes.rest.length > 0)) return []
  return page.columns.flatMap(({ notes }, i) => [
    i,
    ...notes.rest.flatMap(({ note, part }) => [note, part > 0 ? note.partLayouts[part - 1] : note.changeCount]),
  ])
}

function isSameColumn(a: ColumnNotes, b: ColumnNotes): boolean {
  const isSame = (one: NoteStart, other: NoteStart | undefined): boolean =>
    one.note === other?.note && one.part === other.part
  return (
    isNear(a.used, b.used) &&
    a.placed.length === b.placed.length &&
    a.rest.length === b.rest.length &&
    a.placed.every((placed, i) => isSame(placed, b.placed[i])) &&
    a.rest.every((start, i) => isSame(start, b.rest[i]))
  )
}

function isSavedPage(state: unknown): state is SavedPage {
  return typeof state === 'object' && state !== null && 'notesLimits' in state
}
