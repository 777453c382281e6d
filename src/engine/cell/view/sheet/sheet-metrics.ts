/** How large columns, rows and headers are, in pixels. */
import { columnName, lastSheetRow } from '../../model/cell-rectangle'
import { maxRowHeight, pixelsOfWidth, widthOfCharacters } from '../../model/sheet-format'
import { referenceStyle } from '../../formula/text/formula-language'
import { layoutResolution } from '../text/drawing-context'
import type { SheetGridView } from './sheet-grid-view'

/** On the screen, a row to which nobody has given a height is so much taller than its points say, so that a finger hits it. */
const defaultRowScale = 1.95
export const rowScaleOf = ({ bookView }: SheetGridView): number => (bookView.isPrintPreview ? 1 : defaultRowScale)
/** Widths of columns without their own are a multiple of it. */
const columnStep = 8

/** In pixels of the canvas at zoom 1. */
export function pixelsOfPoints({ cellCanvas }: SheetGridView, points: number): number {
  return (points * cellCanvas.resolutionY) / 72
}

export function pointsOfPixels({ cellCanvas }: SheetGridView, pixels: number): number {
  return (pixels * 72) / cellCanvas.resolutionY
}

/** What the sheet states for all rows, which are shown higher on screens; in pixels at zoom 1. */
export function plainRowHeight(view: SheetGridView): number {
  return pixelsOfPoints(view, view.defaultRowHeightPt)
}

/** Finds the sizes of lines without their own. To be called when the fonts or the screen have changed. */
export function initMetrics(view: SheetGridView): void {
  const { model, textMeasurer } = view
  view.defaultColumnWidthPx = defaultColumnWidth(view, model.workbook.maxDigitWidth)

  view.defaultRowHeightPt = defaultRowHeight(view)
  view.defaultTextDescent = textMeasurer.lines[0]?.descent ?? 0
  const rowScale = rowScaleOf(view)
  view.maxRowHeightPx = rowScale * pixelsOfPoints(view, maxRowHeight)
  view.hasCustomRowHeight = model.allRows.customHeight
  view.defaultRowHeightPx = (view.hasCustomRowHeight ? 1 : rowScale) * plainRowHeight(view)
  textMeasurer.measureText(' ')
  view.spaceWidth = textMeasurer.layoutWidths[0] ?? view.spaceWidth

  defaultsAt96Dpi(view)
  view.cellCache.clear()
  view.pendingHeights.formatHeights.clear()
  view.outdateLayout()
  measureRowHeaders(view)
  measureColumnHeaders(view)
}

/** The sheet can state other sizes for all of its lines. */
export function refreshDefaultSizes(view: SheetGridView): void {
  const isSame =
    view.hasCustomRowHeight === view.model.allRows.customHeight &&
    view.defaultRowHeightPt === defaultRowHeight(view) &&
    view.defaultColumnWidthPx === defaultColumnWidth(view, view.model.workbook.maxDigitWidth)
  if (!isSame) initMetrics(view)
}

/** In points: what the sheet states, or the height of a text. */
function defaultRowHeight(view: SheetGridView): number {
  const { height } = view.textMeasurer.measureText('A')
  return Math.min(maxRowHeight, view.model.allRows.height ?? pointsOfPixels(view, height))
}

/** The same sizes as on paper, where the zoom and the screen don't count. */
function defaultsAt96Dpi(view: SheetGridView): void {
  const { model, cellCanvas } = view
  view.maxDigitWidth96 = model.workbook.maxDigitWidth
  view.defaultColumnWidth96 = defaultColumnWidth(view, view.maxDigitWidth96)
  const { resolutionX, resolutionY } = cellCanvas
  cellCanvas.resolutionX = cellCanvas.resolutionY = layoutResolution
  try {
    view.textHeightPt96 = pointsOfPixels(view, view.textMeasurer.measureText('A').height)
    view.defaultRowHeightPt96 = nextRowHeight(view)
  } finally {
    cellCanvas.resolutionX = resolutionX
    cellCanvas.resolutionY = resolutionY
  }
}

/** The width that the sheet states, or that of its characters, rounded up. */
function defaultColumnWidth({ model }: SheetGridView, digitWidth: number): number {
  const { allColumns, format } = model
  if (allColumns.width !== undefined) return pixelsOfWidth(allColumns.width, digitWidth)
  const pixels = pixelsOfWidth(widthOfCharacters(format.baseColumnWidth, digitWidth), digitWidth)
  return Math.ceil(pixels / columnStep) * columnStep
}

// Lines

/** As the sheet says it now, in pixels at zoom 1 and 96 pixels an inch; 0 for a hidden column. */
export function unzoomedWidthOf(view: SheetGridView, column: number, defaultWidth = view.defaultColumnWidthPx): number {
  const { model } = view
  const own = model.columns[column]
  if ((own ?? model.allColumns).hidden) return 0
  return own?.width === undefined ? defaultWidth : pixelsOfWidth(own.width, model.workbook.maxDigitWidth)
}

/** What lines without their own size get when the view is laid out again: in the same pixels, and in points at 96 pixels an inch. */
export const nextColumnWidth = (view: SheetGridView): number =>
  defaultColumnWidth(view, view.model.workbook.maxDigitWidth)
export const nextRowHeight = ({ model, textHeightPt96 }: SheetGridView): number =>
  Math.min(maxRowHeight, model.allRows.height ?? textHeightPt96)

/** Answers the column's width on the canvas, and keeps the others. */
export function buildColumnRecord(view: SheetGridView, column: number): number {
  const { model, columnRecords } = view
  const { hidden, width } = model.columns[column] ?? model.allColumns
  const isDefault = width === undefined || model.columns[column] === undefined
  const unzoomed = unzoomedWidthOf(view, column)
  const at96 = hidden ? 0 : isDefault ? view.defaultColumnWidth96 : pixelsOfWidth(width, view.maxDigitWidth96)
  columnRecords.setWidths(column, unzoomed, at96)
  view.lowestChangedColumn = Math.min(view.lowestChangedColumn, column)
  return view.roundedSize(unzoomed * view.columnZoom)
}

/** Answers the row's height on the canvas, and keeps that in points. */
export function buildRowRecord(view: SheetGridView, row: number): number {
  const { model, rowRecords } = view
  const points = model.rows.getShownHeight(row, model.allRows.hidden) ?? null
  rowRecords.setHeight(row, points)
  return rowSize(view, points)
}

/** Of a height in points, null for the default one. */
function rowSize(view: SheetGridView, points: number | null): number {
  return view.roundedSize((points === null ? view.defaultRowHeightPx : pixelsOfPoints(view, points)) * view.zoom)
}

// Headers

/** In layout pixels: a finger hits nothing lower. */
const lowestHeader = 24
const headerMargin = 2
const fewestDigits = 3

/** The band with the row numbers is as wide as the highest one that shows. True when the cells begin at another place. */
export function measureRowHeaders(view: SheetGridView): boolean {
  const { model, cellsLeft } = view
  view.headersLeft = view.rowGroupsWidth = groupsBand(view, true)
  view.headersWidth = 0
  if (view.hasHeaders) {
    const highest = Math.min(view.visibleCellRange.r2, lastSheetRow) + 1
    const digits = Math.max(String(highest).length, fewestDigits)
    const width = digits * model.workbook.maxDigitWidth + 2 * view.bookView.cellPadding
    view.headersWidth = Math.round(width * view.columnZoom)
  }
  view.cellsLeft = view.headersLeft + view.headersWidth
  return view.cellsLeft !== cellsLeft
}

/** One line of the default font. True when the cells begin at another place. */
export function measureColumnHeaders(view: SheetGridView): boolean {
  const { cellsTop, textMeasurer, zoom } = view
  view.headersTop = view.columnGroupsHeight = groupsBand(view, false)
  view.headersHeight = 0
  if (view.hasHeaders) {
    const line = textMeasurer.measureText('A').height + 2 * headerMargin * view.pixelRatio
    view.headersHeight = Math.round(Math.max(line * zoom, lowestHeader * view.pixelRatio))
  }
  view.cellsTop = view.headersTop + view.headersHeight
  return view.cellsTop !== cellsTop
}

/** In layout pixels: a finger hits the larger ones better, but many levels would leave no room for cells. */
const groupButtonSize = 24
const smallGroupButtonSize = 16
const fewLevels = 3

/** The side of the square that each level of groups gets, in pixels. */
export function groupButtonPixels({ outline, pixelRatio }: SheetGridView, areRows: boolean): number {
  const levelCount = outline.levels(areRows).length - 1
  return Math.round((levelCount > fewLevels ? smallGroupButtonSize : groupButtonSize) * pixelRatio)
}

/** Room for a button of each level, and for one that shows everything. */
function groupsBand(view: SheetGridView, areRows: boolean): number {
  const { outline, model } = view
  const isShown = model.properties.outlinePr.showOutlineSymbols !== false
  return isShown ? outline.levels(areRows).length * groupButtonPixels(view, areRows) : 0
}

/** What stands in the header of a column: letters, or a number where references have the R1C1 style. */
export function columnHeaderText(column: number): string {
  return referenceStyle.isR1C1 ? String(column + 1) : columnName(column)
}
