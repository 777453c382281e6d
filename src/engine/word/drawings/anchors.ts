import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Document } from '../document/document'
import { outermostText } from '../document/document-texts'
import { getContentPositionAtXY } from '../document/document-positions'
import { currentText } from '../document/position-types'
import { getDropPlace, nearestColumnTo } from '../blocks/container-hit-tests'
import type { CursorPlace } from '../text/block-element'
import type { AnchorLayout } from '../text/floating/drawing-position'
import type { ParagraphPart } from '../text/layout/layout-records'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { TextPlace } from '../text/cursor/text-walk'
import { shapeAround } from './drawing-holders'
import type { PageBox } from './drawing-placement'

/** A point of a page, in mm. */
export interface PagePlace {
  readonly x: number
  readonly y: number
  readonly page: number
}

/**
 * Returns the text position for something that is dropped at a point: in the header or footer that is being edited, or
 * else in the body. `moved` is an inline drawing that is being moved. It always stays in the note that is being edited,
 * or in the text of its shape.
 */
function findDrop(document: Document, { x, y, page }: PagePlace, moved?: GraphicObjectBase): DropTarget | undefined {
  const current = shapeAround(moved)?.textContent ?? outermostText(currentText(document))
  const isApart =
    current?.getHeaderFooterKind() !== undefined || (moved && (current?.isInNote() || current?.isInShape()))
  const found =
    current && isApart
      ? getDropPlace(current, nearestColumnTo(current, x, y, page), x, y, { isDrawing: true })
      : getContentPositionAtXY(document, page, x, y)
  const { run, position } = found?.place ?? {}
  found?.place.release()
  return found && run && position !== undefined ? { place: { run, position }, caret: found.point } : undefined
}

interface DropTarget {
  readonly place: TextPlace
  /** Place of the text cursor at that position. */
  readonly caret: CursorPlace
}

/** Returns the text position of an inline drawing that is dropped at the point. */
export function textPlaceAt(document: Document, graphic: GraphicObjectBase, at: PagePlace): TextPlace | undefined {
  return findDrop(document, at, graphic)?.place
}

/** Shows the caret where an inline drawing would be dropped. */
export function showDropPlace(document: Document, graphic: GraphicObjectBase, at: PagePlace): void {
  // Text in a shape has its own coordinate system.
  if (shapeAround(graphic)) return
  const { x, y, height, page } = findDrop(document, at, graphic)?.caret ?? {}
  if (x !== undefined && y !== undefined && height !== undefined && page !== undefined) {
    document.viewPort?.setCaret({ x, y, width: 0, height, page })
  }
}

/**
 * Returns the anchor position of a floating drawing at a point: the start of the paragraph's first line in that column
 * of the page.
 */
export function anchorPlaceAt(document: Document, place: PagePlace): TextPlace | undefined {
  const paragraph = findDrop(document, place)?.place.run.paragraph
  return paragraph && anchorPlaceIn(paragraph, place)
}

/**
 * Returns the part of a paragraph in the column at a point. If the paragraph isn't on that page, returns its first
 * part, and undefined if it isn't laid out.
 */
export function partInColumn({ parts }: CParagraph, { x, page }: PagePlace): ParagraphPart | undefined {
  const onPage = parts.filter(part => part.page === page)
  const found = onPage.find((part, i) => {
    const next = onPage[i + 1]
    return !next || x < (part.xLimit + next.x) / 2
  })
  return found ?? parts[0]
}

export function anchorPlaceIn(paragraph: CParagraph, place: PagePlace): TextPlace | undefined {
  const part = partInColumn(paragraph, place)
  const range = paragraph.lines[part?.firstLine ?? 0]?.ranges[0]
  const run = paragraph.layoutMemory?.text.runs[range?.startRun ?? 0]
  return run && { run, position: range?.start ?? 0 }
}

/** Returns the reference positions for a floating drawing at a point that is anchored in this paragraph. */
export function anchorLayoutAt(paragraph: CParagraph, place: PagePlace, { text, isEven }: PageBox): AnchorLayout {
  const { page } = place
  const part = partInColumn(paragraph, place)
  const { x = text.left, xLimit = text.right, y = text.top } = part ?? {}
  const line = paragraph.lines[part?.firstLine ?? 0]
  return {
    page,
    isEvenPage: isEven,
    x: line?.ranges[0]?.x ?? x,
    lineTop: y + (line?.top ?? 0),
    paragraphTop: y,
    column: { left: x, right: xLimit },
    text,
    cell: containerOf(paragraph.parent)?.getCellBounds?.(page)[0],
  }
}
