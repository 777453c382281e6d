/** Which cells of a sheet are printed. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { styleCache } from '../../format/style-cache'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { CellRectangle } from '../../model/cell-rectangle'
import { hasContentAt, formatIdAt, textIdAt } from '../../model/cells/cell'
import { textOfRuns } from '../../model/cells/cell-value'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { showFormat } from '../sheet-drawing/shown-format'
import { sheetLayers } from '../sheet-drawing/sheet-layer'
import { overflowWidth } from '../sheet/text-overflow'
import type { PaperSheet } from './print-measure'

/** The ranges of the print area, each of which begins a page; without one, all that the sheet shows from A1 on. */
export function printRangesOf(paper: PaperSheet): readonly CellRectangle[] {
  const area = printAreaOf(paper.model)
  if (area.length > 0) return endWithContents(paper, area)
  const { row, column } = lastPrintedCell(paper)
  return [new CellRectangle(0, 0, column, row)]
}

/** Whole columns and rows end with what the sheet shows. */
export function endWithContents(paper: PaperSheet, ranges: readonly CellRectangle[]): readonly CellRectangle[] {
  if (!ranges.some(isWholeLines)) return ranges
  const { row, column } = lastPrintedCell(paper)
  return ranges.map(range => cutLines(range, row, column))
}

/** None when the name is missing, or says something else than cells of the sheet. */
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

/** Values, fills and borders of cells count, and as far as texts and drawings reach. Formats of whole rows and columns don't. */
function lastPrintedCell(paper: PaperSheet): CellPosition {
  const { model, view } = paper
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
    // Until one is found, a column's every cell matters; then only those below the last row.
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
  column = Math.max(column, lastColumnOfTexts(paper, row, column))
  // What lies on cells asks where they are.
  paper.offset(true, row + 1)
  for (const layer of sheetLayers) {
    const last = layer.lastCell?.(view)
    row = Math.max(row, last?.row ?? 0)
    column = Math.max(column, last?.column ?? 0)
  }
  return { row, column }
}

/** So many of the longest texts are laid out, in so many rows. */
const mostTexts = 50
const mostRows = 65_536
/** No letter of a usual font is wider, in digits. */
const widestLetter = 2

/** Texts at the end of their rows run over the empty columns behind. */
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
