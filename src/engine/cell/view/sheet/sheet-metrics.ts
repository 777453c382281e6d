/** Calculates the sizes of columns, rows and headers in pixels. */
import { columnName, lastSheetRow } from '../../model/cell-rectangle'
import { maxRowHeight, pixelsOfWidth, widthOfCharacters } from '../../model/sheet-format'
import { referenceStyle } from '../../formula/text/formula-language'
import { layoutResolution } from '../text/drawing-context'
import type { SheetGridView } from './sheet-grid-view'

/**
 * Factor by which rows without a chosen height are higher on the screen than in the file, so that a finger can hit
 * them.
 */
export const defaultRowScale = 1.95
export const rowScaleOf = ({ bookView }: SheetGridView): number => (bookView.isPrintPreview ? 1 : defaultRowScale)
/** Default column widths are rounded up to a multiple of this number of pixels. */
const columnStep = 8

/** Converts points to canvas pixels at zoom 1. */
export function pixelsOfPoints({ cellCanvas }: SheetGridView, points: number): number {
  return (points * cellCanvas.resolutionY) / 72
}

export function pointsOfPixels({ cellCanvas }: SheetGridView, pixels: number): number {
  return (pixels * 72) / cellCanvas.resolutionY
}

/**
 * Returns the height that the sheet defines for all rows, in pixels at zoom 1. On the screen, rows are shown higher.
 */
export function plainRowHeight(view: SheetGridView): number {
  return pixelsOfPoints(view, view.defaultRowHeightPt)
}

/** Calculates the default sizes of columns and rows. Must be called when the fonts or the screen have changed. */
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

/** Calculates the default sizes again if the sheet defines others now. */
export function refreshDefaultSizes(view: SheetGridView): void {
  const isSame =
    view.hasCustomRowHeight === view.model.allRows.customHeight &&
    view.defaultRowHeightPt === defaultRowHeight(view) &&
    view.defaultColumnWidthPx === defaultColumnWidth(view, view.model.workbook.maxDigitWidth)
  if (!isSame) initMetrics(view)
}

/** Returns the default row height in points: that of the sheet, or else the height of a text. */
function defaultRowHeight(view: SheetGridView): number {
  const { height } = view.textMeasurer.measureText('A')
  return Math.min(maxRowHeight, view.model.allRows.height ?? pointsOfPixels(view, height))
}

/** Calculates the default sizes for printing, which don't depend on the zoom and the screen. */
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

/** Returns the default column width of the sheet, or else the rounded width of its default number of characters. */
function defaultColumnWidth({ model }: SheetGridView, digitWidth: number): number {
  const { allColumns, format } = model
  if (allColumns.width !== undefined) return pixelsOfWidth(allColumns.width, digitWidth)
  const pixels = pixelsOfWidth(widthOfCharacters(format.baseColumnWidth, digitWidth), digitWidth)
  return Math.ceil(pixels / columnStep) * columnStep
}

// Lines

/**
 * Returns the current width of a column in the model, in pixels at zoom 1 and 96 pixels per inch, or 0 if the column is
 * hidden.
 */
export function unzoomedWidthOf(view: SheetGridView, column: number, defaultWidth = view.defaultColumnWidthPx): number {
  const { columns, allColumns } = view.model
  return (columns[column] ?? allColumns).hidden ? 0 : fullWidthOf(view, column, defaultWidth)
}

/** Returns the width that a column has when it isn't hidden, in pixels at zoom 1 and 96 pixels per inch. */
export function fullWidthOf(view: SheetGridView, column: number, defaultWidth = view.defaultColumnWidthPx): number {
  const { columns, workbook } = view.model
  const { width } = columns[column] ?? {}
  return width === undefined ? defaultWidth : pixelsOfWidth(width, workbook.maxDigitWidth)
}

/** Returns the default column width that the next layout will use, in pixels at zoom 1 and 96 pixels per inch. */
export const nextColumnWidth = (view: SheetGridView): number =>
  defaultColumnWidth(view, view.model.workbook.maxDigitWidth)
/** Returns the default row height that the next layout will use, in points. */
export const nextRowHeight = ({ model, textHeightPt96 }: SheetGridView): number =>
  Math.min(maxRowHeight, model.allRows.height ?? textHeightPt96)

/** Stores the unzoomed widths of a column and returns its width on the canvas. */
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

/** Stores the height of a row in points and returns its height on the canvas. */
export function buildRowRecord(view: SheetGridView, row: number): number {
  const { model, rowRecords } = view
  const points = model.rows.getShownHeight(row, model.allRows.hidden) ?? null
  rowRecords.setHeight(row, points)
  return rowSize(view, points)
}

/** Converts a row height from points to canvas pixels. Null is the default height. */
function rowSize(view: SheetGridView, points: number | null): number {
  return view.roundedSize((points === null ? view.defaultRowHeightPx : pixelsOfPoints(view, points)) * view.zoom)
}

// Headers

/** Smallest height of the column headers, in layout pixels. A finger can't hit lower ones. */
const lowestHeader = 24
const headerMargin = 2
const fewestDigits = 3

/**
 * Measures the row headers, which are as wide as the highest visible row number. Returns true if this moves the cells.
 */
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

/** Measures the column headers, which have one line in the default font. Returns true if this moves the cells. */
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

/** Size of the group buttons, in layout pixels. */
const groupButtonSize = 24
/**
 * Size of the group buttons in sheets with many levels, in layout pixels. Larger ones would leave no room for cells.
 */
const smallGroupButtonSize = 16
/** Largest number of levels at which the group buttons have their normal size. */
const fewLevels = 3

/** Returns the side length of the square for a group button, in pixels. */
export function groupButtonPixels({ outline, pixelRatio }: SheetGridView, areRows: boolean): number {
  const levelCount = outline.levels(areRows).length - 1
  return Math.round((levelCount > fewLevels ? smallGroupButtonSize : groupButtonSize) * pixelRatio)
}

/** Returns the size of the band for groups, which has a button for each level and one that shows everything. */
function groupsBand(view: SheetGridView, areRows: boolean): number {
  const { outline, model } = view
  const isShown = model.properties.outlinePr.showOutlineSymbols !== false
  return isShown ? outline.levels(areRows).length * groupButtonPixels(view, areRows) : 0
}

/** Returns the text in the header of a column: letters, or a number if references are shown in R1C1 style. */
export function columnHeaderText(column: number): string {
  return referenceStyle.isR1C1 ? String(column + 1) : columnName(column)
}
