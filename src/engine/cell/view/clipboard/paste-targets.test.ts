/*
 * Checks two decisions made before a paste: which ranges get filled for a copied size and a
 * selection, and whether the pasted cells would add objects such as tables to the workbook. Each
 * case builds its own small workbook, and nothing is actually pasted.
 */
import { expect, test } from 'vitest'
import { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import { CellRectangle } from '../../model/cell-rectangle'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { addMerge } from '../../model/range/area-changes'
import { testWorkbook } from '../../model/workbook.test-model'
import { pasteTargetRanges } from './paste-targets'
import { pasteAddsWorkbookObjects } from './sheet-paste'

const rangeOf = (address: string): CellRectangle => CellRectangle.fromA1(address)!

test.each([
  ['A1:B1', ['D1:E4', 'G1'], ['D1:E4', 'G1:H1']],
  ['A1:B1', ['D1:E4', 'G1', 'J1:L3'], undefined],
  ['A1:B2', ['D1:G4'], ['D1:G4']],
  ['A1:B2', ['D1:F4'], ['D1:E2']],
  ['A1:C1', ['E2:E5'], ['E2:G5']],
  ['A1:C1', ['E2:E3', 'E5'], ['E2:G3', 'E5:G5']],
  ['A1:A3', ['E2:F2'], ['E2:F4']],
  ['A1:A3', ['A8:B8'], ['A8:A10']],
  ['A1:A3', ['5:5'], ['A5:A7']],
])('pasting %s into %j fills %j', (copied, selected, targets) => {
  const [sheet] = testWorkbook({ Sheet1: [] }).sheets
  // Only the A8:B8 case needs this merge. A selected merged area counts as one place, so it gets a
  // single copy, whereas the unmerged E2:F2 gets one per column.
  sheet!.workbook.history.runAction(0, () => addMerge(sheet!, rangeOf('A8:B8')))
  const found = pasteTargetRanges(sheet!, selected.map(rangeOf), rangeOf(copied))
  expect(found?.map(range => range.toA1())).toEqual(targets)
})

test('pasted tables are added to the workbook if there is space for them', () => {
  const [sheet, target] = testWorkbook({ Sheet1: ['a', '1'], Other: ['', '', '', 'b', '2'] }).sheets
  addFilterOrTable(sheet!, rangeOf('A1:A2'), 'TableStyleMedium2')
  addFilterOrTable(target!, rangeOf('A4:A5'))
  const parts = new PasteSpecialState()
  const addsTo = (row: number) => {
    target!.selection.ranges = [new CellRectangle(0, row)]
    return pasteAddsWorkbookObjects(target!, { sheet: sheet!, range: rangeOf('A1:B3') }, parts)
  }
  // The table occupies rows 3 and 4. Three copied rows starting at row 2 would overlap it; those
  // starting at 0 or 5 don't.
  expect([0, 2, 5].map(addsTo)).toEqual([true, false, true])
  parts.selectKind('valuesOnly')
  expect(addsTo(0)).toBe(false)
})
