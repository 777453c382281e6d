import { expect, test } from 'vitest'
import { displayedText } from '../../model/cells/displayed-text'
import { clearFilters } from '../edits/field-filters'
import { applyFieldSettings } from '../edits/field-settings'
import { PivotSheet } from '../layout/pivot-sheets.test-model'
import { toggleItem } from './collapse-buttons'
import { removeDataField } from '../table/data-fields'
import './pivot-data'
import { showDetails } from './show-details'

test.each([
  ['GETPIVOTDATA("Sales",A3)', '112'],
  ['GETPIVOTDATA("Sum of Sales",$A$3,"Region","north")', '45'],
  ['GETPIVOTDATA("Sales",B4,"Region","North","Year",2024)', '5'],
  ['GETPIVOTDATA("Sales",A3,"Region[North]","2023")', '40'],
  ['GETPIVOTDATA("Sales",A3,"Region","West")', '#REF!'],
  ['GETPIVOTDATA("Sales",H9)', '#REF!'],
])('%s returns %s', (formula, expected) => {
  const { sheet, workbook } = new PivotSheet({ rows: [0], columns: [2] })
  sheet.getRangeByAddress('H1')!.setValueText(`=${formula}`)
  workbook.dependencyGraph.recalculate()
  expect(sheet.visitCell(0, 7, cell => cell && displayedText(cell))).toBe(expected)
})

test('GETPIVOTDATA is recalculated when the pivot table changes or a change is undone', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  const { sheet, workbook } = pivot
  const shown = (): string | undefined => sheet.visitCell(0, 7, cell => cell && displayedText(cell))
  sheet.getRangeByAddress('H1')!.setValueText('=GETPIVOTDATA("Sales",A3,"Region","North","Product","Milk")')
  expect(shown()).toBe('30')
  pivot.change(draft => toggleItem(draft, 0, 1))
  expect(shown()).toBe('#REF!')
  workbook.history.undo()
  expect(shown()).toBe('30')
  pivot.change(clearFilters)
  expect(shown()).toBe('30')
  // The cell to which the formula refers doesn't change.
  pivot.change(draft => void removeDataField(draft, 3))
  expect(shown()).toBe('#REF!')
  workbook.history.undo()
  expect(shown()).toBe('30')
})

test("GETPIVOTDATA returns an error for subtotals that the pivot table doesn't show", () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  const { sheet } = pivot
  sheet.getRangeByAddress('H1')!.setValueText('=GETPIVOTDATA("Sales",A3,"Region","North")')
  const shown = (): string | undefined => sheet.visitCell(0, 7, cell => cell && displayedText(cell))
  expect(shown()).toBe('45')
  pivot.change(draft => applyFieldSettings(draft, 0, { subtotalTop: false }))
  expect(shown()).toBe('45')
  pivot.change(draft => applyFieldSettings(draft, 0, { defaultSubtotal: false }))
  expect(shown()).toBe('#REF!')
  pivot.change(draft => toggleItem(draft, 0, 1))
  expect(shown()).toBe('45')
})

test('shows the records behind a value on a new sheet', () => {
  const { sheet, workbook } = new PivotSheet({ rows: [0], columns: [2] })
  showDetails(sheet, 'Pivot', { row: 5, column: 1 })
  const [, details] = workbook.sheets
  expect(details!.name).toBe('Info1-North-2023')
  const texts = (row: number): string[] =>
    [0, 1, 2, 3].map(column => details!.visitCell(row, column, cell => (cell ? displayedText(cell) : '')))
  expect([texts(0), texts(1), texts(2), texts(3)]).toEqual([
    ['Region', 'Product', 'Year', 'Sales'],
    ['North', 'Bread', '2023', '10'],
    ['North', 'Milk', '2023', '30'],
    ['', '', '', ''],
  ])
  workbook.history.undo()
  expect(workbook.sheets).toHaveLength(2)
})
