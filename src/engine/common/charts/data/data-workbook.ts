/**
 * Creates and updates the workbook inside a chart whose cells are not in the document. Other programs use it to edit
 * the chart's data.
 */
import '../../../cell/model/registrations'
import { ReferenceParser, splitReferences } from '../../../cell/formula/text/reference-parser'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { CellValue, CellValueData, emptyValue } from '../../../cell/model/cells/cell-value'
import { setValueData } from '../../../cell/model/cells/cell-values'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { setColumnsHidden, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { insertSheet } from '../../../cell/model/book/workbook-sheets'
import type { Range } from '../../../cell/model/range/range'
import { Workbook } from '../../../cell/model/workbook'
import { Worksheet } from '../../../cell/model/worksheet'
import { withoutWaiting } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { isPackage } from '../../binary/charts/external-data'
import '../../binary/xlsy/registrations'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import { linesInRuns } from '../../clipboard/copied-grid'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { type ChartReference, referencesOf } from '../model/data/chart-references'
import { type CategoryCache, levelsOf, NumberCache, TextCache } from '../model/data/value-cache'
import { readReference, skipsHidden, withoutParentheses } from './cell-references'
import { sheetOf } from './followed-cells'
import { refreshData } from './linked-workbook'
import { filledPart } from './range-grid'

/**
 * Returns a new workbook with the chart's data, as a payload. Rows and columns that the chart leaves out, because they
 * are hidden, are hidden there too. Undefined if the chart refers to no cells.
 */
export function buildTemporaryWorkbook(chart: CChartDrawing): Uint8Array | undefined {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook()
    workbook.history.withoutRecording(() => {
      hideLines(workbook, chart)
      writeData(workbook, chart, writeIntoEmptyCell)
    })
    return workbook.sheets.length > 0 ? new XlsyFileWriter(workbook).write({ form: 'raw' }) : undefined
  })
}

/**
 * Reads data that the chart has no copy of from the workbook inside the chart, without recording this. Does nothing if
 * that workbook is damaged.
 */
export function readOwnWorkbook(chart: CChartDrawing): void {
  const workbook = new Workbook()
  try {
    new XlsyFileReader('data').read(chart.chartSpace.workbookData ?? new Uint8Array(), workbook)
  } catch {
    return
  }
  const [sheet] = workbook.sheets
  for (const reference of referencesOf(chart)) {
    const { text, role, cache } = reference
    if (sheet && !cache) reference.putCache(readReference(sheet, text, role, skipsHidden(chart)))
  }
}

/**
 * Writes changed points into the workbook inside the chart, and updates the chart from the formulas there. `after` is
 * data that the chart now has instead of `before`. Must be called within an undo step. A package of another program
 * isn't changed. A damaged workbook is removed, so that the next save creates a new one from the chart's data.
 */
export function updateOwnWorkbook(chart: CChartDrawing, before: CategoryCache | undefined, after: CategoryCache): void {
  const { workbookData } = chart.chartSpace
  if (!workbookData?.length || isPackage(workbookData)) return
  // Reading a workbook replaces the default styles of the open one.
  const defaults = { ...DefaultStyles }
  const earlier = before ? levelsOf(before) : []
  const changed = new Map(levelsOf(after).map((level, depth) => [level, earlier[depth]]))
  let written: Uint8Array | undefined
  try {
    const workbook = new Workbook()
    withoutWaiting(() => new XlsyFileReader().read(workbookData, workbook))
    objectRegistry.whileLoading(() =>
      workbook.history.withoutRecording(() => {
        // The chart would otherwise lose data whose cells are missing.
        writeData(workbook, chart, writeIntoEmptyCell)
        writeData(workbook, chart, (sheet, row, column, cache, index) => {
          const isChanged = changed.has(cache) && changed.get(cache)?.at(index) !== cache.at(index)
          if (isChanged) replaceDifferentValue(sheet, row, column, cache, index)
        })
        workbook.dependencyGraph.calculateNow()
      }),
    )
    refreshData(chart, workbook)
    written = new XlsyFileWriter(workbook).write({ form: 'raw' })
  } catch {
    written = undefined
  } finally {
    Object.assign(DefaultStyles, defaults)
  }
  chartFields.workbookData.set(chart, written)
}

/** Hides the same rows and columns as on the sheets that the chart shows. Does nothing for a chart without a sheet. */
function hideLines(workbook: Workbook, chart: CChartDrawing): void {
  const shownSheet = sheetOf(chart)
  if (!shownSheet || !skipsHidden(chart)) return
  for (const { text } of referencesOf(chart)) {
    for (const { sheet, rectangle } of getRangesOfReference(text, shownSheet, { resolvesNames: false })) {
      const { r1, c1, r2, c2 } = filledPart(sheet, rectangle)
      if (sheet.countHiddenRows(r1, r2 + 1) + sheet.countHiddenColumns(c1, c2 + 1) === 0) continue
      const copy = findOrAddSheet(workbook, sheet.name)
      const rows = linesBetween(r1, r2).filter(row => sheet.isRowHidden(row))
      const columns = linesBetween(c1, c2).filter(column => sheet.isColumnHidden(column))
      for (const [first, last] of linesInRuns(rows)) setRowsHidden(copy, true, first, last)
      for (const [first, last] of linesInRuns(columns)) setColumnsHidden(copy, true, first, last)
    }
  }
}

const linesBetween = (first: number, last: number): readonly number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index)

/**
 * Writes all data of a chart into the cells to which it refers. Numbers come first, because a label that is linked to
 * the cell of a number would otherwise put its text there.
 */
function writeData(workbook: Workbook, chart: CChartDrawing, writePoint: WritePoint): void {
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

function findOrAddSheet(workbook: Workbook, name: string): Worksheet {
  const known = workbook.sheets.find(sheet => sheet.name.toLowerCase() === name.toLowerCase())
  if (known) return known
  const sheet = new Worksheet(workbook, workbook.sheets.length)
  sheet.name = name
  insertSheet(workbook, sheet)
  return sheet
}

/** Writes one point into its cell, unless the cell already has a value. */
function writeIntoEmptyCell(
  sheet: Worksheet,
  row: number,
  column: number,
  cache: NumberCache | TextCache,
  index: number,
): void {
  const value = cache.at(index)
  if (value === undefined || sheet.visitCell(row, column, cell => cell !== undefined)) return
  sheet.changeCell(row, column, cell => {
    cell.value = typeof value === 'number' ? CellValue.number(value) : CellValue.text(value)
  })
  const formatCode = cache instanceof NumberCache ? cache.formatAt(index) : undefined
  if (formatCode && formatCode !== 'General') sheet.getRangeByIndexes(row, column).setNumberFormat(formatCode)
}

/**
 * Writes one point into its cell, unless the cell already shows the same value. A formula with the right result is
 * kept.
 */
function replaceDifferentValue(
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
  const next =
    value === undefined ? emptyValue : typeof value === 'number' ? CellValue.number(value) : CellValue.text(value)
  sheet.changeCell(row, column, cell => setValueData(cell, new CellValueData(next)))
}
