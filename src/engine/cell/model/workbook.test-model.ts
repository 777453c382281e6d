/*
 * Builds workbooks from short texts and turns workbooks back into text, so that tests can compare
 * whole states as strings. Building types the texts into cells sheet by sheet and calculates once
 * at the end. Describing goes through the sheets, the defined names and the settings of the book.
 * Unset fields are left out on the way, so a field that is false or zero reads like one that is
 * missing.
 */
import { useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import type { FieldRecord } from '../../common/base/records/records'
import { CellRectangle, wholeSheet } from './cell-rectangle'
import type { Cell } from './cells/cell'
import { CellValueType } from './cells/cell-access'
import { getValueData } from './cells/cell-changes'
import { setTypedText } from './cells/cell-values'
import { defaultPageOptions } from './page/page-options'
import './registrations'
import { SheetRow } from './lines/rows-columns'
import { Workbook } from './workbook'
import { insertSheet } from './book/workbook-sheets'
import { Worksheet } from './worksheet'

/**
 * Creates a workbook with these sheets, as if it had just been opened. Each text is a row with "|" between the cells:
 * `testWorkbook({ Sheet1: ['1 | =A1*2'] })`.
 */
export function testWorkbook(sheets: Readonly<Record<string, readonly string[]>> = { Sheet1: [] }): Workbook {
  const workbook = new Workbook()
  useHistory(workbook.history)
  workbook.eventBus.handle('hasView', () => true)
  objectRegistry.whileLoading(() => {
    for (const [name, rows] of Object.entries(sheets)) {
      const sheet = new Worksheet(workbook, workbook.sheets.length)
      sheet.name = name
      insertSheet(workbook, sheet)
      rows.forEach((row, index) => typeRow(sheet, index, row.split('|')))
    }
    // Waits until all sheets are there, because a formula may read a sheet that comes later in the
    // list, as =Sums!A1 does when Data is typed first.
    workbook.dependencyGraph.recalculate()
  })
  return workbook
}

function typeRow(sheet: Worksheet, row: number, texts: readonly string[]): void {
  texts.forEach((text, column) => {
    // Blank pieces create no cell but keep their column: '1 | | 3' fills A1 and C1.
    if (text.trim() !== '') sheet.changeCell(row, column, cell => setTypedText(cell, text.trim()))
  })
}

/**
 * Returns the whole contents of a workbook as text, which is equal for equal workbooks. Everything new that a workbook
 * stores has to be added here.
 */
export function describeWorkbook(workbook: Workbook): string {
  const names = workbook.dependencyGraph.names.all().map(({ name, sheetId = '', reference, isHidden }) => {
    return `${name} ${sheetId} =${reference}${isHidden ? ' hidden' : ''}`
  })
  const settings = [workbook.calculationSettings, workbook.protection, ...workbook.slicerCaches].map(describeRecord)
  // Sheets stay in the order of their tabs, so a move shows in the text, while names are sorted
  // and may have been defined in any order.
  return [...workbook.sheets.map(describeSheet), names.sort(), settings].map(lines => lines.join('\n')).join('\n\n')
}

function describeSheet(sheet: Worksheet): string[] {
  const { name, id, isHidden, workbook } = sheet
  const lines = [`${name} #${id}${isHidden ? ' hidden' : ''}${sheet === workbook.activeSheet ? ' active' : ''}`]
  for (const settings of [sheet.view, sheet.properties, sheet.protection]) {
    if (describeRecord(settings)) lines.push(describeRecord(settings))
  }
  lines.push(...describeLines(sheet))
  // `void` drops the new length that push returns, so the visitor gets undefined from this
  // callback.
  sheet.visitExistingCells(wholeSheet, cell => void lines.push(describeCell(cell)))
  for (const pageBreak of [...sheet.rowBreaks.all, ...sheet.columnBreaks.all]) {
    lines.push(`break ${describeRecord(pageBreak)}`)
  }
  for (const rule of [...sheet.conditionalFormats, ...sheet.validations, ...sheet.namedViews]) {
    lines.push(`rule ${describeRecord(rule)}`)
  }
  for (const range of [...sheet.passwordRanges, ...sheet.userAccessRanges]) lines.push(describeRecord(range))
  for (const { id, name, cache = '', location } of sheet.pivotTables) {
    // A pivot table whose cache is not found still gets its line, with nothing after "of".
    const source = workbook.pivotCaches.get(cache)?.cacheSource?.worksheetSource
    lines.push(`pivot ${id} ${name} ${location?.ref?.toA1()} of ${describeRecord(source)}`)
  }
  for (const slicer of sheet.slicers) lines.push(`slicer ${describeRecord(slicer)}`)
  for (const range of sheet.watchedCells) lines.push(`watched ${range.toA1()}`)
  // Sorted because undo adds restored comments at the end.
  lines.push(...sheet.comments.map(comment => `comment ${describeRecord(comment)}`).sort())
  const elements: (Readonly<FieldRecord> | undefined)[] = [
    ...sheet.tables,
    sheet.autoFilter,
    sheet.sortState,
    ...sheet.sparklineGroups,
  ]
  if (!sheet.pageOptions.isEqual(defaultPageOptions)) elements.push(sheet.pageOptions)
  // Elements that are undefined or have no set field give an empty text and add no line.
  for (const element of [...elements, sheet.headerFooter, ...sheet.headerFooterPictures]) {
    if (describeRecord(element)) lines.push(describeRecord(element))
  }
  for (const drawing of sheet.drawings.list) {
    lines.push(`drawing ${drawing.id} ${describeRecord(drawing.drawingBase?.coords)}`)
  }
  for (const { range } of sheet.merges.all()) lines.push(`merged ${range.toA1()}`)
  for (const { range, data } of sheet.hyperlinks.all()) lines.push(`link ${range.toA1()} ${describeRecord(data)}`)
  return lines
}

function describeLines({ allRows, allColumns, columns, rows }: Worksheet): string[] {
  const rowRecords = Array.from({ length: rows.lastRow + 1 }, (_, row) => rows.load(row))
  return [allRows, allColumns, ...columns, ...rowRecords].flatMap(line => {
    const props = line ? describeRecord(line.getProps()) : ''
    const format = line?.format ? `format ${line.format.id}` : ''
    // Lines with neither properties nor a format vanish, so a row that merely exists does not make
    // two workbooks differ. The properties already end with a space, hence none before the format.
    return props || format ? `${line instanceof SheetRow ? 'row' : 'column'} ${line!.index} ${props}${format}` : []
  })
}

function describeRecord(data: Readonly<FieldRecord> | undefined): string {
  // Drops false, 0, null and empty text: a record with bold=false and size=11 gives just "size=11"
  // and a space.
  const set = Object.entries(data?.toObject() ?? {}).filter(([, value]) => Boolean(value))
  return set.map(([name, value]) => `${name}=${JSON.stringify(value)} `).join('')
}

function describeCell(cell: Cell): string {
  const { row, column, formatId } = cell
  const { formula, arrayRange, isSpilling } = getValueData(cell)
  const { type, number, text, runs } = cell.value
  const runTexts = runs?.map(run => `${run.text}{${run.font?.getKey() ?? ''}}`)
  // The formula =Data!C1*2 in A1 with the value 6 gives "A1 =Data!C1*2 Number 6". The name of the
  // type is found by position, so the keys of CellValueType have to stand in the order of their
  // numbers, starting at 0.
  const parts = [
    new CellRectangle(column, row).toA1(),
    formula !== undefined && `=${formula}`,
    arrayRange && `in ${arrayRange.toA1()}`,
    formula !== undefined && cell.formula?.isCalculatedAlways && 'always',
    isSpilling && 'spilling',
    Object.keys(CellValueType)[type],
    JSON.stringify(number ?? text ?? runTexts),
    formatId > 0 && `format ${formatId}`,
  ]
  // Removes the parts that do not apply. A value of 0 or an empty text survives, because
  // JSON.stringify has already made a non-empty string of it.
  return parts.filter(Boolean).join(' ')
}
