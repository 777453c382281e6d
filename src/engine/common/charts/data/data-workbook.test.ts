/*
 * Checks the workbooks that are created for charts whose data has no cells in the document. Most
 * tests create a chart from values, build its workbook, and compare the cells in it as short
 * texts. Some then store the workbook in the chart and edit a point, because an edit writes to
 * these bytes and can change what the chart shows.
 */
import { beforeEach, expect, test } from 'vitest'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { setColumnsHidden } from '../../../cell/model/lines/sheet-sizes'
import { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { resetEngine } from '../../base/reset-engine'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { chartFields } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { createChartFromValues } from '../model/data/chart-from-values'
import { referencesOf } from '../model/data/chart-references'
import { TextCache } from '../model/data/value-cache'
import { getPointLabel } from '../model/labels/label-operations'
import { dataLabelFields } from '../model/parts/data-labels'
import { CDataSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { CLabelText } from '../model/parts/text-part'
import { ChartType } from '../model/types/chart-type'
import './cell-source'
import { buildTemporaryWorkbook } from './data-workbook'
import { putCategory, putNumber } from './own-data'

beforeEach(resetEngine)

/**
 * Lists the existing cells of each sheet with their displayed texts, so number formats are
 * compared as well. Cells outside A1:E9 are left out, and five column letters are enough for that
 * reason.
 */
function cellsIn(bytes: Uint8Array): readonly string[] {
  const workbook = new Workbook()
  new XlsyFileReader('data').read(bytes, workbook)
  return workbook.sheets.map(sheet => {
    const texts: string[] = []
    sheet.visitExistingCells(sheet.getRangeByAddress('A1:E9')!.rectangle, (cell, row, column) => {
      texts.push(`${'ABCDE'[column]}${row + 1}=${displayedText(cell)}`)
    })
    return `${sheet.name}: ${texts.join(' ')}`
  })
}

test('the data of a chart is written to a new workbook, into the cells that the chart refers to', () => {
  const values = [
    [1, 2],
    [3, undefined],
  ]
  const chartData = { names: ['A', 'B'], categories: ['x', 'y'], values, formats: ['0.0', undefined] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, ...chartData })!
  // Moves the values of series B to two single cells on different sheets. The comma in the sheet
  // name is inside quotes, so it must not be taken for the one that separates the two references.
  referencesOf(chart)
    .find(({ text }) => text.endsWith('$B$3:$C$3'))!
    .setText("('My, data'!$A$1,Sheet1!$D$4)")
  // The first series shows its format 0.0. The second point of series B is undefined, so Sheet1!D4
  // gets no cell, and B3 and C3 stay empty because nothing refers to them now.
  expect(cellsIn(buildTemporaryWorkbook(chart)!)).toEqual([
    'Sheet1: B1=x C1=y A2=A B2=1.0 C2=2.0 A3=B',
    'My, data: A1=3',
  ])
})

test('hidden columns stay hidden in the workbook of a copied chart, and its numbers stay in their cells', () => {
  const { sheets, history } = testWorkbook({ Sheet1: ['|x|y|z', 'A|1|2|3'] })
  const [sheet] = sheets
  const chartData = { names: ['A'], categories: ['x', 'y', 'z'], values: [[1, 2, 3]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, ...chartData })!
  history.runAction(0, () => void insertDrawingIntoSheet(sheet!, chart))
  // Column indexes start at 0, so this is column C with the category y and the number 2.
  setColumnsHidden(sheet!, true, 2)
  const data = buildTemporaryWorkbook(chart)!
  expect(cellsIn(data)).toEqual(['Sheet1: B1=x D1=z A2=A B2=1 D2=3'])
  const copy = chart.copy()
  chartFields.workbookData.set(copy, data)
  // Point 1 is now the second visible one, which is z in D2. If column C were not hidden in the
  // workbook too, the number would belong in C2.
  putNumber(copy, 0, 1, '9')
  expect(cellsIn(copy.chartSpace.workbookData!)).toEqual(['Sheet1: B1=x D1=z A2=A B2=1 D2=9'])
})

test('a number stays one in a new workbook if a label of an earlier series is linked to its cell', () => {
  const values = [[1], [2]]
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, names: ['A', 'B'], values })!
  const [first, second] = seriesInOrder(chart.plotArea)
  // The label's text and the number 2 of the second series now share a cell. Only empty cells are
  // filled when the workbook is created, so whichever is written first decides whether the cell
  // has a text or a number.
  const strRef = new CDataSource({ f: second!.values!.f!, cache: TextCache.of('2') })
  dataLabelFields.tx.set(getPointLabel(first!, 0), new CLabelText({ strRef }))
  chartFields.workbookData.set(chart, buildTemporaryWorkbook(chart))
  putNumber(chart, 0, 0, '3')
  // The second series was not edited, but it must still have a number after the first one has
  // changed.
  expect([first, second].map(series => series?.values?.numbers?.at(0))).toEqual([3, 2])
})

test('x values instead of names in two levels leave these names in the workbook', () => {
  const values = [[3, 5]]
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.scatter, names: ['A'], values })!
  const [series] = seriesInOrder(chart.plotArea)
  // Two levels with two texts each fill the four cells of D1:E2.
  const cache = [TextCache.of('x', 'y'), TextCache.of('Old', 'New')]
  seriesFields.xVal.set(series!, new CDataSource({ f: 'Sheet1!$D$1:$E$2', cache }))
  chartFields.workbookData.set(chart, buildTemporaryWorkbook(chart))
  const before = cellsIn(chart.chartSpace.workbookData!)
  putCategory(chart, 1, '0.5')
  // The first point had a name and no number, so it gets its position, 1, as x value.
  expect([...series!.categories!.numbers!.values]).toEqual([1, 0.5])
  expect(cellsIn(chart.chartSpace.workbookData!)).toEqual(before)
})
