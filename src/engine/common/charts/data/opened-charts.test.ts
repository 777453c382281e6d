/*
 * Checks where a chart's numbers come from after it is opened, copied or inserted: the cells it
 * refers to, the numbers stored with it, or the workbook inside it. The tests give a chart stored
 * numbers that differ from the cells, match them or are missing, pass it through the real writing
 * and reading code or an insertion, and look at what it then shows. Charts are registered once for
 * the module, while the engine is reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { resetEngine } from '../../base/reset-engine'
import { registerCharts } from '../../binary/charts/frame-content'
import { read, written } from '../../binary/drawing/drawings.test-model'
import '../../binary/xlsy/registrations'
import { readCopiedSheet, sheetPayload } from '../../clipboard/sheet-payload'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { describeData } from '../model/charts.test-model'
import { createChartFromValues } from '../model/data/chart-from-values'
import { referencesOf } from '../model/data/chart-references'
import { NumberCache } from '../model/data/value-cache'
import { ChartType } from '../model/types/chart-type'
import './cell-source'
import { buildTemporaryWorkbook } from './data-workbook'
import { reopen } from '../../binary/xlsy/reopened-workbook.test-model'

registerCharts()
beforeEach(resetEngine)

const chartIn = (workbook: Workbook): CChartDrawing => workbook.sheets[0]!.drawings.list[0] as CChartDrawing

test('a chart shows the cells of its workbook when the file has other numbers for it, or none', () => {
  // The chart is placed on Overview, but its references lead to Sheet1, where B2*3 gives 3. The
  // stored series West with 70 and 80 must therefore give way to North with 1 and 3.
  const workbook = testWorkbook({ Overview: [], Sheet1: ['|2024|2025', 'North|1|=B2*3'] })
  const values = { names: ['West'], categories: ['x', 'y'], values: [[70, 80]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.columnClustered, ...values })!
  insertDrawingIntoSheet(workbook.sheets[0]!, chart)
  const opened = reopen(workbook)
  expect(describeData(chartIn(opened))).toEqual(['North: 1 3'])
  // With the stored numbers gone, the cells are the only source left.
  for (const reference of referencesOf(chart)) reference.putCache(undefined)
  expect(describeData(chartIn(reopen(workbook)))).toEqual(['North: 1 3'])
  // This second round trip starts from the opened workbook, whose chart has already taken over the
  // cells.
  expect(describeData(chartIn(reopen(opened)))).toEqual(['North: 1 3'])
})

test('a copied chart keeps its numbers, although its cells are not copied with it', () => {
  const workbook = testWorkbook({ Sheet1: ['|2024|2025', 'North|1|2'] })
  const values = { names: ['North'], categories: ['2024', '2025'], values: [[1, 2]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.columnClustered, ...values })!
  insertDrawingIntoSheet(workbook.sheets[0]!, chart)
  chart.select(0)
  const copied = readCopiedSheet(sheetPayload(workbook.sheets[0]!, []))!
  expect(describeData(chartIn(copied.workbook))).toEqual(['North: 1 2'])
})

test('a chart without a date system has that of its workbook', () => {
  const workbook = testWorkbook({ Sheet1: ['|5', 'North|1'] })
  workbook.uses1904 = true
  const values = { names: ['North'], categories: [5], values: [[1]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.columnClustered, ...values })!
  insertDrawingIntoSheet(workbook.sheets[0]!, chart)
  // An unset value must be filled in from the workbook, and a value that already agrees with it
  // must survive.
  for (const date1904 of [undefined, true]) {
    chartFields.date1904.put(chart, date1904)
    expect(chartIn(reopen(workbook)).chartSpace.date1904).toBe(true)
  }
})

test('a chart of another workbook keeps its numbers if the link to it has no copies of the cells', () => {
  const workbook = testWorkbook({ Sheet1: [] })
  // The link's copy of Prices has cells in row 1 only, while the chart refers to row 2. Nothing
  // can be read there, so 5 and 6 must stay.
  const localSheets = new Map([['Prices', testWorkbook({ Prices: ['7|8'] }).sheets[0]!]])
  const link = { path: 'Prices.xlsx', localSheets, withCells: () => link }
  workbook.externalReferences.push(link)
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, names: [], values: [[5, 6]] })!
  const [reference] = referencesOf(chart)
  // The [1] stands for the first external reference of the workbook, which is the link added
  // above.
  reference!.setText('[1]Prices!$A$2:$B$2')
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(workbook.sheets[0]!, chart))
  expect(reference!.cache).toEqual(NumberCache.of([5, 6], { formatCode: 'General' }))
})

test('a chart in a text or on a slide reads numbers that the file has only in the workbook inside the chart', () => {
  const values = { names: ['North'], categories: ['x', 'y'], values: [[1, 2]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.columnClustered, ...values })!
  // This must happen before the caches are cleared, since the workbook is built from the chart's
  // own data.
  chartFields.workbookData.put(chart, buildTemporaryWorkbook(chart))
  for (const reference of referencesOf(chart)) reference.putCache(undefined)
  const [opened] = read(written([chart]))
  expect(describeData(opened as CChartDrawing)).toEqual(['North: 1 2'])
})
