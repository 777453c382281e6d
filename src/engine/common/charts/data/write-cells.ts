/** Writes the data of a chart into the cells of a workbook. */
import { ReferenceParser, splitReferences } from '../../../cell/formula/text/reference-parser'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { insertSheet } from '../../../cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { CellValue, CellValueData, emptyValue } from '../../../cell/model/cells/cell-value'
import { setValueData } from '../../../cell/model/cells/cell-values'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import type { Range } from '../../../cell/model/range/range'
import type { Workbook } from '../../../cell/model/workbook'
import { Worksheet } from '../../../cell/model/worksheet'
import type { CChartDrawing } from '../model/chart-drawing'
import { type ChartReference, referencesOf } from '../model/data/chart-references'
import { type CategoryCache, NumberCache, TextCache } from '../model/data/value-cache'
import { skipsHidden, withoutParentheses } from './cell-references'

/**
 * Writes all data of a chart into the cells to which it refers. Numbers come first, because a label that is linked to
 * the cell of a number would otherwise put its text there.
 */
export function writeData(workbook: Workbook, chart: CChartDrawing, writePoint: WritePoint): void {
  const references = referencesOf(chart)
  const areNumbers = ({ cache }: ChartReference): boolean => cache instanceof NumberCache
  const ordered = [...references.filter(areNumbers), ...references.filter(each => !areNumbers(each))]
  for (const { text, role, cache } of ordered) {
    // The name of a series is shown even if its cells are hidden.
    if (cache) writeCells(workbook, text, cache, { writePoint, leavesOutHidden: skipsHidden(chart) && role !== 'name' })
  }
}

type WritePoint = (sheet: Worksheet, row: number, column: number, cache: NumberCache | TextCache, index: number) => void

interface WriteOptions {
  readonly writePoint: WritePoint
  /** Whether hidden cells are skipped, because the chart has no points for them. */
  readonly leavesOutHidden: boolean
}

/** Writes the data of one reference, `text`, into its cells. */
function writeCells(workbook: Workbook, text: string, cache: CategoryCache, options: WriteOptions): void {
  let next = 0
  const ranges = splitReferences(withoutParentheses(text)).flatMap(part => findOrAddCells(workbook, part.trim()))
  for (const { sheet, rectangle } of ranges) {
    if (cache instanceof NumberCache || cache instanceof TextCache) {
      next = writeRange(sheet, rectangle, cache, next, options)
      continue
    }
    const { c1, r1, c2, r2, width, height } = rectangle
    const areColumns = width === cache.length || height !== cache.length
    // A damaged file can have more levels than its reference has columns.
    cache.slice(0, areColumns ? width : height).forEach((level, depth) => {
      const line = areColumns
        ? new CellRectangle(c2 - depth, r1, c2 - depth, r2)
        : new CellRectangle(c1, r2 - depth, c2, r2 - depth)
      writeRange(sheet, line, level, 0, options)
    })
  }
}

/** Returns the cells of a reference or a defined name. Adds the sheet of a reference if it is missing. */
function findOrAddCells(workbook: Workbook, text: string): readonly Range[] {
  const { first: name = '', range } = ReferenceParser.parseSheetRange(text) ?? {}
  if (range && name !== '') {
    return [findOrAddSheet(workbook, name).getRangeByIndexes(range.r1, range.c1, range.r2, range.c2)]
  }
  const [sheet] = workbook.sheets
  return sheet ? getRangesOfReference(text, sheet, { isFormula: true }) : []
}

/**
 * Writes points into a range, row by row. `next` is the index of the first one. Returns the index after the last one.
 */
function writeRange(
  sheet: Worksheet,
  { c1, r1, width, height }: CellRectangle,
  cache: NumberCache | TextCache,
  next: number,
  { writePoint, leavesOutHidden }: WriteOptions,
): number {
  let index = next
  // Whole columns have more cells than the series has points.
  for (let i = 0; i < width * height && index < cache.count; i++) {
    const [row, column] = [r1 + Math.floor(i / width), c1 + (i % width)]
    if (leavesOutHidden && (sheet.isRowHidden(row) || sheet.isColumnHidden(column))) continue
    writePoint(sheet, row, column, cache, index++)
  }
  return index
}

export function findOrAddSheet(workbook: Workbook, name: string): Worksheet {
  const known = workbook.sheets.find(sheet => sheet.name.toLowerCase() === name.toLowerCase())
  if (known) return known
  const sheet = new Worksheet(workbook, workbook.sheets.length)
  sheet.name = name
  insertSheet(workbook, sheet)
  return sheet
}

const cellValueOf = (value: number | string): CellValue =>
  typeof value === 'number' ? CellValue.number(value) : CellValue.text(value)

/** Writes one point into its cell, unless the cell already has a value. */
export function writeIntoEmptyCell(
  sheet: Worksheet,
  row: number,
  column: number,
  cache: NumberCache | TextCache,
  index: number,
): void {
  const value = cache.at(index)
  if (value === undefined || sheet.visitCell(row, column, cell => cell && !cell.isEmpty())) return
  sheet.changeCell(row, column, cell => setValueData(cell, new CellValueData(cellValueOf(value))))
  const formatCode = cache instanceof NumberCache ? cache.formatAt(index) : undefined
  if (formatCode && formatCode !== 'General') sheet.getRangeByIndexes(row, column).setNumberFormat(formatCode)
}

/**
 * Writes one point into its cell, unless the cell already shows the same value. A formula with the right result is
 * kept.
 */
export function replaceDifferentValue(
  sheet: Worksheet,
  row: number,
  column: number,
  cache: NumberCache | TextCache,
  index: number,
): void {
  const value = cache.at(index)
  const isSame = sheet.visitCell(row, column, cell => {
    if (!cell || cell.isEmpty()) return value === undefined
    return cache instanceof NumberCache ? cell.number === value : displayedText(cell) === value
  })
  if (isSame) return
  const next = value === undefined ? emptyValue : cellValueOf(value)
  sheet.changeCell(row, column, cell => setValueData(cell, new CellValueData(next)))
}
