/*
 * Checks that adding, moving and removing sheets can be undone and redone. The first test compares
 * descriptions of the whole workbook around a removal, the second follows the order of the tabs.
 * History is replayed in sequence, so each expectation rests on the steps before it.
 */
import { expect, test } from 'vitest'
import { createWorksheet, moveWorksheet, removeWorksheet } from './workbook-sheets'
import { describeWorkbook, testWorkbook } from './workbook.test-model'

const namesOf = ({ sheets }: ReturnType<typeof testWorkbook>) => sheets.map(({ name }) => name).join(' ')

test('removing a sheet gives reference errors, undo gives back every formula, name and value', () => {
  const workbook = testWorkbook({ Data: ['1 | 2 | =A1+B1'], Sums: ['=Data!C1*2 | =Total+1'], Last: ['=Sums!A1'] })
  const { history } = workbook
  workbook.dependencyGraph.editName(undefined, {
    name: 'Total',
    sheetId: undefined,
    reference: 'Data!$C$1',
    isTable: false,
  })
  const before = describeWorkbook(workbook)
  // Data!C1 is 1+2=3, so Sums!A1 starts at 6.
  expect(before).toContain('A1 =Data!C1*2 Number 6')
  removeWorksheet(workbook, 0)
  const after = describeWorkbook(workbook)
  expect(after).toContain('#REF!')
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})

test('sheets come and move', () => {
  const workbook = testWorkbook({ A: [], B: [], C: [], D: [] })
  moveWorksheet(workbook, 0, 2)
  expect(namesOf(workbook)).toBe('B C A D')
  expect(workbook.activeSheet?.name).toBe('A')
  // The requested name differs from B only in case, so the new sheet is called Sheet1 instead.
  createWorksheet(workbook, 1, 'b')
  expect(namesOf(workbook)).toBe('B Sheet1 C A D')
  workbook.history.undo()
  workbook.history.undo()
  expect(namesOf(workbook)).toBe('A B C D')
  workbook.history.redo()
  workbook.history.redo()
  expect(namesOf(workbook)).toBe('B Sheet1 C A D')
})
