/*
 * Checks which changes of a chart reach `referencesChanged` of the registered data source. A stub
 * source collects the reporting charts in a shared array, and the test makes one change at a time
 * and counts the entries.
 */
import { afterAll, expect, test } from 'vitest'
import '../../../../word/text/registrations'
import type { CChartDrawing } from '../chart-drawing'
import { createChartFromValues } from './chart-from-values'
import { referencesOf } from './chart-references'
import { ChartType } from '../types/chart-type'
import { describeData } from '../charts.test-model'
import { registerChartDataSource } from './data-source'
import { plotFields } from '../parts/plots'
import { seriesFields } from '../parts/series'
import { NumberCache } from './value-cache'

const changed: CChartDrawing[] = []

const usual = registerChartDataSource({
  referencesChanged: chart => changed.push(chart),
  parse: () => ({ error: 0 }),
  readStringConstant: () => undefined,
  refresh: () => undefined,
  createWorkbook: () => undefined,
})
afterAll(() => void registerChartDataSource(usual))

/** Returns how often `change` reports that a chart may refer to other cells. */
function countReports(change: () => void): number {
  // Emptied in place, because the stub pushes to this same array. This also drops reports from
  // before the change, such as those from building the chart.
  changed.length = 0
  change()
  return changed.length
}

function chartOfCells(): CChartDrawing {
  const values = [
    [1, 2],
    [3, 4],
  ]
  return createChartFromValues({ width: 100, height: 50, type: ChartType.line, names: ['A', 'B'], values })!
}

test('a chart reports changes that can affect its references, and no others', () => {
  const chart = chartOfCells()
  expect(countReports(() => chart.onPlaced(true))).toBe(1)
  const [plot] = chart.plotArea!.plots
  const [first, second] = plot!.series
  // Finds the values of A, `Sheet1!$B$2:$C$2`, as references are listed series by series.
  const reference = referencesOf(chart).find(({ role }) => role === 'values')!
  expect(countReports(() => reference.setText('Sheet1!$C$1:$C$2'))).toBe(1)
  expect(countReports(() => reference.putCache(NumberCache.of([5, 6])))).toBe(0)
  expect(countReports(() => seriesFields.order.set(first!, 7))).toBe(0)
  // Shows that both unreported changes took effect: A has the numbers 5 and 6 from `putCache`, and
  // its order 7 puts it behind B.
  expect(describeData(chart)).toEqual(['B: 3 4', 'A: 5 6'])
  expect(countReports(() => plotFields.ser.set(plot!, [second!]))).toBe(1)
})
