import type { RendererBase } from '../../../common/graphics/renderer-base'
import { drawOwnPage } from '../../blocks/container-drawing'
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
  /** By column: the notes stay below, in mm on the page. */
  lowest: readonly number[]
  /** What the page before had left over. */
  readonly taken: readonly unknown[]
  /** Columns above end so far over the page's foot: one beside them has notes that need the room. */
  reserved: number
  /** What notes would need that had no room, as columns beside theirs reach too far down. */
  wanted: number
  /** The notes have to be moved to their place. */
  isMoved: boolean
}

interface SavedPage {
  readonly notes: readonly ColumnNotes[]
  readonly lowest: readonly number[]
  readonly refused: ReadonlySet<CRunElement>
}

const noReferences: ReadonlySet<CRunElement> = new Set()

/** So much of a page is kept for its text when notes go on there, in mm, but never more than a quarter of it. */
const roomForText = 20

/** Places footnotes at the foot of the pages that refer to them. */
export class CFootnoteManager implements SelectableNotes, NoteRoom {
  readonly document: SectionsDocument
  current: CNoteContent | undefined = undefined
  selectedFrom: CNoteContent | undefined = undefined
  private readonly pages: NotePage[] = []
  /** The page that layout has filled last. */
  private filled = 0
  /** References of lines that were to move on: some stay after all, as nothing stands before them. */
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

  // What page layout calls

  /** Layout of a page begins: takes the columns of its first section, and what the page before has left over. */
  beginPage(page: number, columns: readonly ColumnFrame[], isBehindText = false): void {
    const frame = this.document.getContentFrame(page)
    const before = this.pages[page - 1]
    const held: NotePage = {
      columns: columns.map((column, i) => new NoteColumn(column, frame.yLimit, page, i)),
      lowest: columns.map(() => -Infinity),
      reserved: 0,
      wanted: 0,
      taken: restOf(before),
      isMoved: true,
    }
    this.pages[page] = held
    this.filled = page
    this.refused = noReferences
    const height = frame.yLimit - frame.y
    const room = isBehindText ? height : height - Math.min(roomForText, height / 4)
    const starts: NoteStart[][] = columns.map(() => [])
    before?.columns.forEach(({ notes }, i) => starts[Math.min(i, starts.length - 1)]!.push(...notes.rest))
    held.columns.forEach((column, i) => {
      column.placeRest(starts[i]!, room, top => this.heightAbove(column, 'continuation', top))
    })
  }

  private heightAbove({ page, x, xLimit }: NoteColumn, kind: 'separator' | 'continuation', top: number): number {
    return this.separators[kind].layOut(page, x, top, xLimit - x)
  }

  /** Whether a line that ends at `y` may stand there with its notes. False: it moves on. `column` is one of the notes. */
  placeNotes(page: number, column: number, y: number, references: readonly CRunElement[]): boolean {
    this.filled = page
    const held = this.pages[page]
    const found = held?.columns[column]
    const notes = notesOf(references)
    if (!held || !found) return true
    if (notes.length === 0) return y <= this.getNotesTop(page, column) + positionTolerance
    const lowest = Math.max(y, held.lowest[column] ?? y)
    const isPlaced = found.place(lowest, notes, top => this.heightAbove(found, 'separator', top))
    if (!isPlaced && lowest > y) {
      const above = found.notes.placed.length > 0 ? found.notes.used : this.heightAbove(found, 'separator', found.top)
      held.wanted = Math.max(held.wanted, above + found.measure(notes))
    }
    held.isMoved = true
    if (!isPlaced) this.refuse(references)
    else if (this.hasRefused(references)) this.forgetRefused(references)
    return isPlaced
  }

  /**
   * Several columns of text stand above one of notes, and a later one has notes for which there is no room. True when the columns
   * are to be filled again, from `y` on, so that there is some.
   */
  reserveWanted(page: number, y: number): boolean {
    const held = this.pages[page]
    const [column] = held?.columns ?? []
    if (!held || !column) return false
    const { wanted } = held
    held.wanted = 0
    // Text keeps the larger part.
    if (wanted <= held.reserved + positionTolerance || wanted > (column.limit - y) / 2) return false
    held.reserved = wanted
    return true
  }

  /** The columns of the page have made room for notes of later ones. */
  hasReserved(page: number): boolean {
    return (this.pages[page]?.reserved ?? 0) > 0
  }

  /** Lines that were refused have stayed on the page: their notes follow on the next one. */
  postponeRefused(page: number, column: number, references: readonly CRunElement[]): void {
    const refused = references.filter(reference => this.refused.has(reference))
    this.forgetRefused(refused)
    this.pages[page]?.columns[column]?.postpone(notesOf(refused))
  }

  /** The line moves on, unless nothing stands before it. */
  refuse(references: readonly CRunElement[]): void {
    this.refused = new Set([...this.refused, ...references])
  }

  private forgetRefused(references: readonly CRunElement[]): void {
    this.refused = new Set([...this.refused].filter(reference => !references.includes(reference)))
  }

  get hasRefusedLines(): boolean {
    return this.refused.size > 0
  }

  hasRefused(references: readonly CRunElement[]): boolean {
    return this.refused.size > 0 && references.some(reference => this.refused.has(reference))
  }

  /** No later line reaches below it, in mm on the page. */
  getNotesTop(page: number, column: number): number {
    const held = this.pages[page]
    const found = held?.columns[column]
    return found ? Math.min(found.top, found.limit - held.reserved) : Infinity
  }

  /** What lies over several columns ends above the highest of their notes; those in column `except` don't count. */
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

  /** Something that floats there stands where notes are. */
  isTouchedBy({ left, top, right, bottom }: Bounds, page: number): boolean {
    const columns = this.pages[page]?.columns ?? []
    return columns.some(column => left < column.xLimit && column.x < right && column.top < bottom && top < column.limit)
  }

  keepFree(page: number, left: number, right: number, y: number): void {
    const held = this.pages[page]
    if (!held) return
    const above = this.columnsBetween(page, left, right)
    held.lowest = held.lowest.map((lowest, i) => (above.includes(i) ? Math.max(lowest, y) : lowest))
  }

  saveState(page: number): unknown {
    const held = this.pages[page]
    const { refused } = this
    return held && ({ notes: held.columns.map(({ notes }) => notes), lowest: held.lowest, refused } satisfies SavedPage)
  }

  restoreState(page: number, state: unknown): void {
    const held = this.pages[page]
    if (!held || !isSavedPage(state)) return
    held.columns.forEach((column, i) => (column.notes = state.notes[i] ?? column.notes))
    held.lowest = state.lowest
    held.isMoved = true
    this.refused = state.refused
  }

  /** What was saved at two times means the same places for notes. */
  isSameState(a: unknown, b: unknown): boolean {
    if (!isSavedPage(a) || !isSavedPage(b)) return a === b
    return a.notes.length === b.notes.length && a.notes.every((notes, i) => isSameColumn(notes, b.notes[i]!))
  }

  /** The page has taken what the one before leaves over now. */
  goesOnFromBefore(page: number): boolean {
    const rest = restOf(this.pages[page - 1])
    const { taken = [] } = this.pages[page] ?? {}
    return rest.length === taken.length && rest.every((part, i) => part === taken[i])
  }

  /** Notes go on behind the page. */
  hasMore(page: number): boolean {
    return this.pages[page]?.columns.some(({ notes }) => notes.rest.length > 0) ?? false
  }

  /** Pages from this one on don't exist any more. */
  dropFrom(count: number): void {
    this.pages.length = Math.min(this.pages.length, count)
  }

  // What is shown

  /** Moves the notes of pages that were laid out to their places. Others may still have notes that stand here by now. */
  settle(): void {
    const count = Math.max(this.document.standingPages, this.filled + 1)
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

  /** At the foot of the page, or directly below the text. Beside drawings they stay where they have made room for those. */
  private topOf(column: NoteColumn): number {
    const { document } = this
    if (isBesideText(column.notes.placed, column.page)) return column.top
    const section = document.sections.entries[document.getPageSection(column.page) ?? 0]?.section
    if (section?.settings.footnotePr.pos !== 'beneathText') return column.top
    return Math.min(column.top, document.getTextBottom(column.page, column))
  }

  drawPage(page: number, renderer: RendererBase): void {
    const held = this.pages[page]
    if (!held) return
    this.settle()
    for (const column of held.columns) {
      const { placed, separation } = column.notes
      if (placed.length === 0) continue
      const { x, xLimit } = column
      if (separation !== 'none') {
        this.separators[separation].draw(page, x, this.topOf(column), xLimit - x, renderer)
      }
      for (const { note, part } of placed) drawOwnPage(note, part, renderer)
    }
  }

  /** The parts of notes on a page, column by column; each stands where its container says. */
  partsOn(page: number): readonly PlacedNote[] {
    this.settle()
    return this.pages[page]?.columns.flatMap(({ notes }) => notes.placed) ?? []
  }

  /** The note at a point of a page, in mm; the nearest one of the column. */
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

/** What goes on behind a page: notes, each with its last part there or as it is now, and where the next column begins. */
function restOf(page: NotePage | undefined): readonly unknown[] {
  if (!page?.columns.some(({ notes }) => notes.rest.length > 0)) return []
  return page.columns.flatMap(({ notes }, i) => [
    i,
    ...notes.rest.flatMap(({ note, part }) => [note, part > 0 ? note.stands[part - 1] : note.changeCount]),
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
  return typeof state === 'object' && state !== null && 'lowest' in state
}
