/*
 * Checks that cells which must stay together, such as a guarded range or the results of an array
 * formula, can't be partly changed, merged or sorted. Editor commands report refusals in the list
 * of errors, whereas mergeCells and refuseSort return the error id.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { CellRectangle } from '../model/cell-rectangle'
import { promote } from '../model/fill/promote'
import { mergeCells } from '../model/range/range-merge'
import { refuseSort } from '../model/range/range-sort'
import { registerStructureFollower } from '../model/structure/structure-followers'
import { sortExpansionAdvice } from './sort-advice'
import { TestScreens } from './spreadsheet.test-model'

const { ArrayFormulaCutError, No, PivotTableChangeError } = c_oZylError.ID

test('cells that belong together refuse other contents, and can only be emptied as a whole', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a | b | 1', 'a | b | 2', 'a | b | 3'] })
  const { editor, errors, sheet } = screens
  const { workbook } = editor
  let guardedRange = new CellRectangle(0, 0, 1, 1)
  // The follower reads guardedRange on each call, so assigning another range below moves the
  // guard. The check of the workbook keeps it from affecting other tests.
  registerStructureFollower({
    refusesContents(on, cells, empties) {
      if (on.workbook !== workbook || !guardedRange.intersects(cells)) return undefined
      return empties && cells.contains(guardedRange) ? undefined : PivotTableChangeError
    },
  })
  const range = (address: string) => sheet.getRangeByAddress(address)!
  const before = screens.rows()

  // Each of the next four changes touches only part of A1:B2 and adds one error. A3 also contains
  // "a" but lies outside, and it stays unreplaced as well.
  range('B2').setValueText('typed')
  promote(range('B3'), true, -1)
  screens.select('A1')
  editor.zyl_emptyCells('contents')
  await new Promise<void>(done => editor.zyl_replaceText({ findText: 'a' }, 'c', true, () => done()))
  expect([screens.rows(), errors]).toEqual([before, Array<string>(4).fill('PivotTableChangeError')])
  expect([mergeCells(range('B2:B3')), refuseSort(range('B1:C3'))]).toEqual([
    PivotTableChangeError,
    PivotTableChangeError,
  ])
  screens.select('A1:A2')
  expect(sortExpansionAdvice(sheet)).toBe('SortAsIs')

  // A1:B3 contains the whole guarded range, so emptying is allowed and the count of errors stays
  // at 4.
  screens.select('A1:B3')
  editor.zyl_emptyCells('contents')
  expect([screens.rows(), errors.length]).toEqual([['||1', '||2', '||3'], 4])
  expect(screens.undoAll()).toBe(1)
  // Shrinking A1:C2 by one row empties row 2, which contains all of the guarded A2:B2.
  guardedRange = range('A2:B2').rectangle
  expect(promote(range('A1:C2'), true, 1)).toBe(true)
  expect(screens.rows()).toEqual(['a|b|1', '', 'a|b|3'])
  screens.undoAll()

  // The array formula fills C1:C2, so merging C2:C3 would cut it.
  range('C1:C2').setValueText('=1', { arrayRange: range('C1:C2').rectangle })
  expect(mergeCells(range('C2:C3'))).toBe(ArrayFormulaCutError)
  // A formula that could return several values, but returns only one, doesn't prevent merging.
  range('E1').setValueText('=INDIRECT("C3")')
  expect(mergeCells(range('E1:E2'))).toBe(No)
})

test('a list with a column that one formula fills is not sorted', async () => {
  const screens = await TestScreens.open({
    Sheet1: ['a | b', 'x | 3 | =B2:B4*2', 'y | 1', 'z | 2', '=INDIRECT("B2") | 1'],
  })
  const before = screens.rows()
  // The formula in C2 fills C2:C4, so sorting the list around B2 would tear its results apart.
  screens.select('B2')
  screens.editor.zyl_sortCells(false, true)
  expect([screens.rows(), screens.errors]).toEqual([before, ['ArrayFormulaCutError']])
  // A formula that could return several values, but returns only one, doesn't prevent sorting.
  expect(refuseSort(screens.sheet.getRangeByAddress('A2:B5')!)).toBeUndefined()
})
