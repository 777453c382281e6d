import { afterAll, expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { testWorkbook } from '../workbook.test-model'
import {
  moveChartReferences,
  numberPivotCachesForSave,
  repointChartsToRemovedSheets,
  type PivotCacheUser,
  type SheetChart,
} from './workbook-drawings'
import { registerWorkbookSeams, workbookSeams } from './workbook-seams'

const before = { ...workbookSeams }
afterAll(() => registerWorkbookSeams(before))

test('charts follow the cells that they show, and learn which sheets have gone', () => {
  const workbook = testWorkbook({ 'My data': [], Other: [] })
  const [data, other] = workbook.sheets
  const log: string[] = []
  const shown = { sheetId: data!.id, range: new CellRectangle(1, 1, 1, 4) }
  const chart: SheetChart = {
    id: 'chart',
    referencesIn: ({ sheetId, range }) =>
      sheetId === shown.sheetId && range.contains(shown.range)
        ? [
            {
              id: 'series',
              follow: (_from, to, resizes) => void log.push(`${to.range.toA1()} ${resizes}`),
              loseSheets: names => void log.push(names.join()),
            },
          ]
        : [],
    refresh: () => void log.push('drawn'),
  }
  registerWorkbookSeams({ getCharts: () => [chart] })
  const area = (text: string) => ({ sheetId: data!.id, range: CellRectangle.fromA1(text)! })
  workbook.history.runAction(0, () => {
    moveChartReferences(workbook, area('B2:B9'), area('D2:D9'))
    // The table that was A1:B3 has two rows more.
    moveChartReferences(workbook, area('A1:B3'), area('A1:B6'), { resized: 'rows' })
    repointChartsToRemovedSheets(workbook, [other!])
    repointChartsToRemovedSheets(workbook, [data!, other!])
  })
  expect(log).toEqual(['D2:D9 false', 'drawn', 'A1:B6 true', 'drawn', "'My data',Other", 'drawn'])
})

test('pivot caches are numbered in the order in which tables use them', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  const user = (kind: PivotCacheUser['kind'], id?: string) => ({
    sheet,
    kind,
    cache: id === undefined ? undefined : { id },
  })
  const users = [
    user('slicer', 's'),
    user('pivotTable', 'a'),
    user('pivotTable'),
    user('pivotTable', 'b'),
    user('pivotTable', 'a'),
  ]
  registerWorkbookSeams({ getPivotCacheUsers: () => users })
  const numbers = new Map<string, number>()
  expect(numberPivotCachesForSave(workbook, numbers)).toBe(3)
  expect([...numbers]).toEqual([
    ['a', 0],
    ['b', 1],
    ['s', 2],
  ])
  expect(numberPivotCachesForSave(workbook, new Map(), ({ cache }) => cache?.id === 'b')).toBe(1)
})
