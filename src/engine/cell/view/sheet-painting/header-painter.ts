/** Draws the column and row headers, the corner between them, and the lines after frozen cells. */
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { columnHeaderText } from '../sheet/sheet-metrics'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { lockedByOthersColor, viewSettings } from '../sheet/view-settings'
import { CellTextLayout } from '../text/cell-text-layout'
import type { DrawingContext } from '../text/drawing-context'
import { drawText } from '../text/text-painter'
import type { SheetPane } from './sheet-layer'

/** Indexes of the styles in `ViewSettings.headers`. */
const HeaderForm = { Normal: 0, Selected: 1 } as const
type HeaderForm = (typeof HeaderForm)[keyof typeof HeaderForm]

interface HeaderOptions {
  /**
   * Canvas to draw on, even if the sheet shows no headers. If missing, the headers are drawn on the canvas of the grid.
   */
  readonly context?: DrawingContext
  readonly form?: HeaderForm
  /**
   * Distance by which the headers are moved from their position without scrolling. If missing, it follows from the
   * scroll position.
   */
  readonly offset?: number
}

// Corner

const cornerMargin = 4

export function drawCorner(view: SheetGridView): void {
  const { cellCanvas, headersLeft, headersTop, headersWidth, headersHeight, hasHeaders, alternateDrawing } = view
  if (!hasHeaders) return
  const { cornerMarkColor, cornerMarkNamedViewColor } = viewSettings()
  drawHeaderBox(view, cellCanvas, HeaderForm.Normal, headersLeft, headersTop, headersWidth, headersHeight)
  const margin = cornerMargin * view.pixelRatio
  const right = headersLeft + headersWidth - margin
  const top = headersTop + margin
  const bottom = headersTop + headersHeight - margin
  // In a small picture of a sheet, the headers' corner can be higher than wide.
  const left = headersLeft + Math.max(0, headersWidth - headersHeight) + margin
  const points = [
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ]
  const hasNamedView = view.bookView.bus.trigger('hasNamedSheetView', view.model.id) ?? false
  cellCanvas.setFillColor(hasNamedView && !alternateDrawing ? cornerMarkNamedViewColor : cornerMarkColor)
  cellCanvas.fillPolygon(points.map(({ x, y }) => ({ x: view.toCanvasX(x), y })))
}

// Headers

/** Draws the headers of the visible columns, or of those from `first` to `last`. */
export function drawColumnHeaders(
  view: SheetGridView,
  first = view.visibleCellRange.c1,
  last = view.visibleCellRange.c2,
  options: HeaderOptions = {},
): void {
  const { context = view.cellCanvas, form = HeaderForm.Normal } = options
  if (!options.context && !view.hasHeaders) return
  const { cellsLeft, headersTop, headersHeight, columnGroupsHeight, columnRecords, frozenColumns } = view
  const frozen = columnRecords.left(frozenColumns)
  const isFrozen = first < frozenColumns
  const offset = options.offset ?? (isFrozen ? 0 : view.horizontalOffset(view.visibleCellRange.c1) - frozen)
  const clipLeft = cellsLeft + (isFrozen || options.offset !== undefined ? 0 : frozen)
  const clipWidth = context.width - clipLeft
  context.clip(view.toCanvasX(clipLeft, clipWidth), headersTop - columnGroupsHeight, clipWidth, context.height)
  for (let column = columnRecords.nextShown(first); column <= last; column = columnRecords.nextShown(column + 1)) {
    const width = view.columnWidth(column)
    const left = view.columnLeft(column) - offset
    if (width === 0 || left > context.width) break
    drawHeaderBox(view, context, form, left, headersTop, width, headersHeight, columnHeaderText(column))
  }
  context.restore()
}

/** Draws the headers of the visible rows, or of those from `first` to `last`. */
export function drawRowHeaders(
  view: SheetGridView,
  first = view.visibleCellRange.r1,
  last = view.visibleCellRange.r2,
  options: HeaderOptions = {},
): void {
  const { context = view.cellCanvas, form = HeaderForm.Normal } = options
  if (!options.context && !view.hasHeaders) return
  const { cellsTop, headersLeft, headersWidth, rowGroupsWidth, rowRecords, frozenRows } = view
  const frozen = rowRecords.top(frozenRows)
  const isFrozen = first < frozenRows
  const offset = options.offset ?? (isFrozen ? 0 : view.verticalOffset(view.visibleCellRange.r1) - frozen)
  const clipTop = cellsTop + (isFrozen || options.offset !== undefined ? 0 : frozen)
  const clipLeft = headersLeft - rowGroupsWidth
  context.clip(view.toCanvasX(clipLeft, context.width), clipTop, context.width, context.height - clipTop)
  for (let row = rowRecords.nextShown(first); row <= last; row = rowRecords.nextShown(row + 1)) {
    const height = view.rowHeight(row)
    const top = view.rowTop(row) - offset
    if (height === 0 || top > context.height) break
    drawHeaderBox(view, context, form, headersLeft, top, headersWidth, height, String(row + 1))
  }
  context.restore()
}

/**
 * Laid-out texts of headers. They are kept until the zoom or the fonts change, or there are more than `mostHeaders`.
 */
interface HeaderTexts {
  readonly zoom: number
  readonly fonts: number
  readonly layouts: Map<string, CellTextLayout>
}

const headerTexts = new WeakMap<SheetGridView, HeaderTexts>()
const mostHeaders = 500

function headerText(view: SheetGridView, text: string): CellTextLayout {
  const { columnZoom: zoom } = view
  const fonts = fontsVersion()
  let known = headerTexts.get(view)
  if (known?.zoom !== zoom || known.fonts !== fonts || known.layouts.size > mostHeaders) {
    known = { zoom, fonts, layouts: new Map() }
    headerTexts.set(view, known)
  }
  let layout = known.layouts.get(text)
  if (!layout) {
    layout = new CellTextLayout(view.cellCanvas)
    layout.measureText(text, { align: 'center' })
    known.layouts.set(text, layout)
  }
  return layout
}

function drawHeaderBox(
  view: SheetGridView,
  context: DrawingContext,
  form: HeaderForm,
  left: number,
  top: number,
  width: number,
  height: number,
  text = '',
): void {
  const { background, border, text: color } = viewSettings().headers[form]
  const x = view.toCanvasX(left, width)
  const pixel = context.lineWidth(1)
  context.setFillColor(background)
  context.fillRect(x, top, width, height)
  context.setFillColor(border)
  context.fillRect(x, top + height - pixel, width, pixel)
  context.fillRect(view.toCanvasX(left + width - pixel, pixel), top, pixel, height)
  if (text === '') return
  const layout = headerText(view, text)
  layout.context = context
  layout.clip = { left: x, top, right: x + width, bottom: top + height }
  const textHeight = (layout.lines[0]?.height ?? 0) * view.zoom
  drawText(layout, x, top + (height - textHeight) / 2, width, color)
}

// Highlighted headers, which are drawn on the overlay above the normal ones

/** Highlights the headers of all selected columns and rows. */
export function drawSelectedHeaders(view: SheetGridView): void {
  for (const { c1, r1, c2, r2 } of view.model.selection.ranges) {
    highlightColumns(view, c1, c2)
    highlightRows(view, r1, r2)
  }
}

/** Highlights the headers of columns, both in the pane that scrolls and in the frozen one. */
function highlightColumns(view: SheetGridView, first: number, last: number): void {
  const { visibleCellRange, frozenColumns, overlayCanvas: context = view.cellCanvas, hasHeaders } = view
  if (!hasHeaders) return
  const form = HeaderForm.Selected
  const [from, to] = [Math.max(first, visibleCellRange.c1), Math.min(last, visibleCellRange.c2)]
  if (from <= to) drawColumnHeaders(view, from, to, { context, form })
  if (first < frozenColumns)
    drawColumnHeaders(view, Math.max(0, first), Math.min(frozenColumns - 1, last), { context, form })
}

function highlightRows(view: SheetGridView, first: number, last: number): void {
  const { visibleCellRange, frozenRows, overlayCanvas: context = view.cellCanvas, hasHeaders } = view
  if (!hasHeaders) return
  const form = HeaderForm.Selected
  const [from, to] = [Math.max(first, visibleCellRange.r1), Math.min(last, visibleCellRange.r2)]
  if (from <= to) drawRowHeaders(view, from, to, { context, form })
  if (first < frozenRows) drawRowHeaders(view, Math.max(0, first), Math.min(frozenRows - 1, last), { context, form })
}

/** Gives the remembered headers the highlight that follows from the selection. */
export function restoreHeaderHighlight(view: SheetGridView): void {
  const { rememberedHeaderColumn: column, rememberedHeaderRow: row, bookView, model } = view
  const { selection } = model
  const isDrawing = bookView.isDrawingSelected
  if (column >= 0) {
    if (isDrawing || !selection.touchesColumn(column)) {
      repaintColumnHeaderStrip(view, column, column)
      for (const next of isDrawing ? [] : [column + 1, column - 1]) {
        if (next >= 0 && selection.touchesColumn(next)) highlightColumns(view, next, next)
      }
    } else {
      highlightColumns(view, column, column)
    }
    view.rememberedHeaderColumn = -1
  }
  if (row < 0) return
  if (isDrawing || !selection.touchesRow(row)) {
    repaintRowHeaderStrip(view, row, row)
    for (const next of isDrawing ? [] : [row + 1, row - 1]) {
      if (next >= 0 && selection.touchesRow(next)) highlightRows(view, next, next)
    }
  } else {
    highlightRows(view, row, row)
  }
  view.rememberedHeaderRow = -1
}

/** Returns how far the strip to clear extends beyond a header, in pixels, so that it includes the header's lines. */
function stripMargins({ pixelRatio }: SheetGridView): { before: number; both: number; across: number } {
  return pixelRatio < 2 ? { before: 2, both: 3, across: 0 } : { before: 2, both: 3, across: 1 }
}

/** Removes the highlight from the headers of columns. */
function repaintColumnHeaderStrip(view: SheetGridView, first: number, last: number): void {
  const { headersTop, headersHeight, overlayCanvas } = view
  const { before, both, across } = stripMargins(view)
  for (const { range, offsetX } of topPanes(view)) {
    for (let column = Math.max(first, range.c1); column <= Math.min(last, range.c2); column++) {
      const width = view.columnWidth(column)
      const x = view.toCanvasX(view.columnLeft(column) - offsetX, width)
      if (width > 0) overlayCanvas?.clearRect(x - before, headersTop, width + both, headersHeight + across)
    }
  }
}

function repaintRowHeaderStrip(view: SheetGridView, first: number, last: number): void {
  const { headersLeft, headersWidth, overlayCanvas } = view
  const { before, both, across } = stripMargins(view)
  for (const { range, offsetY } of sidePanes(view)) {
    for (let row = Math.max(first, range.r1); row <= Math.min(last, range.r2); row++) {
      const height = view.rowHeight(row)
      const y = view.rowTop(row) - offsetY
      const x = view.toCanvasX(headersLeft, headersWidth)
      if (height > 0) overlayCanvas?.clearRect(x, y - before, headersWidth + across, height + both)
    }
  }
}

/** Returns one pane for the column headers that scroll and one for those of frozen columns, if there are any. */
export function topPanes(view: SheetGridView): readonly SheetPane[] {
  const panes = view.panes()
  return panes.filter(
    ({ hasFrozenColumns }, index) => panes.findIndex(pane => pane.hasFrozenColumns === hasFrozenColumns) === index,
  )
}

/** Returns one pane for the row headers that scroll and one for those of frozen rows, if there are any. */
export function sidePanes(view: SheetGridView): readonly SheetPane[] {
  const panes = view.panes()
  return panes.filter(
    ({ hasFrozenRows }, index) => panes.findIndex(pane => pane.hasFrozenRows === hasFrozenRows) === index,
  )
}

// Lines after frozen cells

/** Object id with which users lock the frozen cells of a sheet. */
export const frozenPaneLock = 'frozenPane'

/** Draws lines after the frozen rows and columns. Without frozen cells, the lines are along the headers' corner. */
export function drawFrozenLines(view: SheetGridView): void {
  const { cellCanvas, frozenColumns, frozenRows, headersLeft, headersTop, headersWidth, headersHeight, model } = view
  const isFrozen = frozenColumns + frozenRows > 0
  if (!isFrozen && !view.hasHeaders) return
  const isLocked = view.bookView.coEditing.isLockedByOthers({ sheetId: model.id, objectId: frozenPaneLock })
  cellCanvas.setFillColor(isLocked ? lockedByOthersColor : viewSettings().frozenLineColor)
  const pixel = cellCanvas.lineWidth(1)
  const dash = isLocked ? 4 * pixel : Infinity
  const right = headersLeft + headersWidth
  const bottom = headersTop + headersHeight
  const y = (frozenRows > 0 ? view.rowTop(frozenRows) : bottom) - pixel
  const x = (frozenColumns > 0 ? view.columnLeft(frozenColumns) : right) - pixel
  const endX = frozenRows > 0 ? cellCanvas.width : right
  const endY = frozenColumns > 0 ? cellCanvas.height : bottom
  for (let start = frozenRows > 0 ? 0 : headersLeft; start < endX; start += 2 * dash) {
    const length = Math.min(dash, endX - start)
    cellCanvas.fillRect(view.toCanvasX(start, length), y, length, pixel)
  }
  for (let start = frozenColumns > 0 ? 0 : headersTop; start < endY; start += 2 * dash) {
    cellCanvas.fillRect(view.toCanvasX(x, pixel), start, pixel, Math.min(dash, endY - start))
  }
}
