/**
 * Creates and updates the workbook inside a chart whose cells are not in the document. Other programs use it to edit
 * the chart's data.
 */
import '../../../cell/model/registrations'
import { ReferenceParser, splitReferences } from '../../../cell/formula/text/reference-parser'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { CellValue, CellValueData, emptyValue } from '../../../cell/model/cells/cell-value'
import { setValueData } from '../../../cell/model/cells/cell-values'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { insertSheet } from '../../../cell/model/book/workbook-sheets'
import { Workbook } from '../../../cell/model/workbook'
import { Worksheet } from '../../../cell/model/worksheet'
import { withoutWaiting } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { isPackage } from '../../binary/charts/external-data'
import '../../binary/xlsy/registrations'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/chart-references'
import { type CategoryCache, NumberCache, TextCache } from '../model/value-cache'
import { withoutParentheses } from './cell-references'

/** Returns a new workbook with the chart's data, as a payload. Undefined if the chart refers to no cells. */
export function buildTemporaryWorkbook(chart: CChartDrawing): Uint8Array | undefined {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook()
    workbook.history.withoutRecording(() => {
      for (const { text, cache } of referencesOf(chart)) if (cache) writeCells(workbook, text, cache, writeNew)
    })
    return workbook.sheets.length > 0 ? new XlsyFileWriter(workbook).write({ form: 'raw' }) : undefined
  })
}

/**
 * Writes the chart's current data into the workbook inside the chart, and keeps everything else in it. Must be called
 * within an undo step. A package of another program isn't changed. A damaged workbook is removed, so that the next save
 * creates a new one from the chart's data.
 */
export function updateOwnWorkbook(chart: CChartDrawing): void {
  const { workbookData } = chart.chartSpace
  if (!workbookData?.length || isPackage(workbookData)) return
  const defaults = { ...DefaultStyles }
  let changed: Uint8Array | undefined
  try {
    const workbook = new Workbook()
    withoutWaiting(() => new XlsyFileReader().read(workbookData, workbook))
    objectRegistry.whileLoading(() =>
      workbook.history.withoutRecording(() => {
        for (const { text, cache } of referencesOf(chart)) if (cache) writeCells(workbook, text, cache, writeOther)
        workbook.dependencyGraph.calculateNow()
      }),
    )
    changed = new XlsyFileWriter(workbook).write({ form: 'raw' })
  } catch {
    changed = undefined
  } finally {
    Object.assign(DefaultStyles, defaults)
  }
  chartFields.workbookData.set(chart, changed)
}

type WritePoint = (sheet: Worksheet, row: number, column: number, cache: NumberCache | TextCache, index: number) => void

function writeCells(workbook: Workbook, text: string, cache: CategoryCache, writePoint: WritePoint): void {
  let index = 0
  for (const part of splitReferences(withoutParentheses(text))) {
    const { first: name = '', range } = ReferenceParser.parseSheetRange(part.trim()) ?? {}
    if (!range || name === '') continue
    const sheet = findOrAddSheet(workbook, name)
    const isLevels = !(cache instanceof NumberCache || cache instanceof TextCache)
    if (!isLevels) {
      // Whole columns have more cells than the series has points.
      for (let i = 0; i < range.width * range.height && index < cache.count; i++, index++) {
        writePoint(sheet, range.r1 + Math.floor(i / range.width), range.c1 + (i % range.width), cache, index)
      }
      continue
    }
    const areColumns = range.width === cache.length || range.height !== cache.length
    // A damaged file can have more levels than its reference has columns.
    cache.slice(0, areColumns ? range.width : range.height).forEach((level, place) => {
      for (let point = 0; point < level.count; point++) {
        if (areColumns) writePoint(sheet, range.r1 + point, range.c2 - place, level, point)
        else writePoint(sheet, range.r2 - place, range.c1 + point, level, point)
      }
    })
  }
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
function writeNew(sheet: Worksheet, row: number, column: number, cache: NumberCache | TextCache, index: number): void {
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
function writeOther(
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
