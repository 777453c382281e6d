/** A part of a sheet while it is painted: what all passes over its cells need. Kept and filled anew, since it is used for every frame. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { ColumnRecords, RowRecords } from '../sheet/line-records'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import type { ShownCell } from './cell-layout-cache'
import type { OverflowingText } from './cell-texts'

/** Flags of a cell, to be added up. */
export const CellMark = {
  /** Part of a merged area, which is drawn as a whole. */
  Covered: 1,
  /** No line at the end of the cell, as the next one belongs to it, or its text runs over there. */
  OpenEnd: 2,
  OpenBottom: 4,
  Filled: 8,
  /** Its text is drawn with those that reach beyond their cells. */
  Overflowing: 16,
} as const

/** A merged area; the edges are the places of its first and last columns and rows in the lists of the area. */
interface ShownMerge {
  readonly range: CellRectangle
  readonly cell: ShownCell
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** In a sheet from right to left, x counts from the right edge of the canvas; `fillRect` and `clip` know that. */
export class GridArea {
  readonly view: SheetGridView
  context: DrawingContext
  offsetX = 0
  offsetY = 0
  /** Columns and rows that have a size, from the first to the last. */
  readonly columns: number[] = []
  readonly rows: number[] = []
  /** Where they begin, in whole pixels on a screen; one more for the end of the last. */
  readonly xs: number[] = []
  readonly ys: number[] = []
  /** Row by row. */
  readonly cells: ShownCell[] = []
  readonly marks: number[] = []
  readonly merges: ShownMerge[] = []
  readonly overflowing: OverflowingText[] = []
  /** Filter buttons on the cells, as they are drawn. */
  buttons: readonly Readonly<PixelArea>[] = []
  /** Nothing is drawn outside; the edges count as those of columns do. */
  clip: Readonly<PixelArea> = { left: 0, top: 0, right: Infinity, bottom: Infinity }
  private readonly textClip: PixelArea = { left: 0, top: 0, right: 0, bottom: 0 }

  constructor(view: SheetGridView) {
    this.view = view
    this.context = view.cellCanvas
  }

  fill(
    context: DrawingContext,
    range: CellRectangle,
    offsetX: number,
    offsetY: number,
    clip: Readonly<PixelArea>,
  ): this {
    const { view, columns, rows, xs, ys, cells, marks } = this
    this.context = context
    this.offsetX = offsetX
    this.offsetY = offsetY
    this.clip = clip
    fillLines(view.columnRecords, range.c1, range.c2, view.cellsLeft - offsetX, columns, xs)
    fillLines(view.rowRecords, range.r1, range.r2, view.cellsTop - offsetY, rows, ys)
    cells.length = marks.length = 0
    view.cellCache.prepare(columns.length * rows.length)
    for (const row of rows) {
      for (const column of columns) {
        const cell = view.cellCache.get(row, column)
        cells.push(cell)
        marks.push(cell.fill ? CellMark.Filled : 0)
      }
    }
    this.findMerges(range)
    return this
  }

  /** In the fill colour of the context. */
  fillRect(left: number, top: number, right: number, bottom: number): void {
    this.context.fillRect(this.canvasX(left, right), top, right - left, bottom - top)
  }

  /** Where a box begins on the canvas. */
  canvasX(left: number, right: number): number {
    return this.view.isRightToLeft ? this.context.width - right : left
  }

  /** The part of a box that shows, as an area of the canvas that holds until the next call. */
  clipOf(left: number, top: number, right: number, bottom: number): PixelArea {
    const { clip, textClip } = this
    const shownLeft = Math.max(left, clip.left)
    const shownRight = Math.min(right, clip.right)
    textClip.left = this.canvasX(shownLeft, shownRight)
    textClip.right = textClip.left + shownRight - shownLeft
    textClip.top = Math.max(top, clip.top)
    textClip.bottom = Math.min(bottom, clip.bottom)
    return textClip
  }

  private findMerges(range: CellRectangle): void {
    const { view, columns, rows, marks, merges } = this
    merges.length = 0
    for (const { range: merge } of view.model.merges.meeting(range)) {
      const left = firstFrom(columns, merge.c1)
      const top = firstFrom(rows, merge.r1)
      const right = firstFrom(columns, merge.c2 + 1) - 1
      const bottom = firstFrom(rows, merge.r2 + 1) - 1
      if (left > right || top > bottom) continue
      const cell = view.cellCache.get(merge.r1, merge.c1)
      merges.push({ range: merge, cell, left, top, right, bottom })
      for (let row = top; row <= bottom; row++) {
        for (let column = left; column <= right; column++) {
          const index = row * columns.length + column
          marks[index] =
            CellMark.Covered |
            (cell.fill ? CellMark.Filled : 0) |
            (columns[column]! < merge.c2 && column < right ? CellMark.OpenEnd : 0) |
            (rows[row]! < merge.r2 && row < bottom ? CellMark.OpenBottom : 0)
        }
      }
    }
  }
}

function fillLines(
  records: ColumnRecords | RowRecords,
  first: number,
  last: number,
  start: number,
  lines: number[],
  places: number[],
): void {
  lines.length = places.length = 0
  const end = Math.min(last, records.count - 1)
  let line = records.nextShown(first)
  while (line <= end) {
    lines.push(line)
    places.push(start + records.offset(line))
    line = records.nextShown(line + 1)
  }
  places.push(lines.length > 0 ? start + records.offset(lines.at(-1)! + 1) : start)
}

/** The place in a sorted list of the first line that is not before the given one. */
function firstFrom(lines: readonly number[], line: number): number {
  let index = 0
  while (index < lines.length && lines[index]! < line) index++
  return index
}
