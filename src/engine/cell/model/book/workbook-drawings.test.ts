/*
 * Checks the numbering of pivot caches against a fixed list of users supplied through the workbook
 * seams, which are put back afterwards.
 */
import { afterAll, expect, test } from 'vitest'
import { testWorkbook } from '../workbook.test-model'
import { numberPivotCachesForSave, type PivotCacheUser } from './workbook-drawings'
import { registerWorkbookSeams, workbookSeams } from './workbook-seams'

const before = { ...workbookSeams }
afterAll(() => registerWorkbookSeams(before))

test('pivot caches are numbered in the order in which pivot tables use them', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  const user = (kind: PivotCacheUser['kind'], id?: string) => ({
    sheet,
    kind,
    cache: id === undefined ? undefined : { id },
  })
  // The slicer stands first and "a" occurs twice: slicers are still numbered last, and a repeated
  // or absent cache takes no number.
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
  // The filter leaves only "b", and with a filter the slicer isn't counted either.
  expect(numberPivotCachesForSave(workbook, new Map(), ({ cache }) => cache?.id === 'b')).toBe(1)
})
