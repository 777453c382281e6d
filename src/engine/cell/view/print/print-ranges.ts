/** Finds the printed cells of a sheet. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { styleCache } from '../../format/style-cache'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { CellRectangle } from '../../model/cell-rectangle'
import { hasContentAt, formatIdAt, textIdAt } from '../../model/cells/cell'
import { textOfRuns } from '../../model/cells/cell-value'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { showFormat } from '../sheet-painting/shown-format'
import { sheetLayers } from '../sheet-painting/sheet-layer'
import { overflowWidth } from '../sheet/text-overflow'
import type { PaperSheet } from './print-measure'

/**
 * Returns the ranges of the print area, each of which begins a page. Without a print area, it is one range from A1 to
 * the last visible content.
 */
export function printRangesOf(printedSheet: PaperSheet): readonly CellRectangle[] {
  const area = printAreaOf(printedSheet.model)
  if (area.length > 0) return endWithContents(printedSheet, area)
  const { row, column } = lastPrintedCell(printedSheet)
  return [new CellRectangle(0, 0, column, row)]
}

/** Shortens whole columns and rows so that they end with the last visible content of the sheet. */
export function endWithContents(printedSheet: PaperSheet, ranges: readonly CellRectangle[]): readonly CellRectangle[] {
  if (!ranges.some(isWholeLines)) return ranges
  const { row, column } = lastPrintedCell(printedSheet)
  return ranges.map(range => cutLines(range, row, column))
}

/**
 * Returns the ranges of the print area. The list is empty if there is none or if its name doesn't refer to cells of the
 * sheet.
 */
export function printAreaOf(sheet: Worksheet): readonly CellRectangle[] {
  const name = sheet.workbook.dependencyGraph.names.findIn('Print_Area', sheet.id)
  if (!name) return []
  return getRangesOfReference(name.reference, sheet).flatMap(range => (range.sheet === sheet ? range.rectangle : []))
}

function isWholeLines(range: CellRectangle): boolean {
  return range.getType() !== c_oZylSelectionType.RangeCells
}

function cutLines(range: CellRectangle, lastRow: number, lastColumn: number): CellRectangle {
  const { RangeCol, RangeRow, RangeCells } = c_oZylSelectionType
  const type = range.getType()
  if (type === RangeCells) return range
  const { c1, r1, c2, r2 } = range
  return new CellRectangle(
    c1,
    r1,
    type === RangeCol ? c2 : Math.max(c1, Math.min(c2, lastColumn)),
    type === RangeRow ? r2 : Math.max(r1, Math.min(r2, lastRow)),
  )
}

/**
 * Returns the last row and column with something to print: values, fills, borders, overflowing texts and drawings.
 * Formats of whole rows and columns don't count.
 */
function lastPrintedCell(printedSheet: PaperSheet): CellPosition {
  const { model, view } = printedSheet
  const { cellColumns, workbook } = model
  const isVisible: (boolean | undefined)[] = [false]
  const isFormatVisible = (id: number): boolean => {
    const format = styleCache.getFormat(id)
    if (!format) return false
    const { fill, start, top, end, bottom, diagonalDown, diagonalUp } = showFormat(format, workbook.theme)
    return (fill ?? start ?? top ?? end ?? bottom ?? diagonalDown ?? diagonalUp) !== undefined
  }
  let [row, column] = [0, 0]
  for (let at = cellColumns.length - 1; at >= 0; at--) {
    const store = cellColumns[at]
    // Until a cell is found, all cells of a column are checked. After that, only those below the last row so far are.
    for (let line = store?.lastRow ?? -1; store && line >= (column > 0 ? row + 1 : 0); line--) {
      const format = formatIdAt(store, line)
      if (!hasContentAt(store, line) && !(isVisible[format] ??= isFormatVisible(format))) continue
      row = Math.max(row, line)
      column = Math.max(column, at)
      break
    }
  }
  for (const { range } of model.merges.all()) {
    if (range.r1 > row || range.c1 > column) continue
    row = Math.max(row, range.r2)
    column = Math.max(column, range.c2)
  }
  column = Math.max(column, lastColumnOfTexts(printedSheet, row, column))
  // Layers need the positions of the rows for their last cell.
  printedSheet.offset(true, row + 1)
  for (const layer of sheetLayers) {
    const last = layer.lastCell?.(view)
    row = Math.max(row, last?.row ?? 0)
    column = Math.max(column, last?.column ?? 0)
  }
  return { row, column }
}

/** Largest number of long texts that are measured to find out how far they overflow. */
const mostTexts = 50
/** Largest number of rows in which overflowing texts are looked for. */
const mostRows = 65_536
/** Largest width of a letter in a usual font, as a multiple of the width of a digit. */
const widestLetter = 2

/** Returns the last column into which a text at the end of its row overflows. */
function lastColumnOfTexts({ model, view }: PaperSheet, lastRow: number, lastColumn: number): number {
  const { cellColumns, workbook } = model
  const isPassed = new Uint8Array(Math.min(lastRow + 1, mostRows))
  const end = view.columnLeft(lastColumn + 1)
  const texts: { row: number; column: number; beyond: number }[] = []
  for (let column = lastColumn; column >= 0; column--) {
    const store = cellColumns[column]
    if (!store) continue
    const room = end - view.columnLeft(column)
    for (let row = store.firstRow; row <= Math.min(store.lastRow, isPassed.length - 1); row++) {
      if (isPassed[row] || !hasContentAt(store, row)) continue
      isPassed[row] = 1
      const id = textIdAt(store, row)
      if (id === 0) continue
      const shared = workbook.sharedStrings.get(id) ?? ''
      const { length } = typeof shared === 'string' ? shared : textOfRuns(shared)
      const beyond = length * widestLetter * workbook.maxDigitWidth - room
      if (beyond > 0) texts.push({ row, column, beyond })
    }
  }
  texts.sort((one, other) => other.beyond - one.beyond)
  let last = lastColumn
  for (const { row, column } of texts.slice(0, mostTexts)) {
    const { text } = view.cellCache.get(row, column)
    if (!text?.mayOverflow) continue
    const { right } = overflowWidth(view, column, row, text.align, text.metrics.width + text.indent)
    last = Math.max(last, column + right)
  }
  return last
}
