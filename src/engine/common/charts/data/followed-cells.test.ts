/*
 * Tests that charts placed on a sheet follow their cells through typing, formulas, formats, moved,
 * hidden or deleted lines, renamed or copied sheets and resized tables. Before each test a new
 * workbook and a line chart are built into the shared variables, and the chart's literal numbers
 * equal the results of the cells. A test then edits the workbook, usually as one history action
 * per step, and compares the chart's data or reference texts with the expected ones. Undo counts
 * depend on this: they must match the number of recorded actions since the state to be restored.
 * Comparing serialized bytes also proves that undo leaves no trace in the chart.
 */
import { beforeEach, expect, test } from 'vitest'
import { copyWorksheet, removeWorksheet } from '../../../cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { addFilterOrTable } from '../../../cell/model/filters/filter-creation'
import { resizeTable } from '../../../cell/model/filters/table-structure'
import { setColumnsHidden, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { insertDrawingIntoSheet, removeDrawingFromSheet } from '../../../cell/model/drawings/sheet-drawings'
import { setNumberFormat } from '../../../cell/model/range/range-format'
import { renameWorksheet } from '../../../cell/model/sheet-settings'
import { insertColumns, insertRows, removeColumns, removeRows } from '../../../cell/model/structure/insert-delete'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { resetEngine } from '../../base/reset-engine'
import type { CChartDrawing } from '../model/chart-drawing'
import { changeChartType } from '../model/types/change-type'
import { createChartFromValues } from '../model/data/chart-from-values'
import { referencesOf } from '../model/data/chart-references'
import { ChartType } from '../model/types/chart-type'
import { bytesOfChart, describeData } from '../model/charts.test-model'
import { NumberCache, TextCache } from '../model/data/value-cache'
import { labelOfPoint, linkedTextOf } from '../model/labels/label-text'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../model/parts/data-labels'
import { CDataSource } from '../model/parts/records'
import { CLabelText } from '../model/parts/text-part'
import { seriesFields } from '../model/parts/series'
import './cell-source'
import { findChartRange } from './chart-range'

/**
 * Assigned again before each test. The helpers below read these variables when they are called,
 * also for their default parameters, so they see the current workbook.
 */
let workbook: Workbook
let sheet: Worksheet
let chart: CChartDrawing

/** Creates a chart whose cells have years in the first row and a name at the start of each further row. */
beforeEach(() => {
  resetEngine()
  // D3 is a formula, so 3 in D2 gives the 6 that the chart gets as a literal below. A test that
  // changes D2 thereby also checks a cell that only changes by recalculation.
  workbook = testWorkbook({ Sheet1: ['|2024|2025|2026', 'North|1|2|3', 'South|4|5|=D2*2'], Other: ['7|8|9'] })
  sheet = workbook.sheets[0]!
  const values = [
    [1, 2, 3],
    [4, 5, 6],
  ]
  const categories = [2024, 2025, 2026]
  chart = createChartFromValues({
    width: 100,
    height: 50,
    type: ChartType.line,
    names: ['North', 'South'],
    categories,
    values,
  })!
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, chart))
})

/**
 * Each call is its own history action, so one undo takes back exactly one typed cell.
 */
const type = (address: string, text: string, on = sheet) =>
  workbook.history.runAction(0, () => void on.getRangeByAddress(address)!.setValueText(text))
const texts = (of = chart) => referencesOf(of).map(({ text }) => text)

test('a chart shows what is typed into its cells, also through formulas, and undo restores the old data', () => {
  const before = bytesOfChart(chart)
  // D2 becomes 30 and D3 follows as 30 * 2 = 60, so both series must change after a single edit.
  type('D2', '30')
  expect(describeData(chart)).toEqual(['North: 1 2 30', 'South: 4 5 60'])
  type('A2', 'East')
  // Text in a value cell counts as 0, whereas the empty cell of the next line is a gap, shown as
  // "-".
  type('B2', 'none')
  type('C2', '')
  expect(describeData(chart)).toEqual(['East: 0 - 30', 'South: 4 5 60'])
  for (let i = 0; i < 4; i++) workbook.history.undo()
  expect(describeData(chart)).toEqual(['North: 1 2 3', 'South: 4 5 6'])
  expect(bytesOfChart(chart)).toBe(before)
})

test('a chart uses the current number formats of its cells', () => {
  const formats = () =>
    referencesOf(chart).flatMap(({ cache }) => (cache instanceof NumberCache ? [cache.formatCode] : []))
  // The range covers the years and the values of North. Both series refer to the years, so three
  // of the four number caches get the format, and only the values of South in row 3 keep General.
  setNumberFormat(sheet.getRangeByAddress('B1:D2')!, '0.0 "kg"')
  expect(formats()).toEqual(['0.0 "kg"', '0.0 "kg"', '0.0 "kg"', 'General'])
  workbook.history.undo()
  expect(formats()).toEqual(Array(4).fill('General'))

  const { dependencyGraph, history } = workbook
  history.runAction(0, () => {
    dependencyGraph.editName(undefined, {
      name: 'North',
      reference: 'Sheet1!$B$2:$D$2',
      isTable: false,
      sheetId: undefined,
    })
    // Sales refers to North, which refers to B2:D2. The chart only knows the name Sales, so a
    // format change of the cells must reach it through both names.
    dependencyGraph.editName(undefined, { name: 'Sales', reference: 'North', isTable: false, sheetId: undefined })
    referencesOf(chart)
      .find(({ role }) => role === 'values')!
      .setText('[0]!Sales')
  })
  setNumberFormat(sheet.getRangeByAddress('C2')!, '0.0')
  setNumberFormat(sheet.getRangeByAddress('B2:D2')!, '0.00')
  expect(formats()).toContain('0.00')
})

test('a chart follows its cells when they move, and undo moves them back', () => {
  // The arguments are the first and last zero-based index, so two rows are inserted above and row
  // 3 becomes row 5. The next line inserts a single column before C, which stretches B:D to B:E
  // and leaves a gap in the data.
  insertRows(sheet, 0, 1)
  insertColumns(sheet, 2)
  expect(texts().slice(-1)).toEqual(['Sheet1!$B$5:$E$5'])
  expect(describeData(chart)).toEqual(['North: 1 - 2 3', 'South: 4 - 5 6'])
  type('C4', '10')
  expect(describeData(chart)).toEqual(['North: 1 10 2 3', 'South: 4 - 5 6'])
  // Takes back the typed cell, the inserted column and the inserted rows, in this order.
  for (let i = 0; i < 3; i++) workbook.history.undo()
  expect(texts().slice(-1)).toEqual(['Sheet1!$B$3:$D$3'])
  type('D2', '30')
  expect(describeData(chart)).toEqual(['North: 1 2 30', 'South: 4 5 60'])
})

test('references that other programs have written in another way mean the same cells', () => {
  const range = findChartRange(chart)
  expect(range).toEqual({ inColumns: false, text: 'Sheet1!$A$1:$D$3' })
  for (const reference of referencesOf(chart)) {
    // Turns Sheet1!$B$2:$D$2 into 'sheet1'!B2:D2, which differs in the dollar signs, the quotes
    // and the case of the sheet name.
    reference.setText(reference.text.replaceAll('$', '').replace('Sheet1', "'sheet1'"))
  }
  const [, second] = chart.plotArea!.plots[0]!.series
  // Without its own categories the second series must still yield the same chart range.
  seriesFields.cat.set(second!, undefined)
  expect(findChartRange(chart)).toEqual(range)
  insertRows(sheet, 0, 1)
  type('B4', '70')
  expect(describeData(chart)).toEqual(['North: 70 2 3', 'South: 4 5 6'])
})

test('a label that is linked to a cell shows the text of the cell', () => {
  const [series] = chart.plotArea!.plots[0]!.series
  // The cached text differs from the cell, which contains 7, so the first expectation can only
  // succeed if the cell was really read.
  const tx = new CLabelText({ strRef: new CDataSource({ f: 'Other!$A$1', cache: TextCache.of('old') }) })
  const label = new CDataLabel(new CDataLabelProps({ idx: 1, tx }))
  workbook.history.runAction(0, () =>
    seriesFields.dLbls.set(series!, new CDataLabels(new CDataLabelsProps({ dLbl: [label] }))),
  )
  const shown = () => linkedTextOf(labelOfPoint(series!, 1)?.ownLabel)
  expect(shown()).toBe('7')
  type('A1', 'best', workbook.sheets[1])
  expect(shown()).toBe('best')
})

test('series in neighbouring columns follow their own cells, in whichever order the chart shows them', () => {
  const values = referencesOf(chart).filter(({ role }) => role === 'values')
  const before = ['Sheet1!$B$2:$B$3', 'Sheet1!$C$2:$C$3']
  // Runs once with North on column B and South on column C, and once the other way round, because
  // the result must not depend on which reference is rewritten first.
  for (const order of [before, before.toReversed()]) {
    workbook.history.runAction(0, () => values.forEach((each, index) => each.setText(order[index])))
    // B moves to C while C moves to D. For a moment one reference can get the text that the other
    // has yet to lose, so the two must not be mixed up by their texts.
    insertColumns(sheet, 1)
    const shifted = { [before[0]!]: before[1], [before[1]!]: 'Sheet1!$D$2:$D$3' }
    expect(values.map(({ text }) => text)).toEqual(order.map(text => shifted[text]))
    workbook.history.undo()
    expect(values.map(({ text }) => text)).toEqual(order)
    // Deletes the cells of one series, while the other moves from C to B and so takes over the
    // text of the deleted one.
    removeColumns(sheet, 1)
    expect(texts().filter(text => text.endsWith('$3'))).toContain(before[0])
    workbook.history.undo()
    expect(values.map(({ text }) => text)).toEqual(order)
  }
})

test.each(['columnClustered', 'boxWhisker'] as const)(
  'a series of a chart of the type %s is removed when its cells are deleted',
  name => {
    changeChartType(chart.plotArea!, ChartType[name])
    type('B1', '2023')
    const before = bytesOfChart(chart)
    const { history } = workbook
    // Index 1 is the row of North, whose series disappears. The formula of South referred to the
    // deleted D2, so its last value becomes a gap.
    removeRows(sheet, 1)
    expect(describeData(chart)).toEqual(['South: 4 5 -'])
    // South has moved up to index 1. As the last series it is kept, but without values.
    removeRows(sheet, 1)
    expect(describeData(chart)).toEqual(['South: '])
    history.undo()
    history.undo()
    expect(bytesOfChart(chart)).toBe(before)
    history.redo()
    expect(describeData(chart)).toEqual(['South: 4 5 -'])
    history.undo()
    // Typing after undo, redo and undo shows that the restored series is connected to its cells
    // again and doesn't just have its old data.
    type('B2', '9')
    expect(describeData(chart)).toEqual(['North: 9 2 3', 'South: 4 5 6'])
  },
)

test('a chart leaves out hidden rows and columns until they are shown again', () => {
  // Index 2 is column C, so the values 2 and 5 are left out. Hiding row index 1 afterwards empties
  // North, but its series and name stay.
  setColumnsHidden(sheet, true, 2)
  expect(describeData(chart)).toEqual(['North: 1 3', 'South: 4 6'])
  setRowsHidden(sheet, true, 1)
  expect(describeData(chart)).toEqual(['North: ', 'South: 4 6'])
  for (let i = 0; i < 2; i++) workbook.history.undo()
  expect(describeData(chart)).toEqual(['North: 1 2 3', 'South: 4 5 6'])
})

test('all series that refer to the same cells follow them, even if one was changed to these cells later', () => {
  const values = referencesOf(chart).filter(({ role }) => role === 'values')
  workbook.history.runAction(0, () => values[0]!.setText('Sheet1!$B$3:$C$3'))
  // Deleting column D shortens the reference of South from B3:D3 to B3:C3, the text that North was
  // given before. Two separately followed references now have equal texts, and hiding column C
  // must update both.
  removeColumns(sheet, 3)
  expect(values.map(({ text }) => text)).toEqual(['Sheet1!$B$3:$C$3', 'Sheet1!$B$3:$C$3'])
  setColumnsHidden(sheet, true, 2)
  expect(describeData(chart)).toEqual(['North: 4', 'South: 4'])
})

test('a chart with cells of another sheet follows its new name and keeps its data when the sheet is deleted', () => {
  const other = workbook.sheets[1]!
  const [reference] = referencesOf(chart).filter(({ role }) => role === 'values')
  // A reference to two separate cells needs parentheses around its parts, which are separated by a
  // comma.
  workbook.history.runAction(0, () => reference!.setText('(Other!$A$1,Other!$C$1)'))
  type('C1', '90', other)
  expect(describeData(chart)[0]).toBe('North: 7 90')
  // The new name contains a comma itself, so it must be quoted and must not be split as if it
  // separated two cells.
  renameWorksheet(other, 'New, name')
  expect(reference!.text).toBe("('New, name'!$A$1,'New, name'!$C$1)")
  removeWorksheet(workbook, 1)
  expect(describeData(chart)[0]).toBe('North: 7 90')
  workbook.history.undo()
  type('A1', '70', other)
  expect(describeData(chart)[0]).toBe('North: 70 90')
  // The deletion is already undone, so these are the typed 70, the new name, the typed 90 and the
  // changed reference.
  for (let i = 0; i < 4; i++) workbook.history.undo()
  expect(describeData(chart)[0]).toBe('North: 1 2 3')
})

test('the chart on a copied sheet shows the cells of the copy', () => {
  copyWorksheet(workbook, sheet)
  const copy = workbook.sheets.find(({ name }) => name.startsWith('Sheet1 '))!
  const [copied] = copy.drawings.list as CChartDrawing[]
  type('B2', '100', copy)
  expect([describeData(copied!)[0], describeData(chart)[0]]).toEqual(['North: 100 2 3', 'North: 1 2 3'])
  // Deleting and restoring the original sheet must not connect its chart to the copy or the other
  // way round, which the different numbers in B2 show.
  removeWorksheet(workbook, sheet.index)
  workbook.history.undo()
  type('B2', '5')
  expect([describeData(copied!)[0], describeData(chart)[0]]).toEqual(['North: 100 2 3', 'North: 5 2 3'])
})

test('a chart of all rows of a table includes rows added to the table, also after undo and redo', () => {
  const { history } = workbook
  const values = referencesOf(chart).find(({ role }) => role === 'values')!
  history.runAction(0, () => {
    // The corners are given as column and row, so this is A1:D3 with the headings in row 1. The
    // values below then cover exactly its data rows, 2 to 3, which is the condition for following
    // the table.
    addFilterOrTable(sheet, new CellRectangle(0, 0, 3, 2), 'Any')
    values.setText('Sheet1!$B$2:$B$3')
  })
  type('B4', '7')
  const before = bytesOfChart(chart)
  // Extends the table to row 4, where 7 was typed beforehand, so the values grow from 1 4 to 1 4
  // 7.
  resizeTable(sheet, sheet.tables[0]!, new CellRectangle(0, 0, 3, 3))
  const shown = () => [values.text, describeData(chart)[0]]
  expect(shown()).toEqual(['Sheet1!$B$2:$B$4', 'North: 1 4 7'])
  history.undo()
  expect(bytesOfChart(chart)).toBe(before)
  history.redo()
  expect(shown()).toEqual(['Sheet1!$B$2:$B$4', 'North: 1 4 7'])
  type('B4', '8')
  expect(shown()[1]).toBe('North: 1 4 8')
})

test('only a chart of a whole table includes a column added to the table', () => {
  const { history } = workbook
  history.runAction(0, () => addFilterOrTable(sheet, new CellRectangle(0, 0, 3, 2), 'Any'))
  type('E1', '2027')
  type('E2', '9')
  type('B1', '2023')
  const before = bytesOfChart(chart)
  // Adds column E to the table. E3 is empty, so South gets a gap where North gets 9.
  const grow = (): void => void resizeTable(sheet, sheet.tables[0]!, new CellRectangle(0, 0, 4, 2))
  grow()
  expect(describeData(chart)).toEqual(['North: 1 2 3 9', 'South: 4 5 6 -'])
  history.undo()
  expect(bytesOfChart(chart)).toBe(before)
  const values = referencesOf(chart).find(({ role }) => role === 'values')!
  // North now leaves out column D, so the chart no longer shows the whole table and its reference
  // must stay as it is when the table grows.
  history.runAction(0, () => values.setText('Sheet1!$B$2:$C$2'))
  grow()
  expect(values.text).toBe('Sheet1!$B$2:$C$2')
})

test('a deleted chart does not follow its cells until it is restored', () => {
  workbook.history.runAction(0, () => void removeDrawingFromSheet(chart))
  type('B2', '5')
  expect(describeData(chart)[0]).toBe('North: 1 2 3')
  // Takes back the typed 5 first and then the deletion, after which the chart must react to typing
  // again.
  for (let i = 0; i < 2; i++) workbook.history.undo()
  type('B2', '6')
  expect(describeData(chart)[0]).toBe('North: 6 2 3')
})
