import { beforeEach, expect, test } from 'vitest'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { Workbook } from '../../../cell/model/workbook'
import { resetEngine } from '../../base/reset-engine'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { createChartFromValues } from '../model/chart-from-values'
import { referencesOf } from '../model/chart-references'
import { ChartType } from '../model/chart-type'
import { buildTemporaryWorkbook } from './data-workbook'

beforeEach(resetEngine)

test('the data of a chart is written to a new workbook, into the cells that the chart refers to', () => {
  const values = [
    [1, 2],
    [3, undefined],
  ]
  const given = { names: ['A', 'B'], categories: ['x', 'y'], values, formats: ['0.0', undefined] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, ...given })!
  referencesOf(chart)
    .find(({ text }) => text.endsWith('$B$3:$C$3'))!
    .setText("('My, data'!$A$1,Sheet1!$D$4)")
  const workbook = new Workbook()
  new XlsyFileReader('data').read(buildTemporaryWorkbook(chart)!, workbook)
  const cells = workbook.sheets.map(sheet => {
    const texts: string[] = []
    sheet.visitExistingCells(sheet.getRangeByAddress('A1:E9')!.rectangle, (cell, row, column) => {
      texts.push(`${'ABCDE'[column]}${row + 1}=${displayedText(cell)}`)
    })
    return `${sheet.name}: ${texts.join(' ')}`
  })
  expect(cells).toEqual(['Sheet1: B1=x C1=y A2=A B2=1.0 C2=2.0 A3=B', 'My, data: A1=3'])
})
