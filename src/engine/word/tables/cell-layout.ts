import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from '../blocks/block-container'
import { forgetLayout, recalculateColumn } from '../blocks/container-layout'
import { ContainerColumn, type AreaStart } from '../blocks/container-column'
import { paragraphsOf } from '../blocks/container-selection'
import { shiftColumn } from '../blocks/page-moves'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CellTextDirection, VAlign } from '../text/props/cell-props'
import { positionTolerance } from '../text/props/text-constants'
import { getMinMaxWidth, isTurned } from './cell-widths'
import type { CDocTableCell } from './table-cell'
import { getCellProps, getSurroundings } from './table-formatting'

/** The area available for the text of a cell on a page, in mm. */
export interface TextBox {
  readonly x: number
  readonly y: number
  readonly xLimit: number
  readonly yLimit: number
  /** Index of the page, counted from the document's start. */
  readonly page: number
  readonly column: number
}

export interface PlacedText {
  readonly bottom: number
  /** Whether no text is left for the next part of the table. */
  readonly isFinished: boolean
  /** Whether any of the text is in this part of the table. */
  readonly hasText: boolean
}

/** Returns the index of the column of the cell's text that a part of the table shows. */
export function textColumn({ row }: CDocTableCell, partIndex: number): number {
  return partIndex - (row?.firstPart ?? 0)
}

/**
 * Lays out the text of a cell in a part of the table. With `isForced`, text is placed even if there is no room for it.
 */
export function placeText(cell: CDocTableCell, partIndex: number, box: TextBox, isForced = false): PlacedText {
  const { content } = cell
  const index = textColumn(cell, partIndex)
  if (index > 0 && !content.columns[index - 1]?.next) return { bottom: box.y, isFinished: true, hasText: false }
  if (cell.alignment !== 0) {
    shiftColumn(content, cell.alignedColumn, 0, -cell.alignment)
    cell.alignment = 0
  }
  content.cellTransform = content.columnClips = undefined
  const surroundings = getSurroundings(cell)
  if (cell.laidOutWith !== surroundings) {
    cell.laidOutWith = surroundings
    forgetLayout(content)
  }
  const start: AreaStart = index > 0 ? content.columns[index - 1]!.next! : { index: 0, part: 0 }
  recalculateColumn(content, index, box)
  const filled = content.columns[index]!
  if (!isForced && (startsBelow(content, filled, box.yLimit) || startsRefused(content, filled))) {
    const empty = Object.assign(new ContainerColumn(), box, {
      start,
      next: start,
      first: start.index,
      last: start.index - 1,
    })
    empty.bounds = { left: box.x, top: box.y, right: box.xLimit, bottom: box.y }
    content.columns[index] = empty
    content.columns.length = index + 1
    return { bottom: box.y, isFinished: false, hasText: false }
  }
  // Floating drawings of the cell also have to fit into it.
  const bottom = Math.max(filled.bounds.bottom, content.document?.floats?.getBottomInCell(content, box.page) ?? 0)
  return { bottom, isFinished: filled.next === undefined, hasText: true }
}

/**
 * Whether the first line or table on the page extends below `limit`. Containers always place one, even without room.
 */
function startsBelow({ content }: CBlockContainer, { first, last, start }: ContainerColumn, limit: number): boolean {
  const element = content[first]
  if (!element || last < first) return false
  const part = start.index === first ? start.part : 0
  if (!isParagraph(element)) return element.getPartBounds(part).bottom > limit + positionTolerance
  const shown = element.parts[part]
  const line = shown && element.lines[shown.firstLine]
  if (!line || shown.lastLine < shown.firstLine) return false
  return shown.y + line.baseline + line.metrics.descent > limit + positionTolerance
}

/** Whether lines refer to notes, as of the last layout. */
export function holdsNotes(text: Pick<CBlockContainer, 'content'>): boolean {
  return paragraphsOf(text).some(({ lines }) => lines.some(({ notes }) => notes.length > 0))
}

/**
 * Whether the page begins with a line that the document has refused, also in a table inside the cell. Containers always
 * place a line at their top, even a refused one.
 */
function startsRefused(container: CBlockContainer, { first, last, page, column }: ContainerColumn): boolean {
  const { content, document, noteRoom } = container
  const floats = document?.floats?.isBesideText(page) ? document.floats : undefined
  if (last < first || (!floats && !noteRoom)) return false
  return paragraphsOf({ content: content.slice(first, first + 1) }).some(({ parts, lines }) =>
    parts.some(
      part =>
        part.page === page &&
        part.column === column &&
        lines
          .slice(part.firstLine, part.lastLine + 1)
          .some(
            ({ drawings, notes }) =>
              (drawings.length > 0 && floats?.refusesLine(drawings, page)) || noteRoom?.hasRefused(notes),
          ),
    ),
  )
}

/**
 * Aligns text that ends in this part of the table vertically, as the cell requires. `room` is the free height below it,
 * in mm.
 */
export function alignText(cell: CDocTableCell, partIndex: number, room: number): void {
  const { VAlign: align } = getCellProps(cell)
  if (room <= positionTolerance || (align !== VAlign.Center && align !== VAlign.Bottom)) return
  cell.alignedColumn = textColumn(cell, partIndex)
  cell.alignment = align === VAlign.Center ? room / 2 : room
  shiftColumn(cell.content, cell.alignedColumn, 0, cell.alignment)
}

/** Moves the cell's text in a part of the table by `dx` and `dy`, in mm. */
export function shiftText(cell: CDocTableCell, partIndex: number, dx: number, dy: number): void {
  const { content } = cell
  const index = textColumn(cell, partIndex)
  if (!content.cellTransform || index > 0) {
    shiftColumn(content, index, dx, dy)
    return
  }
  const { a, b, c, d, e, f } = content.cellTransform
  content.cellTransform = new Matrix2D(a, b, c, d, e + dx, f + dy)
}

/**
 * Returns the height, in mm, at which each paragraph of rotated text fits on one line. It is 0 for text that isn't
 * rotated.
 */
export function turnedLength(cell: CDocTableCell): number {
  return isTurned(cell) ? getMinMaxWidth(cell, true).maximum : 0
}

/** Lays out rotated text in a box on the page. Its lines are as long as the box is high. */
export function placeTurnedText(cell: CDocTableCell, partIndex: number, box: TextBox): void {
  const { content } = cell
  if (textColumn(cell, partIndex) > 0) return
  const [length, width] = [Math.max(box.yLimit - box.y, 1), box.xLimit - box.x]
  const { TextDirection: direction, VAlign: align } = getCellProps(cell)
  const notes = content.noteRoom
  const notesBefore = notes?.saveState(box.page)
  const layOut = (): void => {
    notes?.restoreState(box.page, notesBefore)
    if (notes && holdsNotes(content)) forgetLayout(content)
    cell.turnedBox = box
    placeText(cell, partIndex, { ...box, x: 0, y: 0, xLimit: length, yLimit: Infinity }, true)
    cell.turnedBox = undefined
  }
  content.cellTransform = undefined
  const { floats } = content.document ?? {}
  if (floats) floats.texts.layOutBox(content, { width: length, height: width }, layOut)
  else layOut()
  const left = Math.max(width - (content.columns[0]?.bounds.bottom ?? 0), 0)
  const moved = align === VAlign.Center ? left / 2 : align === VAlign.Bottom ? left : 0
  content.hasUprightLetters = direction === CellTextDirection.tbrl
  content.cellTransform = content.hasUprightLetters
    ? new Matrix2D(0, 1, -1, 0, box.xLimit - moved, box.y)
    : new Matrix2D(0, -1, 1, 0, box.x + moved, box.yLimit)
}
