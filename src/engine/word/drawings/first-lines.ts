import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerColumn } from '../blocks/container-column'
import { frameOf } from '../blocks/frame-groups'
import type { Document } from '../document/document'
import type { ColumnRecord } from '../layout/page-records'
import { Table } from '../tables/table'
import type { CParagraphLine, ParagraphPart } from '../text/layout/layout-records'
import { isParagraph, paragraphEdges } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { positionTolerance } from '../text/props/text-constants'
import { cellTextsOf, type AnchoredDrawing } from './anchored-drawings'

interface FirstLine {
  readonly paragraph: CParagraph
  readonly line: CParagraphLine
  readonly part: ParagraphPart
}

/**
 * Returns the first line of an area of the text, or the first lines of all cells if the area begins with a table row.
 * Returns an empty list if the area is empty, or begins with a frame or a floating table.
 */
export function firstLinesIn(text: CBlockContainer, area: ContainerColumn): readonly FirstLine[] {
  const { start, first, last, page, column } = area
  const element = text.content[first]
  if (!element || last < first || element.isFloating || frameOf(element)) return []
  const partIndex = start.index === first ? start.part : 0
  if (isParagraph(element)) {
    const part = element.parts[partIndex]
    const line = part && part.firstLine <= part.lastLine ? element.lines[part.firstLine] : undefined
    return line && part ? [{ paragraph: element, line, part }] : []
  }
  const row = element instanceof Table ? element.layout.parts[partIndex]?.first : undefined
  const texts = element instanceof Table ? cellTextsOf(element, row ?? 0, row ?? -1) : element.getContainers()
  return [...texts].flatMap(inner => {
    const shown = inner.columns.find(candidate => candidate.page === page && candidate.column === column)
    return shown ? firstLinesIn(inner, shown) : []
  })
}

/** Returns where the line would begin if nothing pushed it down, in mm on the page. */
export function ownTopOf({ paragraph, part }: FirstLine): number {
  const { spaceBefore, topRoom } = paragraphEdges(paragraph)
  return part.y + (part.firstLine === 0 ? spaceBefore + topRoom : 0)
}

/** Whether the line was pushed out of its column. A line that is higher than the column only has to begin in it. */
export function isOutside({ line, part }: FirstLine, { y, fullLimit }: ColumnRecord): boolean {
  const top = part.y + line.top
  const height = line.metrics.ascent + line.metrics.descent
  return top + (height > fullLimit - y ? 0 : height) > fullLimit + positionTolerance
}

/** Whether the drawing is in the first line of the page. */
export function isAtTopOfPage(document: Document, firstColumn: number, { line }: AnchoredDrawing): boolean {
  const column = document.columns[firstColumn]
  return column !== undefined && firstLinesIn(document, column).some(first => first.line === line)
}
