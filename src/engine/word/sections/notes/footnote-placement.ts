import { recalculateContainerPage } from '../../blocks/container-layout'
import { elementPageFor } from '../../blocks/container-hit-tests'
import { shiftContainerPage } from '../../blocks/page-moves'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { RecalcResult } from '../../text/layout/layout-records'
import { isNear, positionTolerance } from '../../text/props/text-constants'
import type { ColumnFrame } from '../section-columns'
import type { CNoteContent, NotePart } from './note-content'

/** A part of a note that stands in a column. */
export interface PlacedNote {
  readonly note: CNoteContent
  /** Of the note. */
  readonly part: number
  /** From the top of the column's notes, in mm. */
  readonly top: number
  readonly height: number
  readonly layout: NotePart
}

/** What has no room in its column goes on in the next page's. */
export interface NoteStart {
  readonly note: CNoteContent
  readonly part: number
}

/** What stands above the notes. */
type Separation = 'none' | 'separator' | 'continuation'

/** What can be put back when lines move on after all. */
export interface ColumnNotes {
  readonly used: number
  /** The line from which the room for notes was measured last. */
  readonly referenceY: number
  readonly placed: readonly PlacedNote[]
  readonly rest: readonly NoteStart[]
  readonly separation: Separation
}

const noNotes: ColumnNotes = { used: 0, referenceY: 0, placed: [], rest: [], separation: 'none' }

/** Notes grow upwards, and meet more of what floats there: so often they are laid out higher up. */
const mostPasses = 8
/** They may stand so much higher than they could, in mm. */
const roughly = 4

/** The notes of one column of a page. Lengths are in mm on the page. */
export class NoteColumn implements ColumnFrame {
  readonly x: number
  readonly xLimit: number
  /** The notes stand above it. */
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

  /** Where the notes begin; the column's end while there are none. */
  get top(): number {
    return this.limit - this.notes.used
  }

  /**
   * Places the notes of a line that ends at `y`. False: not even the first of them can begin here, and nothing has changed.
   * `separatorHeight` is that of the line above the notes, where that begins at a place of the page.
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

  /** How high the notes would be here. */
  measure(notes: readonly CNoteContent[]): number {
    return notes.reduce((sum, note) => sum + layOutPart({ note, part: 0 }, this, 0, this.limit).height, 0)
  }

  /** Begins with what the page before has left over. At least a part of a line stands here, so that notes come to an end. */
  placeRest(starts: readonly NoteStart[], room: number, separatorHeight: (top: number) => number): void {
    if (starts.length === 0) return
    this.notes = this.fill(starts, room, { ...noNotes, separation: 'continuation' }, separatorHeight, true)
  }

  /** For a line that stays although its notes were refused. */
  postpone(notes: readonly CNoteContent[]): void {
    const { placed, rest } = this.notes
    const added = notes.filter(note => ![...placed, ...rest].some(held => held.note === note))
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
    // Above a drawing they need less room than beside it. They stand as far down as they fit.
    while (height - Math.max(next.used, least) > roughly) {
      const middle = (least + height) / 2
      const tried = stackAt(middle)
      if (tried.used <= middle + positionTolerance) [height, next] = [middle, tried]
      else least = middle
    }
    // What was tried last is what stands.
    next = stackAt(height)
    return { ...next, used: next.placed.length > 0 ? height : 0 }
  }

  /** Puts notes below those that stand already. `top` is where the column's notes begin, if it is known. */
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
   * Layout tries several ways, and may have put notes of the column elsewhere after they were placed: they come back. True when
   * there were some.
   */
  bringBack(): boolean {
    const { placed } = this.notes
    if (placed.every(({ note, part, layout }) => note.stands[part] === layout)) return false
    this.notes = {
      ...this.notes,
      placed: placed.map(held => ({ ...held, layout: layOutPart(held, this, this.top + held.top, held.layout.room) })),
    }
    return true
  }

  /** Moves the notes to their place on the page. `top` is that of the first one, or of the line above. */
  settle(top: number): void {
    for (const { note, part, top: own } of this.notes.placed) movePart(note, part, this.x, top + own)
  }
}

function movePart(note: CNoteContent, part: number, x: number, y: number): void {
  const shown = note.pages[part]
  if (shown) shiftContainerPage(note, part, x - shown.x, y - shown.y)
}

/** Puts a part of a note into a column, from `top` on. What stands as it should is only moved. */
export function layOutPart(
  { note, part }: NoteStart,
  { page, column, x, xLimit }: ColumnFrame & { readonly page: number; readonly column: number },
  top: number,
  room: number,
): NotePart {
  const width = xLimit - x
  const known = isBesideText([{ note }], page) ? undefined : note.stands[part]
  if (known && known.page === page && isNear(known.width, width)) {
    const fits = known.isCut || known.isOutside ? isNear(known.room, room) : known.height <= room + positionTolerance
    if (fits) {
      movePart(note, part, x, top)
      return known
    }
  }
  const result = recalculateContainerPage(note, part, { x, y: top, xLimit, yLimit: top + room, page, column })
  const { bottom } = note.pages[part]!.bounds
  const laidOut: NotePart = {
    ...{ page, width, room },
    height: Math.min(bottom - top, Math.max(room, 0)),
    isCut: !(result & RecalcResult.Finished),
    isOutside: !firstLineFits(note, part, top + room),
  }
  note.stands = [...note.stands.slice(0, part), laidOut]
  return laidOut
}

/** The place of notes counts where they flow around something. */
export function isBesideText([first]: readonly Pick<NoteStart, 'note'>[], page: number): boolean {
  return first?.note.document?.floats?.isBesideText(page) === true
}

/** The first line of a page stays there, whether there is room or not. */
function firstLineFits(note: CNoteContent, part: number, limit: number): boolean {
  const page = note.pages[part]!
  const element = note.content[page.first]
  if (!element || page.last < page.first) return false
  const elementPage = elementPageFor(note, page.first, part)
  if (!isParagraph(element)) return element.getPageBounds(elementPage).bottom <= limit + positionTolerance
  const shown = element.pages[elementPage]
  const line = element.lines[shown?.firstLine ?? 0]
  return !shown || !line || shown.y + line.baseline + line.metrics.descent <= limit + positionTolerance
}
