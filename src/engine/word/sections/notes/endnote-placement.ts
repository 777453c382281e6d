import type { ColumnFrame } from '../section-columns'
import { layOutPart } from './footnote-placement'
import type { CNoteContent } from './note-content'

/** Area for endnotes, in mm on the page: a whole column, or the rest of a column below text. */
export interface NoteArea extends ColumnFrame {
  readonly page: number
  readonly column: number
  readonly y: number
  readonly limit: number
  /** Whether the area begins below text or ends above footnotes, so that another one can have more room. */
  readonly isPart: boolean
}

/** Part of an endnote. Its position is in the note's own columns. */
export interface EndnotePart {
  readonly note: CNoteContent
  readonly part: number
}

/** Notes in a column. */
export interface EndnoteColumn extends NoteArea {
  readonly placed: readonly EndnotePart[]
  /** Position where the notes end, in mm. */
  readonly bottom: number
  /** Whether the separator line is drawn above the notes. */
  readonly hasSeparator: boolean
}

/** Lets notes flow through areas like text. `next` returns the area that follows another. */
export function placeEndnotes(
  notes: readonly CNoteContent[],
  first: NoteArea,
  next: (area: NoteArea) => NoteArea,
  separatorHeight: (area: NoteArea) => number,
): readonly EndnoteColumn[] {
  const columns: EndnoteColumn[] = []
  let area = first
  let hasSeparator = true
  let y = area.y + separatorHeight(area)
  let placed: EndnotePart[] = []
  const goOn = (): void => {
    if (placed.length > 0) columns.push({ ...area, placed, bottom: y, hasSeparator })
    // If no note has begun here, the separator line moves to the next area.
    hasSeparator &&= placed.length === 0
    area = next(area)
    placed = []
    y = area.y + (hasSeparator ? separatorHeight(area) : 0)
  }
  for (const note of notes) {
    for (let part = 0; ;) {
      const { page, column, x, xLimit, limit } = area
      const { height, isCut, isOutside } = layOutPart({ note, part }, { page, column, x, xLimit }, y, limit - y)
      // A note that doesn't fit into an empty, whole column is placed anyway, because no other column has more room.
      if (isOutside && (area.isPart || placed.length > 0)) {
        goOn()
        continue
      }
      placed.push({ note, part })
      y += height
      if (!isCut) break
      part++
      goOn()
    }
  }
  if (placed.length > 0) columns.push({ ...area, placed, bottom: y, hasSeparator })
  return columns
}
