/** Automatic row heights: rows for which the user hasn't chosen a height are as high as their contents need. */
import { DefaultStyles } from '../../format/style-cache'
import { VerticalAlign } from '../../format/cell-alignment'
import type { CellFont } from '../../format/cell-font'
import type { CellFormat } from '../../format/cell-format'
import { CellRectangle, lastSheetColumn } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import { followRowContents } from '../../model/drawings/anchor-followers'
import { maxRowHeight } from '../../model/sheet-format'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import { fontOver, layOutCellText, type ShownText, wrapsText } from '../sheet-painting/cell-text'
import { moveLayerLines } from '../sheet-painting/sheet-layer'
import { shownFont } from '../text/shown-font'
import { ScrollUpdate } from './scroll-update'
import type { SheetGridView } from './sheet-grid-view'
import {
  buildRowRecord,
  measureColumnHeaders,
  measureRowHeaders,
  pixelsOfPoints,
  plainRowHeight,
  pointsOfPixels,
} from './sheet-metrics'
import { refreshLayout } from './visible-range'

interface HeightOptions {
  /** Whether a height that is already stored, for example in the file, is kept. */
  readonly keepsStored: boolean
}

/** Rows that must be measured before the sheet is next drawn. */
export class PendingHeights {
  ranges: { readonly range: CellRectangle; readonly options: HeightOptions }[] = []
  /** Whether cells have changed since the last drawing. */
  hasChangedCells = false
  /** Height of the row that is being measured, in pixels at zoom 1. Null if no row is being measured. */
  heightInProgress: number | null = null
  /** Space below the baseline that bottom-aligned texts need in the row that is being measured, in pixels at zoom 1. */
  descentInProgress = 0
  /** Known heights of cell formats. They are valid until fonts or the screen change. */
  readonly formatHeights = new Map<Readonly<CellFormat>, FormatHeight>()
}

/** Called when the values or formats of cells have changed. Their rows are measured before the next drawing. */
export function cellsChanged(view: SheetGridView, ranges: readonly CellRectangle[]): void {
  const { pendingHeights, cellCache } = view
  cellCache.drop(ranges)
  for (const range of ranges) pendingHeights.ranges.push({ range, options: { keepsStored: false } })
  if (ranges.length > 0) pendingHeights.hasChangedCells = true
}

/** Updates the layout after all changes. Drawing a sheet begins with this. */
export function recalcPendingRanges(view: SheetGridView): void {
  const { pendingHeights, bookView } = view
  refreshLayout(view)
  if (pendingHeights.hasChangedCells) {
    pendingHeights.hasChangedCells = false
    const first = recalcPendingRowHeights(view)
    bookView.bus.trigger('refreshSelectionName')
    if (first !== null) moveLayerLines(view, { areRows: true, first })
    if (measureRowHeaders(view)) view.scrollUpdateFlags |= ScrollUpdate.Horizontal
    if (measureColumnHeaders(view)) view.scrollUpdateFlags |= ScrollUpdate.Vertical
    bookView.bus.trigger('onDocumentPlaceChanged')
  } else if (view.isRightToLeft) {
    moveLayerLines(view, { areRows: true, first: 0 })
  }
  measureNewRows(view)
  refreshLayout(view)
  if (view.lowestChangedColumn < Infinity) moveLayerLines(view, { areRows: false, first: view.lowestChangedColumn })
  view.lowestChangedColumn = Infinity
}

/** Measures rows that are visible for the first time, because they can need more than the default height. */
function measureNewRows(view: SheetGridView): void {
  const { rowRecords, pendingHeights } = view
  let firstMoved = Infinity
  // Growing rows only push others out of view, so each round has fewer new rows and the loop ends.
  for (;;) {
    for (const { range } of view.panes()) {
      for (let row = rowRecords.nextShown(range.r1); row <= range.r2; row = rowRecords.nextShown(row + 1)) {
        if (rowRecords.isMeasured(row)) continue
        const options = { keepsStored: true }
        pendingHeights.ranges.push({ range: new CellRectangle(0, row, lastSheetColumn, row), options })
      }
    }
    if (pendingHeights.ranges.length === 0) break
    firstMoved = Math.min(firstMoved, recalcPendingRowHeights(view) ?? Infinity)
  }
  if (firstMoved < Infinity) moveLayerLines(view, { areRows: true, first: firstMoved })
}

/** Measures the pending rows. Returns the first row whose height has changed, or null if there is none. */
function recalcPendingRowHeights(view: SheetGridView): number | null {
  const { pendingHeights, rowRecords } = view
  const { ranges } = pendingHeights
  pendingHeights.ranges = []
  const changed: number[] = []
  let changedByContents = 0
  for (const { r1, r2, options } of rowSpans(ranges)) {
    measureRows(view, r1, Math.min(r2, view.rowCount - 1), options, changed)
    if (!options.keepsStored) changedByContents = changed.length
  }
  pendingHeights.heightInProgress = null
  if (changed.length === 0) return null
  // Rows that are measured for the first time don't count, because their height hasn't changed for the user.
  if (changedByContents > 0) followRowContents(view.model, changed[0]!, changed[changedByContents - 1]!)
  const first = changed.reduce((lowest, row) => Math.min(lowest, row))
  if (changed.length > fewRows) view.outdateLayout({ column: Infinity, row: first })
  else for (const row of changed) rowRecords.resize(row, buildRowRecord(view, row))
  view.outdateLayout({ column: Infinity, row: view.rowCount })
  return first
}

/** Largest number of changed rows that are laid out one by one. */
const fewRows = 64

interface RowSpan {
  readonly r1: number
  readonly r2: number
  readonly options: HeightOptions
}

/**
 * Returns the ranges as spans of rows, without measuring a row twice with the same options. Spans that can change
 * stored heights come first.
 */
function rowSpans(ranges: PendingHeights['ranges']): readonly RowSpan[] {
  const spans: RowSpan[] = []
  let end = -1
  const sorted = ranges.toSorted(
    (one, other) =>
      Number(one.options.keepsStored) - Number(other.options.keepsStored) || one.range.r1 - other.range.r1,
  )
  for (const [index, { range, options }] of sorted.entries()) {
    if (index > 0 && sorted[index - 1]!.options.keepsStored !== options.keepsStored) end = -1
    const r1 = Math.max(range.r1, end + 1)
    if (r1 <= range.r2) spans.push({ r1, r2: range.r2, options })
    end = Math.max(end, range.r2)
  }
  return spans
}

/** Measures rows and adds those with a new height to `changed`. */
function measureRows(
  view: SheetGridView,
  first: number,
  last: number,
  options: HeightOptions,
  changed: number[],
): void {
  const { model, pendingHeights } = view
  let row = first
  /** Smallest height of a cell with a value. It is 0 if the row begins with the default height, which is larger. */
  let lowestText = 0
  const beginRow = (): void => {
    const isLow = hasLowFileHeight(view, model.rows.getFileHeight(row))
    lowestText = isLow ? plainRowHeight(view) : 0
    pendingHeights.heightInProgress = isLow ? 0 : view.defaultRowHeightPx
    pendingHeights.descentInProgress = view.defaultTextDescent
  }
  const endRow = (): void => {
    // The format of the row applies to its blank cells.
    const format = model.rows.records.hasRecord(row) ? model.rows.getFormat(row) : undefined
    if (format) raiseRow(view, heightOfFormat(view, format))
    if (finishRow(view, row, options)) changed.push(row)
    row++
    beginRow()
  }
  if (first > last) return
  beginRow()
  model.visitExistingCells<never>(new CellRectangle(0, first, lastSheetColumn, last), (cell, cellRow) => {
    while (row < cellRow) endRow()
    const merge = model.getMergedArea(cellRow, cell.column)
    if (merge !== undefined && merge.height > 1) return undefined
    if (cell.valueType !== CellValueType.Empty) raiseRow(view, { height: lowestText, descent: 0 })
    autoRowHeightOfCell(view, cell)
    return undefined
  })
  while (row <= last) endRow()
}

/** Stores the height that the row's cells need. Returns true if the row must be laid out with another height. */
function finishRow(view: SheetGridView, index: number, options: HeightOptions): boolean {
  const { model, rowRecords, pendingHeights } = view
  rowRecords.setMeasured(index, pendingHeights.descentInProgress)
  keepNeededHeight(view, index, options)
  // Undo can have removed the row's record together with its height.
  return rowRecords.heightPt(index) !== (model.rows.getShownHeight(index, model.allRows.hidden) ?? null)
}

/** Stores the height that a row needs, without recording it in the history. */
function keepNeededHeight(view: SheetGridView, index: number, { keepsStored }: HeightOptions): void {
  const { model, pendingHeights, defaultRowHeightPx } = view
  const needed = pendingHeights.heightInProgress ?? defaultRowHeightPx
  // A new record for a hidden row would keep it hidden when undo shows the others again.
  const mayStay = needed <= defaultRowHeightPx || model.allRows.hidden
  if (mayStay && !model.rows.records.hasRecord(index)) return
  const row = model.rows.load(index)
  if ((row ?? model.allRows).customHeight || (keepsStored && row?.height !== undefined)) return
  const neededPoints = Math.min(roundPoints(pointsOfPixels(view, needed)), maxRowHeight)
  const fileHeight = row?.fileHeight
  let points = needed > defaultRowHeightPx ? neededPoints : undefined
  if (hasLowFileHeight(view, fileHeight)) {
    points = neededPoints > fileHeight * fontTolerance ? neededPoints : fileHeight
  }
  if (row?.height === points) return
  const changed = row ?? model.allRows.newRow(index)
  changed.height = points
  changed.customHeight = false
  model.rows.store(changed)
}

/**
 * Factor by which a row can exceed its height in the file before it grows. Fonts that replace those of the file can
 * have slightly higher lines.
 */
const fontTolerance = 1.125

/** Whether the height that a row has in the file is lower than the default height on the screen. */
function hasLowFileHeight(view: SheetGridView, fileHeight: number | undefined): fileHeight is number {
  return fileHeight !== undefined && pixelsOfPoints(view, fileHeight) < view.defaultRowHeightPx
}

/** Removes the rounding errors of calculations in pixels. */
function roundPoints(points: number): number {
  return Math.round(points * 1000) / 1000
}

/** Height of a cell's text as far as it follows from the cell's format, in pixels at zoom 1. */
interface FormatHeight {
  /** Whether the height is only known after the text was laid out. */
  readonly needsLayout: boolean
  readonly height: number
  /** Space that bottom-aligned text needs below its baseline. */
  readonly descent: number
}

/** Raises the height of the measured row so that the cell fits into it. Returns the new height in pixels at zoom 1. */
export function autoRowHeightOfCell(view: SheetGridView, cell: CellAccess): number {
  const { pendingHeights, defaultRowHeightPx, model } = view
  const ownFormat = cell.format ?? DefaultStyles.format
  const known = heightOfFormat(view, ownFormat)
  const { row, column } = cell
  if (known.needsLayout && cell.valueType !== CellValueType.Empty && hasWidth(view, row, column)) {
    const format = resolveCellFormat(model.formattingLayers, model, row, column, { cell }) ?? DefaultStyles.format
    const text = layOutCellText(view, cell, format)
    if (text) raiseRow(view, { height: turnedHeight(view, text), descent: 0 })
  } else if (cell.runs) {
    for (const { font } of cell.runs)
      raiseRow(
        view,
        measureFont(view, font ? fontOver(font, ownFormat.font ?? DefaultStyles.font) : ownFormat.font, ownFormat),
      )
  } else {
    raiseRow(view, known)
  }
  return (pendingHeights.heightInProgress ??= defaultRowHeightPx)
}

function raiseRow(
  { pendingHeights, maxRowHeightPx, defaultRowHeightPx }: SheetGridView,
  { height, descent }: Pick<FormatHeight, 'height' | 'descent'>,
): void {
  const before = pendingHeights.heightInProgress ?? defaultRowHeightPx
  pendingHeights.heightInProgress = Math.max(before, Math.min(height, maxRowHeightPx))
  pendingHeights.descentInProgress = Math.max(pendingHeights.descentInProgress, descent)
}

function heightOfFormat(view: SheetGridView, format: Readonly<CellFormat>): FormatHeight {
  const { formatHeights } = view.pendingHeights
  let height = formatHeights.get(format)
  if (!height) formatHeights.set(format, (height = measureFormat(view, format)))
  return height
}

/** Whether the cell's columns aren't all hidden. Text without any width can't be divided into lines. */
function hasWidth({ model, columnRecords }: SheetGridView, row: number, column: number): boolean {
  const { c1, c2 } = model.getMergedArea(row, column) ?? { c1: column, c2: column }
  return columnRecords.left(c2 + 1) > columnRecords.left(c1)
}

function measureFormat(view: SheetGridView, format: Readonly<CellFormat>): FormatHeight {
  const isTurned = (format.align?.textRotation ?? 0) !== 0
  return { ...measureFont(view, format.font, format), needsLayout: isTurned || wrapsText(format) }
}

function measureFont(
  view: SheetGridView,
  font: Readonly<CellFont> | undefined,
  { align }: Readonly<CellFormat>,
): FormatHeight {
  if (font === undefined || font === DefaultStyles.font) return { needsLayout: false, height: 0, descent: 0 }
  const { height, ascent } = view.textMeasurer.lineSizesOf(shownFont(font))
  const isAtBottom = (align?.vertical ?? VerticalAlign.bottom) === VerticalAlign.bottom
  return { needsLayout: false, height, descent: isAtBottom ? height - ascent : 0 }
}

/** Returns the height of the box around a text, which can be rotated. */
function turnedHeight({ pixelRatio, bookView }: SheetGridView, { angle, layout, metrics }: ShownText): number {
  if (angle === 0) return metrics.height
  const radians = (Math.abs(angle) * Math.PI) / 180
  const width = layout.layoutWidths.reduce((sum, part) => sum + part, 0) * pixelRatio
  const margins = 2 * bookView.cellPadding * pixelRatio
  return width * Math.sin(radians) + metrics.height * Math.cos(radians) + margins
}
