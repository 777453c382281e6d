import type { ColumnFrame } from '../section-columns'
import { layOutPart } from './footnote-placement'
import type { CNoteContent } from './note-content'

/** A place for endnotes, in mm on the page: what is left of a column of text, or a whole one. */
export interface NoteArea extends ColumnFrame {
  readonly page: number
  readonly column: number
  readonly y: number
  readonly limit: number
  /** It begins below text or ends above footnotes: there is more room elsewhere. */
  readonly isPart: boolean
}

/** A part of an endnote; its container says where it stands. */
export interface EndnotePart {
  readonly note: CNoteContent
  readonly part: number
}

/** The notes of a column, and how far down they reach. */
export interface EndnoteColumn extends NoteArea {
  readonly placed: readonly EndnotePart[]
  readonly bottom: number
  /** The line above the notes stands here. */
  readonly hasSeparator: boolean
}

/** Lets notes flow through areas, as text would. `next` answers what follows an area. */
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
    // Where no note has begun, the line goes along.
    hasSeparator &&= placed.length === 0
    area = next(area)
    placed = []
    y = area.y + (hasSeparator ? separatorHeight(area) : 0)
  }
  for (const note of notes) {
    for (let part = 0; ;) {
      const { page, column, x, xLimit, limit } = area
      const { height, isCut, isOutside } = layOutPart({ note, part }, { page, column, x, xLimit }, y, limit - y)
      // What has no room in a whole column has none anywhere.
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
