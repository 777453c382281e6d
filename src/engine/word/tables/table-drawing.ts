import type { ColorContext } from '../../common/drawing/format/colors'
import { LineAlignment, type RendererBase } from '../../common/graphics/renderer-base'
import { drawPage as drawContainerPage } from '../blocks/container-drawing'
import { fillRectangles, type CDecorationElement } from '../text/drawing/decorations'
import { borderColor, shadingColor } from '../text/drawing/text-colors'
import type { Bounds } from '../text/layout/layout-records'
import type { CBorder } from '../text/props/shading-border-measure'
import { positionTolerance } from '../text/props/text-constants'
import { borderWidth, getBorder, getCellMetrics, getCellSpacing, Side } from './cell-edges'
import { textColumn } from './cell-layout'
import { HeadingCopies } from './heading-copies'
import { headingsFor } from './heading-rows'
import { partOf } from './row-layout'
import { areSpaced, edgeBetween, meetingBorder, roomAtPartEnd, widestTopBorder } from './shared-edges'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { getCellProps, getTableProps } from './table-formatting'
import type { CDocTableRow } from './table-row'
import { startOf } from './table-structure'

/** A row as it is drawn on a page. A repeated heading is drawn in a different place than where it was laid out. */
interface ShownRow {
  readonly row: CDocTableRow
  readonly y: number
  readonly height: number
  /** Distance from the top of the row to its text, in mm. */
  readonly textTop: number
  /** Index of the table's part in which the row was laid out. */
  readonly partIndex: number
  /** Horizontal distance from where the row was laid out to where it is drawn, in mm. */
  readonly dx: number
  /** Vertical distance from where the row was laid out to where it is drawn, in mm. */
  readonly dy: number
  readonly isRepeated: boolean
  readonly isLastOfPart: boolean
}

/** Draws a part of the table: shading first, then texts, and all borders on top. */
export function drawPart(table: Table, partIndex: number, renderer: RendererBase): void {
  const part = table.layout.parts[partIndex]
  const rows = shownRows(table, partIndex)
  if (!part || rows.length === 0) return
  const { visibleArea: area } = renderer
  // Borders extend beyond the edge of their row.
  const isVisible = ({ y, height }: ShownRow): boolean =>
    !area || (y + height + reach >= area.top && y - reach <= area.bottom)
  const context: ColorContext = table.parent?.surroundings?.colorContext ?? {}
  renderer.beginCommand('table')
  rows.forEach((shown, i) => {
    if (isVisible(shown)) drawShading(table, rows, i, part.x, renderer, context)
  })
  rows.forEach((shown, i) => {
    if (!isVisible(shown) && !shown.row.cells.some(cell => cell.start || cell.lastRow > shown.row.index)) return
    renderer.beginCommand('tableRow')
    for (const cell of shown.row.cells) {
      // A merged cell that began in an earlier part is drawn with the first row of this part.
      if (!cell.start || (i === 0 && !shown.isRepeated) || rows[i - 1]?.isRepeated !== shown.isRepeated) {
        drawText(table, shown, startOf(cell), part.page, renderer)
      }
    }
    renderer.endCommand()
  })
  rows.forEach((shown, i) => {
    if (isVisible(shown)) drawBorders(table, rows, i, part.x, renderer, context)
  })
  renderer.endCommand()
}

/** Largest distance by which a border extends beyond its row, in mm. */
const reach = 5

/** Returns the rows in a part of the table, with the repeated headings first. */
function shownRows(table: Table, partIndex: number): readonly ShownRow[] {
  const part = table.layout.parts[partIndex]
  if (!part) return []
  const shown: ShownRow[] = []
  const show = (row: CDocTableRow, partOfLayout: number, dy: number, isRepeated: boolean): void => {
    const rowPart = partOf(row, partOfLayout)
    if (rowPart)
      shown.push({
        ...rowPart,
        row,
        y: rowPart.y + dy,
        partIndex: partOfLayout,
        // Parts differ horizontally if they are in different columns, or if margins are mirrored.
        dx: part.x - (table.layout.parts[partOfLayout]?.x ?? part.x),
        dy,
        isRepeated,
        isLastOfPart: !isRepeated && row.index === part.last,
      })
  }
  if (part.headingTop !== undefined) {
    const headings = headingsFor(table, partIndex)
    const dy = part.headingTop - (headings[0]?.parts[0]?.y ?? 0)
    for (const row of headings) show(row, row.firstPart, dy, true)
  }
  for (let index = part.first; index <= part.last; index++) show(table.rows[index]!, partIndex, 0, false)
  return shown
}

/** Returns the box of a cell within one of its rows, in mm on the page. Space between cells isn't part of it. */
function boxIn(table: Table, shown: ShownRow, cell: CDocTableCell, left: number): Bounds {
  const metrics = getCellMetrics(cell)
  const spacing = getCellSpacing(shown.row)
  const bottom = shown.y + shown.height
  if (spacing === undefined) {
    return { left: left + metrics.gridLeft, right: left + metrics.gridRight, top: shown.y, bottom }
  }
  const isLast = shown.row.next === undefined
  const below = isLast ? spacing + borderWidth(getTableProps(table).TableBorders.Bottom) : spacing / 2
  return {
    left: left + metrics.left,
    right: left + metrics.right,
    top: cell.start ? shown.y : shown.y + shown.textTop - widestTopBorder(table, undefined, shown.row),
    bottom: endsHere(cell, shown) ? Math.max(bottom - below, shown.y) : bottom,
  }
}

/** Whether a cell ends with this row. Merged cells end with their last row, and at the end of a part. */
function endsHere(cell: CDocTableCell, { row, isLastOfPart }: ShownRow): boolean {
  return isLastOfPart || startOf(cell).lastRow === row.index
}

function drawShading(
  table: Table,
  rows: readonly ShownRow[],
  index: number,
  left: number,
  renderer: RendererBase,
  context: ColorContext,
): void {
  const shown = rows[index]!
  const rects: CDecorationElement[] = []
  const add = ({ left: x, right, top, bottom }: Bounds, color: CDecorationElement['color'] | undefined): void => {
    const isShown = right - x > positionTolerance && bottom - top > positionTolerance
    if (color && isShown) rects.push({ left: x, right, top, bottom, lineWidth: 0, color })
  }
  const boxes = shown.row.cells.map(cell => ({ cell, box: boxIn(table, shown, cell, left) }))
  if (areSpaced(shown.row) && !table.presentation) {
    const color = shadingColor(getTableProps(table).Shd, context)
    const below = shown.isLastOfPart ? roomAtPartEnd(table, shown.row) : 0
    const band = { top: shown.y, bottom: shown.y + shown.height + below }
    const { edges } = table.layout
    let x = left + (edges[shown.row.cells[0]?.column ?? 0] ?? 0)
    for (const { cell, box } of boxes) {
      add({ ...band, left: x, right: box.left }, color)
      add({ left: box.left, right: box.right, top: band.top, bottom: box.top }, color)
      add({ left: box.left, right: box.right, top: box.bottom, bottom: band.bottom }, color)
      x = box.right
      if (cell.isLastCellOfRow()) add({ ...band, left: x, right: left + getCellMetrics(cell).gridRight }, color)
    }
  }
  for (const { cell, box } of boxes) add(box, shadingColor(getCellProps(startOf(cell)).Shd, context))
  fillRectangles(renderer, rects)
}

function drawText(table: Table, shown: ShownRow, cell: CDocTableCell, page: number, renderer: RendererBase): void {
  const { layout } = table
  const content = shown.isRepeated
    ? (layout.headingCopies ??= new HeadingCopies()).contentFor(cell, page, shown)
    : cell.content
  const index = shown.isRepeated ? 0 : textColumn(cell, shown.partIndex)
  if (!content.columns[index]) return
  renderer.beginCommand('tableCell')
  drawContainerPage(content, content.pageOfColumn(0) + index, renderer)
  renderer.endCommand()
}

function drawBorders(
  table: Table,
  rows: readonly ShownRow[],
  index: number,
  left: number,
  renderer: RendererBase,
  context: ColorContext,
): void {
  const shown = rows[index]!
  const { row, y, height } = shown
  const pen = new BorderPen(renderer, context, table.parent?.viewPort?.pixelSize)
  if (areSpaced(row)) {
    drawSpacedBorders(table, rows, index, left, pen)
    return
  }
  const [above, below] = [rows[index - 1], rows[index + 1]]
  const { edges } = table.layout
  const ends = [above, shown, below].map(other =>
    other && !areSpaced(other.row) ? verticalLines(table, other.row) : [],
  )
  const widthAt = (column: number, ...of: readonly number[]): number =>
    Math.max(0, ...of.flatMap(i => ends[i]!.filter(line => line.column === column).map(line => line.width)))
  for (const { column, border } of ends[1]!) pen.vertical(border, left + (edges[column] ?? 0), y, y + height)
  const upper = above && !areSpaced(above.row) ? above.row : undefined
  for (const { from, to, border } of edgeBetween(table, upper, row)) {
    const [x1, x2] = [left + (edges[from] ?? 0), left + (edges[to] ?? 0)]
    pen.horizontal(border, y, x1, x2, widthAt(from, 0, 1), widthAt(to, 0, 1))
  }
  if (below && !areSpaced(below.row)) return
  for (const { from, to, border } of edgeBetween(table, row, undefined)) {
    const [x1, x2] = [left + (edges[from] ?? 0), left + (edges[to] ?? 0)]
    pen.horizontal(border, y + height, x1, x2, widthAt(from, 1), widthAt(to, 1))
  }
}

interface VerticalLine {
  readonly column: number
  readonly width: number
  readonly border: Readonly<CBorder>
}

/** Returns the vertical lines beside the cells of a row. `column` is the grid column whose left edge the line is on. */
function verticalLines(table: Table, { cells }: CDocTableRow): readonly VerticalLine[] {
  const lines: VerticalLine[] = []
  for (let i = 0; i <= cells.length; i++) {
    const [a, b] = [cells[i - 1], cells[i]]
    const border = meetingBorder(table, a, Side.Right, b, Side.Left)
    const column = b?.column ?? (a ? a.column + a.span : 0)
    if (border?.hasLine) lines.push({ column, width: borderWidth(border), border })
  }
  return lines
}

/**
 * Draws the borders of a row with space between cells. Each cell has its own frame, and the table has one around its
 * rows on the page.
 */
function drawSpacedBorders(table: Table, rows: readonly ShownRow[], index: number, left: number, pen: BorderPen): void {
  const shown = rows[index]!
  for (const cell of shown.row.cells) {
    const { left: x1, right: x2, top, bottom } = boxIn(table, shown, cell, left)
    const isEnd = endsHere(cell, shown)
    const [atTop, atRight, atBottom, atLeft] = [Side.Top, Side.Right, Side.Bottom, Side.Left].map(side =>
      getBorder(cell, side),
    )
    pen.vertical(atLeft, x1, top, bottom, LineAlignment.After)
    pen.vertical(atRight, x2, top, bottom, LineAlignment.Before)
    if (!cell.start) pen.horizontal(atTop, top, x1, x2)
    if (isEnd) pen.horizontal(atBottom, bottom, x1, x2, 0, 0, LineAlignment.Before)
  }
  const { Top, Bottom, Left, Right } = getTableProps(table).TableBorders
  const [first, last] = [shown.row.cells[0], shown.row.cells.at(-1)]
  if (!first || !last) return
  const [x1, x2] = [left + getCellMetrics(first).gridLeft, left + getCellMetrics(last).gridRight]
  const isLast = shown.isLastOfPart
  const [y1, y2] = [shown.y, shown.y + shown.height + (isLast ? roomAtPartEnd(table, shown.row) : 0)]
  const widths = [borderWidth(Left), borderWidth(Right)] as const
  pen.vertical(Left, x1, y1, y2)
  pen.vertical(Right, x2, y1, y2)
  if (index === 0) pen.horizontal(Top, y1, x1, x2, ...widths)
  if (isLast) pen.horizontal(Bottom, y2, x1, x2, ...widths, LineAlignment.Before)
}

class BorderPen {
  private readonly renderer: RendererBase
  private readonly context: ColorContext
  private readonly pixel: number

  /** Creates a pen. `pixel` is the size of a screen pixel in mm. */
  constructor(renderer: RendererBase, context: ColorContext, pixel = 0) {
    this.renderer = renderer
    this.context = context
    this.pixel = pixel
  }

  /**
   * Draws a horizontal line. It also covers the vertical lines at both ends, whose widths are `before` and `behind`, to
   * close the corners.
   */
  horizontal(
    border: Readonly<CBorder> | undefined,
    y: number,
    x1: number,
    x2: number,
    before = 0,
    behind = 0,
    alignment: LineAlignment = LineAlignment.After,
  ): void {
    if (!border || !this.setPen(border)) return
    const [ofFirst, ofLast] = [this.pixelsOf(before), this.pixelsOf(behind)]
    const { pixel } = this
    // A line with an even width in pixels has one more pixel to the left of its position.
    const left = ofFirst > 0 ? Math.floor(ofFirst / 2) * pixel : before / 2
    const right = ofLast > 0 ? (Math.ceil(ofLast / 2) - 1) * pixel : behind / 2
    this.renderer.drawHorizontalLineExt(alignment, y, x1, x2, borderWidth(border), left, right)
  }

  vertical(
    border: Readonly<CBorder> | undefined,
    x: number,
    y1: number,
    y2: number,
    alignment: LineAlignment = LineAlignment.Center,
  ): void {
    if (border && this.setPen(border)) this.renderer.drawVerticalLine(alignment, x, y1, y2, borderWidth(border))
  }

  private pixelsOf(width: number): number {
    return width > 0 && this.pixel > 0 ? Math.max(1, Math.round(width / this.pixel)) : 0
  }

  /** Sets the pen to the colour of a border. Returns false if the border has no line. */
  private setPen(border: Readonly<CBorder>): boolean {
    if (!border.hasLine) return false
    const { R, G, B } = borderColor(border, this.context)
    this.renderer.setPenColor(R, G, B, 255)
    return true
  }
}
