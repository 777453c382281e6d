import { ScrollBesidePanel } from '../../../common/page/covered-edges'
import { CellRectangle } from '../../model/cell-rectangle'
import { Commentator, type CommentView, type VisibleCell } from '../../model/comments/commentator'
import { hasFrozenLines } from '../../model/sheet-settings'
import type { Worksheet } from '../../model/worksheet'
import { SheetOutline } from '../outline/outline-structure'
import { CellLayoutCache } from '../sheet-painting/cell-layout-cache'
import { GridArea } from '../sheet-painting/grid-area'
import type { SheetPane } from '../sheet-painting/sheet-layer'
import { drawSheet } from '../sheet-painting/sheet-painter'
import { CellTextLayout } from '../text/cell-text-layout'
import { type DrawingContext, layoutResolution } from '../text/drawing-context'
import type { SheetViewOwner } from '../view-events'
import { PendingHeights } from './automatic-row-heights'
import * as geometry from './cell-geometry'
import type { PageLayout } from './grip-hit-tests'
import { ColumnRecords, RowRecords } from './line-records'
import { refreshLayout, scrollCellIntoView } from './visible-range'

/**
 * The view of one sheet on the canvas of the grid, which it shares with the other sheets. Positions are in canvas
 * pixels. The functions that work on a view are in the modules beside this one and in `sheet-painting`, and take the
 * view as first parameter.
 */
export class SheetGridView implements CommentView {
  readonly model: Worksheet
  readonly bookView: SheetViewOwner
  /** Measures sample texts. */
  readonly textMeasurer: CellTextLayout
  readonly cellCache = new CellLayoutCache(this)
  readonly gridArea: GridArea
  /** Undefined if there are no canvases for comments. */
  readonly commentLayer: Commentator | undefined

  // Positions of the view's parts. In a right-to-left sheet, x is measured from the right edge of the canvas.

  /** Left edge of the first column, after the headers. */
  cellsLeft = 0
  /** Upper edge of the first row, below the headers. */
  cellsTop = 0
  headersLeft = 0
  headersTop = 0
  /** Width of the band with the row numbers, or 0 if the sheet shows no headers. */
  headersWidth = 0
  /** Height of the band with the column names, or 0 if the sheet shows no headers. */
  headersHeight = 0
  readonly outline: SheetOutline
  /** Height of the band for groups of columns above the headers, or 0 without such groups. */
  columnGroupsHeight = 0
  /** Width of the band for groups of rows beside the headers, or 0 without such groups. */
  rowGroupsWidth = 0

  readonly columnRecords = new ColumnRecords()
  readonly rowRecords = new RowRecords()
  /** First column that must be laid out again before it is used, or Infinity if there is none. */
  outdatedColumn = 0
  /** First row that must be laid out again before it is used, or Infinity if there is none. */
  outdatedRow = 0
  /** Visible cells in the pane that scrolls. The last column and row can be cut off. */
  visibleCellRange = new CellRectangle(0, 0)
  /** Number of pixels of the first visible column that are scrolled away. */
  scrolledX = 0
  /** Number of pixels of the first visible row that are scrolled away. */
  scrolledY = 0
  readonly scrollBesidePanel = new ScrollBesidePanel()

  /**
   * The first cell that scrolls, or null if nothing is frozen. Frozen rows or columns for which the view has no room
   * don't count.
   */
  frozenCell: CellRectangle | null = null
  /** Whether the sheet had frozen cells when the view last checked for a change. */
  wasFrozen: boolean

  // Default sizes of columns and rows at zoom 1. Widths are for 96 pixels per inch, and heights for the resolution of
  // the canvas.

  defaultColumnWidthPx = 0
  defaultRowHeightPx = 0
  defaultRowHeightPt = 0
  /** Whether the user has chosen a height for all rows. */
  hasCustomRowHeight = false
  maxRowHeightPx = 0
  /** Space below the baseline of a text in the default font, in pixels. */
  defaultTextDescent = 0
  /** Width of a space character in the default font. */
  spaceWidth = 0
  /** Width of the widest digit at 96 pixels per inch, for printing. */
  maxDigitWidth96 = 0
  /** Default column width at 96 pixels per inch, for printing. */
  defaultColumnWidth96 = 0
  /** Default row height in points, for printing. */
  defaultRowHeightPt96 = 0
  /** Height of a text in the default font, in points. */
  textHeightPt96 = 0

  /** Text that is printed instead of error values. If undefined, the error values themselves are printed. */
  errorText: string | undefined

  readonly pendingHeights = new PendingHeights()
  /** The first column that was laid out again since the last drawing. */
  lowestChangedColumn = Infinity
  /** A sum of `ScrollUpdate` values. */
  scrollUpdateFlags = 0
  /** Whether the zoom changed while another sheet was shown. */
  needsZoomUpdate = false

  /** Pages of the sheet. Undefined until they are calculated for the page break preview or page breaks. */
  pageLayout: PageLayout | undefined

  // Marks

  /** A column whose header is highlighted although the column isn't selected, or -1 for none. */
  rememberedHeaderColumn = -1
  /** A row whose header is highlighted although the row isn't selected, or -1 for none. */
  rememberedHeaderRow = -1
  /** Whether the headers' corner doesn't indicate named views. */
  alternateDrawing = false
  /** Set while a selected range is dragged, with the last event of the pointer. */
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

  /** Canvas for selections and guides. Undefined if the view only makes pictures. */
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

  /** Number of canvas pixels in a layout pixel. */
  get pixelRatio(): number {
    return this.cellCanvas.resolutionX / layoutResolution
  }

  /** Factor from widths at zoom 1 and 96 pixels per inch to those on the canvas. */
  get columnZoom(): number {
    return this.zoom * this.pixelRatio
  }

  // Frozen rows and columns

  /** Number of frozen columns. */
  get frozenColumns(): number {
    return this.frozenCell?.c1 ?? 0
  }

  get frozenRows(): number {
    return this.frozenCell?.r1 ?? 0
  }

  /** Returns the width and height of the frozen part. */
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

  // Columns and rows

  /** Number of columns that are laid out. */
  get columnCount(): number {
    refreshLayout(this)
    return this.columnRecords.count
  }

  get rowCount(): number {
    refreshLayout(this)
    return this.rowRecords.count
  }

  /** Marks the columns and rows from the given ones on, so that they are laid out again before they are used. */
  outdateLayout({ column = 0, row = 0 } = {}): void {
    this.outdatedColumn = Math.min(this.outdatedColumn, column)
    this.outdatedRow = Math.min(this.outdatedRow, row)
  }

  /** Width of a column after those that are laid out, or 0 if such columns are hidden. */
  get defaultColumnSize(): number {
    return this.model.allColumns.hidden ? 0 : this.roundedSize(this.defaultColumnWidthPx * this.columnZoom)
  }

  /** Height of a row after those that are laid out, or 0 if such rows are hidden. */
  get defaultRowSize(): number {
    return this.model.allRows.hidden ? 0 : this.visibleRowSize
  }

  /** Height of a visible row without a height of its own. */
  get visibleRowSize(): number {
    return this.roundedSize(this.defaultRowHeightPx * this.zoom)
  }

  /** Rounds the size of a column or row to whole pixels, except in the print preview. */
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

  /** Returns the width of a column, or 0 if it is hidden. */
  columnWidth(column: number): number {
    refreshLayout(this)
    return column < this.columnCount ? this.columnRecords.width(column) : this.defaultColumnSize
  }

  rowHeight(row: number): number {
    refreshLayout(this)
    return row < this.rowCount ? this.rowRecords.height(row) : this.defaultRowSize
  }

  /**
   * Returns the height of a row in points, as it is stored in files. On the screen, rows without a height of their own
   * are higher.
   */
  rowPoints(row: number): number {
    const { model, rowRecords } = this
    const points = row < this.rowCount ? rowRecords.heightPt(row) : model.rows.getShownHeight(row, model.allRows.hidden)
    return points ?? this.defaultRowHeightPt96
  }

  // Scrolling

  /** Returns the width that is scrolled away if the given column is the first visible one. */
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

  // Positions

  /** Returns the left edge of a box on the canvas. `left` is measured like the left edges of columns. */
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

  getVisibleParts(cells: CellRectangle): readonly VisibleCell[] {
    return geometry.getVisibleParts(this, cells)
  }

  scrollToCell(column: number, row: number): void {
    if (scrollCellIntoView(this, row, column)) this.draw()
  }

  redraw(): void {
    this.draw()
  }

  /** Draws the whole sheet, unless `lockDraw` is set. */
  draw(lockDraw = false): this {
    if (!lockDraw) drawSheet(this)
    return this
  }
}
