import { useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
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
  })
  return workbook
}

function typeRow(_sheet: Worksheet, _row: number, _texts: readonly string[]): void {
  throw new Error('Sheets have no cells yet')
}

/** All that a workbook holds, as a text: equal for equal workbooks. Whoever stores something new adds it here. */
export function describeWorkbook(workbook: Workbook): string {
  return workbook.sheets.map(sheet => describeSheet(sheet).join('\n')).join('\n\n')
}

function describeSheet(sheet: Worksheet): string[] {
  const { name, id, isHidden, workbook } = sheet
  return [`${name} #${id}${isHidden ? ' hidden' : ''}${sheet === workbook.activeSheet ? ' active' : ''}`]
}
