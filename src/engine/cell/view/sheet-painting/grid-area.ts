/**
 * The part of a sheet that is being painted, with everything that the drawing steps need. The object is reused for
 * every frame.
 */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { ColumnRecords, RowRecords } from '../sheet/line-records'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import type { ShownCell } from './cell-layout-cache'
import type { OverflowingText } from './cell-texts'

/** Flags of a cell, which can be added. */
export const CellMark = {
  /** Part of a merged area, which is drawn as a whole. */
  Covered: 1,
  /** No line is drawn at the end of the cell, because the next cell belongs to it or its text overflows there. */
  OpenEnd: 2,
  /** No line is drawn at the bottom of the cell, because the cell below belongs to it. */
  OpenBottom: 4,
  Filled: 8,
  /** The cell's text is drawn later, together with other texts that extend beyond their cells. */
  Overflowing: 16,
} as const

/**
 * A visible merged area. `left`, `top`, `right` and `bottom` are indexes in the lists of columns and rows of the
 * painted part.
 */
interface ShownMerge {
  readonly range: CellRectangle
  readonly cell: ShownCell
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * The painted part of a sheet. In a right-to-left sheet, x is measured from the right edge of the canvas; `fillRect`
 * and `clipOf` convert it.
 */
export class GridArea {
  readonly view: SheetGridView
  context: DrawingContext
  offsetX = 0
  offsetY = 0
  /** Visible columns of the part, in ascending order. */
  readonly columns: number[] = []
  /** Visible rows of the part, in ascending order. */
  readonly rows: number[] = []
  /** Left edges of the columns and the right edge of the last one. On a screen these are whole pixels. */
  readonly xs: number[] = []
  /** Upper edges of the rows and the lower edge of the last one. On a screen these are whole pixels. */
  readonly ys: number[] = []
  /** The cells, row by row. */
  readonly cells: ShownCell[] = []
  /** A sum of `CellMark` values for each cell, in the order of `cells`. */
  readonly marks: number[] = []
  readonly merges: ShownMerge[] = []
  readonly overflowing: OverflowingText[] = []
  /** Areas of the filter buttons as they are drawn on the cells. */
  buttons: readonly Readonly<PixelArea>[] = []
  /** Area outside of which nothing is drawn. Its edges are measured like those of columns. */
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

  /** Fills a rectangle with the fill colour of the context. */
  fillRect(left: number, top: number, right: number, bottom: number): void {
    this.context.fillRect(this.canvasX(left, right), top, right - left, bottom - top)
  }

  /** Returns the left edge of a box on the canvas. The given edges are measured like those of columns. */
  canvasX(left: number, right: number): number {
    return this.view.isRightToLeft ? this.context.width - right : left
  }

  /** Returns the visible part of a box as an area of the canvas. The next call overwrites the returned object. */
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
  positions: number[],
): void {
  lines.length = positions.length = 0
  const end = Math.min(last, records.count - 1)
  let line = records.nextShown(first)
  while (line <= end) {
    lines.push(line)
    positions.push(start + records.offset(line))
    line = records.nextShown(line + 1)
  }
  positions.push(lines.length > 0 ? start + records.offset(lines.at(-1)! + 1) : start)
}

/** Returns the index of the first line in a sorted list that is `line` or comes after it. */
function firstFrom(lines: readonly number[], line: number): number {
  let index = 0
  while (index < lines.length && lines[index]! < line) index++
  return index
}
