/** The workbook inside of a chart that shows nobody's cells: other programs edit its numbers there. */
import '../../../cell/model/registrations'
import { ReferenceParser, splitReferences } from '../../../cell/formula/text/reference-parser'
import { CellValue } from '../../../cell/model/cells/cell-value'
import { insertSheet } from '../../../cell/model/book/workbook-sheets'
import { Workbook } from '../../../cell/model/workbook'
import { Worksheet } from '../../../cell/model/worksheet'
import { objectRegistry } from '../../base/object-registry'
import '../../binary/xlsy/registrations'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import type { CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/chart-references'
import { type CategoryCache, NumberCache, TextCache } from '../model/value-cache'
import { withoutParentheses } from './cell-references'

/** In its stored form, made of what the chart shows. Undefined when that has no places on any sheet. */
export function buildTemporaryWorkbook(chart: CChartDrawing): Uint8Array | undefined {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook()
    workbook.history.withoutRecording(() => {
      for (const { text, cache } of referencesOf(chart)) if (cache) writeCells(workbook, text, cache)
    })
    return workbook.sheets.length > 0 ? new XlsyFileWriter(workbook).write() : undefined
  })
}

/** Of two values for a cell, the first stands. */
function writeCells(workbook: Workbook, text: string, cache: CategoryCache): void {
  let index = 0
  for (const part of splitReferences(withoutParentheses(text))) {
    const { first: name = '', range } = ReferenceParser.parseSheetRange(part.trim()) ?? {}
    if (!range || name === '') continue
    const sheet = findOrAddSheet(workbook, name)
    const isLevels = !(cache instanceof NumberCache || cache instanceof TextCache)
    const areColumns = range.width <= range.height
    const count = isLevels ? 0 : cache.count
    // Whole columns have more cells than points.
    for (let i = 0; i < range.width * range.height && index < count; i++, index++) {
      const [row, column] = [range.r1 + Math.floor(i / range.width), range.c1 + (i % range.width)]
      writePoint(sheet, row, column, cache, index)
    }
    if (!isLevels) continue
    cache.forEach((level, place) => {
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

function writePoint(sheet: Worksheet, row: number, column: number, cache: CategoryCache, index: number): void {
  if (!(cache instanceof NumberCache || cache instanceof TextCache)) return
  const value = cache.at(index)
  if (value === undefined || sheet.visitCell(row, column, cell => cell !== undefined)) return
  sheet.changeCell(row, column, cell => {
    cell.value = typeof value === 'number' ? CellValue.number(value) : CellValue.text(value)
  })
  const formatCode = cache instanceof NumberCache ? cache.formatAt(index) : undefined
  if (formatCode && formatCode !== 'General') sheet.getRangeByIndexes(row, column).setNumberFormat(formatCode)
}
