/*
 * Builds a chart from one cell of a pivot table, then changes the table's row fields and undoes
 * that, comparing the chart's data at each step.
 */
import { beforeEach, expect, test } from 'vitest'
import { readSeries } from './change-range'
import './cell-source'
import { chartCells } from './chart-cells'
import { resetEngine } from '../../base/reset-engine'
import { buildChartFromSeries } from '../model/build-chart'
import { CChartSettings } from '../model/chart-settings'
import { ChartType } from '../model/types/chart-type'
import { describeData } from '../model/charts.test-model'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { addRowField } from '../../../cell/pivot/table/axis-fields'
import { PivotSheet } from '../../../cell/pivot/layout/pivot-sheets.test-model'

beforeEach(resetEngine)

test('a chart of a pivot table shows no grand totals and follows the table when it gets more rows', () => {
  const pivot = new PivotSheet({ rows: [0], columns: [2], values: [3] })
  const { sheet, workbook } = pivot
  // A single cell is enough: chartCells widens it to the part of the table to be charted.
  const [cells] = chartCells(sheet, [new CellRectangle(1, 4)])
  const series = readSeries(sheet, `Report!${cells!.toA1()}`, undefined, ChartType.columnClustered)
  const chart = buildChartFromSeries(series, new CChartSettings({ type: ChartType.columnClustered }))!
  // Insertion is an action of its own, so the undo below takes back the table change and leaves
  // the chart in place.
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, chart))
  const before = describeData(chart)
  expect(before).toEqual(['2023: - 40 20', '2024: 40 5 7'])
  pivot.change(draft => addRowField(draft, 1))
  // Three points become eight: each old row stays as a subtotal, followed by its detail rows. For
  // 2023, the 40 is followed by its parts 10 and 30, and a dash marks a point without a number.
  expect(describeData(chart)).toEqual(['2023: - - 40 10 30 20 20 -', '2024: 40 40 5 5 - 7 - 7'])
  workbook.history.undo()
  expect(describeData(chart)).toEqual(before)
})
