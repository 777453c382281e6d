import { CellRectangle } from '../../model/cell-rectangle'
import { Commentator, type CommentView, type VisibleCell } from '../../model/comments/commentator'
import { hasFrozenLines } from '../../model/sheet-settings'
import type { Worksheet } from '../../model/worksheet'
import { SheetOutline } from '../outline/outline-structure'
import { CellLayoutCache } from '../sheet-drawing/cell-layout-cache'
import { GridArea } from '../sheet-drawing/grid-area'
import type { SheetPane } from '../sheet-drawing/sheet-layer'
import { drawSheet } from '../sheet-drawing/sheet-painter'
import { CellTextLayout } from '../text/cell-text-layout'
import { type DrawingContext, layoutResolution } from '../text/drawing-context'
import type { SheetViewOwner } from '../view-events'
import { PendingHeights } from './automatic-row-heights'
import * as geometry from './cell-geometry'
import type { PageLayout } from './grip-hit-tests'
import { ColumnRecords, RowRecords } from './line-records'
import { refreshLayout, scrollCellIntoView } from './visible-range'

/**
 * The picture of one sheet on the canvas of the grid, which it shares with the other sheets. Positions are pixels of the canvas.
 * The work on it stands in the modules beside this one and in `sheet-drawing`, as functions that take the view first.
 */
export class SheetGridView implements CommentView {
  readonly model: Worksheet
  readonly bookView: SheetViewOwner
  /** For sample texts. */
  readonly textMeasurer: CellTextLayout
  readonly cellCache = new CellLayoutCache(this)
  readonly gridArea: GridArea
  /** Undefined where comments have no canvases. */
  readonly commentLayer: Commentator | undefined

  // Where the parts of the picture lie. In a sheet from right to left, x counts from the right edge of the canvas.

  /** Where the first column and the first row begin: behind and below the headers. */
  cellsLeft = 0
  cellsTop = 0
  headersLeft = 0
  headersTop = 0
  /** Of the band with the row numbers; 0 when the sheet shows no headers. */
  headersWidth = 0
  /** Of the band with the column names. */
  headersHeight = 0
  readonly outline: SheetOutline
  /** Bands for groups of lines beside the headers; 0 without groups. */
  columnGroupsHeight = 0
  rowGroupsWidth = 0

  readonly columnRecords = new ColumnRecords()
  readonly rowRecords = new RowRecords()
  /** The first lines that have to be laid out again before they are used; Infinity when there are none. */
  outdatedColumn = 0
  outdatedRow = 0
  /** What shows in the part that scrolls; the last column and row perhaps only in part. */
  visibleCellRange = new CellRectangle(0, 0)
  /** What is scrolled away of the first column and row there, in pixels. */
  scrolledX = 0
  scrolledY = 0

  /** The first cell that scrolls; null where no lines stay. The sheet can have more frozen lines than the view has room for. */
  frozenCell: CellRectangle | null = null
  /** Whether there were frozen lines when somebody was last told of them. */
  wasFrozen: boolean

  // Sizes of lines without their own, at zoom 1. Widths are those at 96 pixels an inch, heights those of the canvas.

  defaultColumnWidthPx = 0
  defaultRowHeightPx = 0
  defaultRowHeightPt = 0
  /** The user has given all rows a height. */
  hasCustomRowHeight = false
  maxRowHeightPx = 0
  /** Of a text in the default font: pixels below its baseline. */
  defaultTextDescent = 0
  /** Of a blank in the default font. */
  spaceWidth = 0
  /** The same sizes for printing. */
  maxDigitWidth96 = 0
  defaultColumnWidth96 = 0
  defaultRowHeightPt96 = 0
  /** Of a text in the default font. */
  textHeightPt96 = 0

  /** What stands for error values on paper; undefined for themselves. */
  errorText: string | undefined

  readonly pendingHeights = new PendingHeights()
  /** The first column that was laid out again since the last pass. */
  lowestChangedColumn = Infinity
  /** A sum of `ScrollUpdate` values. */
  scrollUpdateFlags = 0
  /** The zoom changed while another sheet was shown. */
  needsZoomUpdate = false

  /** While the page break preview shows the pages. */
  pageLayout: PageLayout | undefined

  // What is marked

  /** A header that is highlighted although its column or row is not selected; -1 for none. */
  rememberedHeaderColumn = -1
  rememberedHeaderRow = -1
  /** The corner does not tell of named views. */
  alternateDrawing = false
  /** While a selected range is dragged, with the last event of the pointer. */
  selectionDrag: { readonly event?: { readonly ctrlKey: boolean } } | undefined

  constructor(model: Worksheet, bookView: SheetViewOwner) {
    this.model = model
    this.bookView = bookView
    this.textMeasurer = new CellTextLayout(bookView.cellContext, () => model.workbook.theme)
    this.gridArea = new GridArea(this)
    this.outline = new SheetOutline(model)
    this.wasFrozen = hasFrozenLines(model)
    const { commentContexts, coEditing } = bookView
    this.commentLayer = commentContexts && new Commentator(model, this, commentContexts, coEditing)
  }

  get cellCanvas(): DrawingContext {
    return this.bookView.cellContext
  }

  /** For selections and guides; undefined where only pictures are made. */
  get overlayCanvas(): DrawingContext | undefined {
    return this.bookView.overlayContext
  }

  // Settings

  get isRightToLeft(): boolean {
    return this.model.view.rightToLeft ?? false
  }

  get hasHeaders(): boolean {
    return this.model.view.showRowColHeaders ?? true
  }

  get zoom(): number {
    return this.cellCanvas.zoom
  }

  /** Pixels of the canvas for each layout pixel. */
  get pixelRatio(): number {
    return this.cellCanvas.resolutionX / layoutResolution
  }

  /** From widths at zoom 1 and 96 pixels an inch to those on the canvas. */
  get columnZoom(): number {
    return this.zoom * this.pixelRatio
  }

  // Frozen lines

  /** How many columns stay. */
  get frozenColumns(): number {
    return this.frozenCell?.c1 ?? 0
  }

  get frozenRows(): number {
    return this.frozenCell?.r1 ?? 0
  }

  /** How wide and how high the frozen part is. */
  frozenOffsets({ skipX = false, skipY = false } = {}): { readonly offsetX: number; readonly offsetY: number } {
    refreshLayout(this)
    return {
      offsetX: skipX ? 0 : this.columnRecords.left(this.frozenColumns),
      offsetY: skipY ? 0 : this.rowRecords.top(this.frozenRows),
    }
  }

  panes(): readonly SheetPane[] {
    refreshLayout(this)
    return geometry.sheetPanes(this)
  }

  // Lines

  /** How many columns are laid out. */
  get columnCount(): number {
    refreshLayout(this)
    return this.columnRecords.count
  }

  get rowCount(): number {
    refreshLayout(this)
    return this.rowRecords.count
  }

  /** Lines from the given ones on are laid out again before they are used. */
  outdateLayout({ column = 0, row = 0 } = {}): void {
    this.outdatedColumn = Math.min(this.outdatedColumn, column)
    this.outdatedRow = Math.min(this.outdatedRow, row)
  }

  /** Of a column behind those that are laid out; 0 when such columns are hidden. */
  get defaultColumnSize(): number {
    return this.model.allColumns.hidden ? 0 : this.roundedSize(this.defaultColumnWidthPx * this.columnZoom)
  }

  get defaultRowSize(): number {
    return this.model.allRows.hidden ? 0 : this.roundedSize(this.defaultRowHeightPx * this.zoom)
  }

  /** Lines have whole pixels, but in the print preview. */
  roundedSize(pixels: number): number {
    return this.bookView.isPrintPreview ? pixels : Math.round(pixels)
  }

  columnLeft(column: number, keepMirror?: boolean, context?: DrawingContext): number {
    refreshLayout(this)
    return geometry.columnLeft(this, column, keepMirror, context)
  }

  rowTop(row: number): number {
    refreshLayout(this)
    return geometry.rowTop(this, row)
  }

  /** 0 for a hidden column. */
  columnWidth(column: number): number {
    refreshLayout(this)
    return column < this.columnCount ? this.columnRecords.width(column) : this.defaultColumnSize
  }

  rowHeight(row: number): number {
    refreshLayout(this)
    return row < this.rowCount ? this.rowRecords.height(row) : this.defaultRowSize
  }

  /** In points, as files have it: on the screen, rows to which nobody has given a height are higher. */
  rowPoints(row: number): number {
    const { model, rowRecords } = this
    const points = row < this.rowCount ? rowRecords.heightPt(row) : model.rows.getShownHeight(row, model.allRows.hidden)
    return points ?? this.defaultRowHeightPt96
  }

  // Scrolling

  /** What is scrolled away when this column is the first one that shows. */
  horizontalOffset(column: number, ignoreCorrection = false): number {
    return this.columnLeft(column) - this.cellsLeft + (ignoreCorrection ? 0 : this.scrolledX)
  }

  verticalOffset(row: number, ignoreCorrection = false): number {
    return this.rowTop(row) - this.cellsTop + (ignoreCorrection ? 0 : this.scrolledY)
  }

  scrollCorrectionX(): number {
    return this.scrolledX
  }

  scrollCorrectionY(): number {
    return this.scrolledY
  }

  // Places

  /** Where a box begins on the canvas, whose left edge is given as those of columns are. */
  toCanvasX(left: number, width = 0): number {
    return this.isRightToLeft ? this.cellCanvas.width - left - width : left
  }

  paneOfCell(column: number, row: number): geometry.CellPane | null {
    return geometry.paneOfCell(this, column, row)
  }

  cellRect(column: number, row: number): geometry.CellBox {
    return geometry.cellRect(this, column, row)
  }

  getVisibleCell(column: number, row: number): VisibleCell | undefined {
    return geometry.getVisibleCell(this, column, row)
  }

  scrollToCell(column: number, row: number): void {
    if (scrollCellIntoView(this, row, column)) this.draw()
  }

  redraw(): void {
    this.draw()
  }

  /** Draws the whole sheet, unless drawing is locked. */
  draw(lockDraw = false): this {
    if (!lockDraw) drawSheet(this)
    return this
  }
}
