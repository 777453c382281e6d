import type { CBlockContainer } from '../blocks/block-container'
import { elementPartFor } from '../blocks/container-hit-tests'
import type { Document } from '../document/document'
import { Table } from '../tables/table'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { CParagraphLine, ParagraphPart } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { placeInline } from './drawing-placement'

/** A drawing with the line that holds it in the current layout. */
export interface AnchoredDrawing {
  readonly drawing: CParagraphDrawing
  readonly paragraph: CParagraph
  readonly line: CParagraphLine
  /** Part of the paragraph that contains the line. */
  readonly part: ParagraphPart
}

/**
 * Yields the drawings of an area of the text, in the order of their lines. Drawings outside the area are left out:
 * while columns are being filled, those that move to the next column still have their old place.
 */
export function* drawingsIn(text: CBlockContainer, areaIndex: number): Generator<AnchoredDrawing> {
  const area = text.columns[areaIndex]
  if (!area) return
  for (let index = area.first; index <= area.last; index++) {
    const element = text.content[index]
    if (!element) continue
    if (isParagraph(element)) {
      const part = element.parts[elementPartFor(text, index, areaIndex)]
      if (part) yield* drawingsOfPage(element, part)
    } else for (const [inner, innerArea] of textsInside(text, index, areaIndex)) yield* drawingsIn(inner, innerArea)
  }
}

/**
 * Yields the texts in a table or content control as far as they are in the given area, each with its own area index.
 * `index` is the index of the table or control.
 */
export function* textsInside(
  text: CBlockContainer,
  index: number,
  areaIndex: number,
): Generator<readonly [CBlockContainer, number]> {
  const element = text.content[index]
  const { page, column } = text.columns[areaIndex] ?? {}
  if (!element) return
  const texts =
    element instanceof Table ? cellTextsOn(element, elementPartFor(text, index, areaIndex)) : element.getContainers()
  for (const inner of texts) {
    const innerArea = inner.columns.findIndex(candidate => candidate.page === page && candidate.column === column)
    if (innerArea >= 0) yield [inner, innerArea]
  }
}

function cellTextsOn(table: Table, partIndex: number): ReadonlySet<CBlockContainer> {
  const { first, last } = table.layout.parts[partIndex] ?? { first: 0, last: -1 }
  return cellTextsOf(table, first, last)
}

/** Returns the cell texts of the table rows from `first` to `last`. */
export function cellTextsOf({ rows }: Table, first: number, last: number): ReadonlySet<CBlockContainer> {
  const cells = rows.slice(first, last + 1).flatMap(row => row.cells)
  return new Set(cells.map(cell => (cell.start ?? cell).content))
}

export function drawingsOfPage(paragraph: CParagraph, part: ParagraphPart): readonly AnchoredDrawing[] {
  let found: AnchoredDrawing[] | undefined
  for (let index = part.firstLine; index <= part.lastLine; index++) {
    const line = paragraph.lines[index]
    if (!line || line.drawings.length === 0) continue
    for (const drawing of line.drawings) {
      if (drawing instanceof CParagraphDrawing) (found ??= []).push({ drawing, paragraph, line, part })
    }
  }
  return found ?? []
}

/**
 * Places the inline drawings in the notes of a page and returns them. Notes get their place only when their page is
 * full, so their drawings are placed on request.
 */
export function inlineDrawingsInNotes({ footnotes, endnotes }: Document, page: number): readonly CParagraphDrawing[] {
  const parts = [...footnotes.partsOn(page), ...endnotes.partsOn(page)]
  const found = parts.flatMap(({ note, part }) => [...drawingsIn(note, part)]).filter(({ drawing }) => drawing.isInline)
  for (const anchored of found) placeInline(anchored)
  return found.map(({ drawing }) => drawing)
}
