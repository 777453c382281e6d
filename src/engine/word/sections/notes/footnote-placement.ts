import { recalculateColumn } from '../../blocks/container-layout'
import { elementPartFor } from '../../blocks/container-hit-tests'
import { shiftColumn } from '../../blocks/page-moves'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { RecalcResult } from '../../text/layout/layout-records'
import { isNear, positionTolerance } from '../../text/props/text-constants'
import type { ColumnFrame } from '../section-columns'
import type { CNoteContent, NotePart } from './note-content'

/** Part of a footnote in a column. */
export interface PlacedNote {
  readonly note: CNoteContent
  /** Index of the part within the note. */
  readonly part: number
  /** Distance from the top of the column's notes, in mm. */
  readonly top: number
  readonly height: number
  readonly layout: NotePart
}

/** Note, or remaining part of a note, that has no room in its column and continues on the next page. */
export interface NoteStart {
  readonly note: CNoteContent
  readonly part: number
}

/** Kind of line above the notes. */
type Separation = 'none' | 'separator' | 'continuation'

/** Notes of a column. This state can be restored if lines move to the next page after all. */
export interface ColumnNotes {
  readonly used: number
  /** End of the text line for which the room for notes was measured last, in mm on the page. */
  readonly referenceY: number
  readonly placed: readonly PlacedNote[]
  readonly rest: readonly NoteStart[]
  readonly separation: Separation
}

const noNotes: ColumnNotes = { used: 0, referenceY: 0, placed: [], rest: [], separation: 'none' }

/**
 * Largest number of attempts to find the height of notes next to floating objects. Higher notes can touch more of them,
 * and so grow again.
 */
const mostPasses = 8
/** Height, in mm, by which notes next to floating objects may be placed higher than necessary. */
const roughly = 4

/** Notes in one column of a page. Lengths are in mm on the page. */
export class NoteColumn implements ColumnFrame {
  readonly x: number
  readonly xLimit: number
  /** Bottom edge of the notes. */
  readonly limit: number
  readonly page: number
  readonly column: number
  notes: ColumnNotes = noNotes

  constructor({ x, xLimit }: ColumnFrame, limit: number, page: number, column: number) {
    this.x = x
    this.xLimit = xLimit
    this.limit = limit
    this.page = page
    this.column = column
  }

  /** Top edge of the notes, or `limit` if there are none. */
  get top(): number {
    return this.limit - this.notes.used
  }

  /**
   * Places the notes of a line that ends at `y`. Returns false, without any change, if not even the first note can
   * begin here, or if notes of earlier lines already continue on the next page. `separatorHeight` returns the height of
   * the separator above notes that begin at `top`.
   */
  place(y: number, notes: readonly CNoteContent[], separatorHeight: (top: number) => number): boolean {
    const before = this.notes
    const isSame = y < before.referenceY + positionTolerance
    const starts = notes.map(note => ({ note, part: 0 }))
    if (before.rest.length > 0) {
      if (isSame) this.notes = { ...before, rest: [...before.rest, ...starts] }
      return isSame
    }
    const referenceY = isSame ? before.referenceY : y
    const next = this.fill(starts, this.limit - referenceY, before, separatorHeight)
    const isFirstOut = next.placed.length <= before.placed.length && next.rest.length > 0
    if (isFirstOut && (before.placed.length === 0 || !isSame)) return false
    this.notes = { ...next, referenceY }
    return true
  }

  /** Returns the height that the notes would have in this column. */
  measure(notes: readonly CNoteContent[]): number {
    return notes.reduce((sum, note) => sum + layOutPart({ note, part: 0 }, this, 0, this.limit).height, 0)
  }

  /**
   * Places the rest of the previous page's notes. At least one line is always placed, so that long notes come to an
   * end.
   */
  placeRest(starts: readonly NoteStart[], room: number, separatorHeight: (top: number) => number): void {
    if (starts.length === 0) return
    this.notes = this.fill(starts, room, { ...noNotes, separation: 'continuation' }, separatorHeight, true)
  }

  /** Moves notes to the next page if their line stays on this one although there is no room for them. */
  postpone(notes: readonly CNoteContent[]): void {
    const { placed, rest } = this.notes
    const added = notes.filter(note => ![...placed, ...rest].some(start => start.note === note))
    this.notes = { ...this.notes, rest: [...rest, ...added.map(note => ({ note, part: 0 }))] }
  }

  private fill(
    starts: readonly NoteStart[],
    room: number,
    before: ColumnNotes,
    separatorHeight: (top: number) => number,
    mustBegin = false,
  ): ColumnNotes {
    if (!isBesideText(starts, this.page))
      return this.stack(starts, { room, top: 0 }, before, separatorHeight, mustBegin)
    const all = [...before.placed.map(({ note, part }) => ({ note, part })), ...starts]
    const none = { ...before, used: 0, placed: [] }
    const stackAt = (height: number): ColumnNotes =>
      this.stack(all, { room, top: this.limit - height }, none, separatorHeight, mustBegin)
    let [least, height] = [0, 0]
    let next = stackAt(height)
    for (let pass = 0; next.used > height + positionTolerance; pass++) {
      least = height
      height = pass < mostPasses ? next.used : room
      next = stackAt(height)
    }
    // Above a drawing the notes need less room than next to it. This finds the lowest position where they fit.
    while (height - Math.max(next.used, least) > roughly) {
      const middle = (least + height) / 2
      const tried = stackAt(middle)
      if (tried.used <= middle + positionTolerance) [height, next] = [middle, tried]
      else least = middle
    }
    // Repeats the layout at the chosen height, because the last attempt may have used another.
    next = stackAt(height)
    return { ...next, used: next.placed.length > 0 ? height : 0 }
  }

  /**
   * Places notes below the existing ones. `top` is the position where the notes of the column begin, or 0 if it doesn't
   * matter.
   */
  private stack(
    starts: readonly NoteStart[],
    { room, top }: { readonly room: number; readonly top: number },
    before: ColumnNotes,
    separatorHeight: (top: number) => number,
    mustBegin: boolean,
  ): ColumnNotes {
    const placed = [...before.placed]
    const isFirst = placed.length === 0
    let used = before.used + (isFirst ? separatorHeight(top) : 0)
    let rest: readonly NoteStart[] = []
    for (const [i, start] of starts.entries()) {
      const part = layOutPart(start, this, top + used, Math.max(room - used, 0))
      const isForced = mustBegin && i === 0 && part.isOutside
      if (part.isOutside && !isForced) {
        rest = starts.slice(i)
        break
      }
      placed.push({ ...start, top: used, height: part.height, layout: part })
      used += part.height
      if (!part.isCut) continue
      rest = [{ note: start.note, part: start.part + 1 }, ...starts.slice(i + 1)]
      break
    }
    if (placed.length === before.placed.length) return { ...before, rest }
    const separation = before.separation === 'none' ? 'separator' : before.separation
    return { ...before, used: Math.min(used, Math.max(room, 0)), placed, rest, separation }
  }

  /**
   * Lays out the notes of this column again if another layout attempt has moved them elsewhere since. Returns whether
   * this was necessary.
   */
  bringBack(): boolean {
    const { placed } = this.notes
    if (placed.every(({ note, part, layout }) => note.partLayouts[part] === layout)) return false
    this.notes = {
      ...this.notes,
      placed: placed.map(placedNote => ({
        ...placedNote,
        layout: layOutPart(placedNote, this, this.top + placedNote.top, placedNote.layout.room),
      })),
    }
    return true
  }

  /**
   * Moves the notes to their place on the page. `top` is the position of the separator, or of the first note if there
   * is none.
   */
  settle(top: number): void {
    for (const { note, part, top: noteTop } of this.notes.placed) movePart(note, part, this.x, top + noteTop)
  }
}

function movePart(note: CNoteContent, part: number, x: number, y: number): void {
  const shown = note.columns[part]
  if (shown) shiftColumn(note, part, x - shown.x, y - shown.y)
}

/** Lays out a part of a note in a column, from `top` on. If its last layout still applies, the part is only moved. */
export function layOutPart(
  { note, part }: NoteStart,
  { page, column, x, xLimit }: ColumnFrame & { readonly page: number; readonly column: number },
  top: number,
  room: number,
): NotePart {
  const width = xLimit - x
  const known = isBesideText([{ note }], page) ? undefined : note.partLayouts[part]
  if (known && known.page === page && isNear(known.width, width)) {
    const fits = known.isCut || known.isOutside ? isNear(known.room, room) : known.height <= room + positionTolerance
    if (fits) {
      movePart(note, part, x, top)
      return known
    }
  }
  const result = recalculateColumn(note, part, { x, y: top, xLimit, yLimit: top + room, page, column })
  const { bottom } = note.columns[part]!.bounds
  const laidOut: NotePart = {
    page,
    width,
    room,
    height: Math.min(bottom - top, Math.max(room, 0)),
    isCut: !(result & RecalcResult.Finished),
    isOutside: !firstLineFits(note, part, top + room),
  }
  note.partLayouts = [...note.partLayouts.slice(0, part), laidOut]
  return laidOut
}

/** Whether notes on this page flow around something, so that their layout depends on their position. */
export function isBesideText([first]: readonly Pick<NoteStart, 'note'>[], page: number): boolean {
  return first?.note.document?.floats?.isBesideText(page) === true
}

/** Whether the first line fits. The layout places it even if there is no room. */
function firstLineFits(note: CNoteContent, part: number, limit: number): boolean {
  const column = note.columns[part]!
  const element = note.content[column.first]
  if (!element || column.last < column.first) return false
  const partIndex = elementPartFor(note, column.first, part)
  if (!isParagraph(element)) return element.getPartBounds(partIndex).bottom <= limit + positionTolerance
  const shown = element.parts[partIndex]
  const line = element.lines[shown?.firstLine ?? 0]
  return !shown || !line || shown.y + line.baseline + line.metrics.descent <= limit + positionTolerance
}
