import { useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { CellRectangle, wholeSheet } from './cell-rectangle'
import type { Cell } from './cells/cell'
import { CellValueType } from './cells/cell-access'
import { getValueData } from './cells/cell-changes'
import { setTypedText } from './cells/cell-values'
import './registrations'
import { Workbook } from './workbook'
import { insertSheet } from './workbook-sheets'
import { Worksheet } from './worksheet'

/**
 * A workbook with these sheets, as if it had just been opened. Each text is a row, in which "|" stands between the cells:
 * `testWorkbook({ Sheet1: ['1 | =A1*2'] })`.
 */
export function testWorkbook(sheets: Readonly<Record<string, readonly string[]>> = { Sheet1: [] }): Workbook {
  const workbook = new Workbook()
  useHistory(workbook.history)
  objectRegistry.whileLoading(() => {
    for (const [name, rows] of Object.entries(sheets)) {
      const sheet = new Worksheet(workbook, workbook.sheets.length)
      sheet.name = name
      insertSheet(workbook, sheet)
      rows.forEach((row, index) => typeRow(sheet, index, row.split('|')))
    }
    workbook.dependencyGraph.recalculate()
  })
  return workbook
}

function typeRow(sheet: Worksheet, row: number, texts: readonly string[]): void {
  texts.forEach((text, column) => {
    if (text.trim() !== '') sheet.changeCell(row, column, cell => setTypedText(cell, text.trim()))
  })
}

/** All that a workbook holds, as a text: equal for equal workbooks. Whoever stores something new adds it here. */
export function describeWorkbook(workbook: Workbook): string {
  const names = workbook.dependencyGraph.names.all().map(({ name, sheetId = '', reference, isHidden }) => {
    return `${name} ${sheetId} =${reference}${isHidden ? ' hidden' : ''}`
  })
  return [...workbook.sheets.map(describeSheet), names.sort()].map(lines => lines.join('\n')).join('\n\n')
}

function describeSheet(sheet: Worksheet): string[] {
  const { name, id, isHidden, workbook } = sheet
  const lines = [`${name} #${id}${isHidden ? ' hidden' : ''}${sheet === workbook.activeSheet ? ' active' : ''}`]
  sheet.visitExistingCells(wholeSheet, cell => void lines.push(describeCell(cell)))
  return lines
}

function describeCell(cell: Cell): string {
  const { row, column, formatId } = cell
  const { formula, arrayRange, isCalculatedAlways, isSpilling } = getValueData(cell)
  const { type, number, text, runs } = cell.value
  const runTexts = runs?.map(run => `${run.text}{${run.font?.getKey() ?? ''}}`)
  const parts = [
    new CellRectangle(column, row).toA1(),
    formula !== undefined && `=${formula}`,
    arrayRange && `in ${arrayRange.toA1()}`,
    isCalculatedAlways && 'always',
    isSpilling && 'spilling',
    Object.keys(CellValueType)[type],
    JSON.stringify(number ?? text ?? runTexts),
    formatId > 0 && `format ${formatId}`,
  ]
  return parts.filter(Boolean).join(' ')
}
