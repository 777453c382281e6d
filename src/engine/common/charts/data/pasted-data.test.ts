/*
 * Edits a cell after pasting a chart, because the chart's text shows only then whether it reads
 * the sheet or keeps its own numbers.
 */
import { beforeEach, expect, test } from 'vitest'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { resetEngine } from '../../base/reset-engine'
import { createChartFromValues } from '../model/data/chart-from-values'
import { ChartType } from '../model/types/chart-type'
import { describeData } from '../model/charts.test-model'
import './cell-source'

beforeEach(resetEngine)

test.each([
  ['the same cells', ['|1|2|3', 'North|7|8|9'], 'North: 100 8 9'],
  ['other numbers', ['|1|2|3', 'North|7|8|10'], 'North: 7 8 9'],
  ['another name', ['|1|2|3', 'South|7|8|9'], 'North: 7 8 9'],
  ['no such sheet', [], 'North: 7 8 9'],
])(
  'a chart pasted from another workbook follows the cells only if they match its data: %s',
  (_name, rows, expected) => {
    // Empty rows give a workbook whose only sheet is Other, so there is no Sheet1 to compare with.
    const workbook = testWorkbook(rows.length > 0 ? { Sheet1: rows } : { Other: [''] })
    const [sheet] = workbook.sheets
    const chartData = { names: ['North'], categories: [1, 2, 3], values: [[7, 8, 9]] }
    const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, ...chartData })!
    // The chart goes into the sheet first, since comparing its data with cells starts from the
    // sheet that it is on.
    workbook.history.runAction(0, () => {
      insertDrawingIntoSheet(sheet!, chart)
      chart.onPasted(false)
    })
    // In the matching case B2 holds 7, so a connected chart goes from 7 8 9 to 100 8 9.
    workbook.history.runAction(0, () => void sheet!.getRangeByAddress('B2')!.setValueText('100'))
    expect(describeData(chart)).toEqual([expected])
  },
)
