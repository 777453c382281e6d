/*
 * Checks the values that GETPIVOTDATA returns and the sheets of records that `showDetails` adds.
 * Each test builds its own `PivotSheet`, whose options give the positions of source fields on the
 * axes. Formulas go into H1, outside the pivot table, and are read back as displayed text at row
 * 0, column 7. Edits run through `pivot.change`, after which the same cell is read again to see
 * that it was recalculated. The bare import of `./pivot-data` is needed because loading that
 * module registers the function.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { displayedText } from '../../model/cells/displayed-text'
import { TopFilter } from '../../model/filters/top-filter'
import { renameWorksheet } from '../../model/sheet-settings'
import { GroupBy, RangeGrouping } from '../cache/cache-field'
import { applyFieldFilter, clearFilters, getFieldFilterSettings } from '../edits/field-filters'
import { groupByRange } from '../edits/field-grouping'
import { applyFieldSettings } from '../edits/field-settings'
import { PivotSheet } from '../layout/pivot-sheets.test-model'
import { PivotDraft } from '../pivot-draft'
import { toggleItem } from './collapse-buttons'
import { removeDataField } from '../table/data-fields'
import { withDefaults } from '../table/own-kinds'
import './pivot-data'
import { showDetails } from './show-details'

// Covers both names of the data field, a different case, any cell of the table as the reference,
// and items written without pairs. North has 40 in 2023 and 5 in 2024, hence 45 in total. An
// unknown item and a cell outside the table both give #REF!.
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

// March is found as 3, and 12 is in the range that starts at 10. The record of 2023 is also from
// March, so the year has to tell the two apart.
test('GETPIVOTDATA finds months by their numbers, and ranges by their lower bounds', () => {
  const pivot = new PivotSheet({ rows: [0], columns: [1], values: [1] }, ['Day|Amount', '3/8/2024|12', '3/9/2023|4'])
  pivot.change(draft => groupByRange(draft, 0, undefined, [GroupBy.months, GroupBy.years]))
  const grouping = withDefaults(RangeGrouping, { startNum: 0, endNum: 30, groupInterval: 10 })
  pivot.change(draft => groupByRange(draft, 1, grouping))
  const { sheet } = pivot
  sheet.getRangeByAddress('H1')!.setValueText('=GETPIVOTDATA("Amount",A3,"Day",3,"Years",2024,"Amount",10)')
  expect(sheet.visitCell(0, 7, cell => cell && displayedText(cell))).toBe('12')
})

test('GETPIVOTDATA is recalculated when the pivot table changes or a change is undone', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  const { sheet, workbook } = pivot
  const shown = (): string | undefined => sheet.visitCell(0, 7, cell => cell && displayedText(cell))
  sheet.getRangeByAddress('H1')!.setValueText('=GETPIVOTDATA("Sales",A3,"Region","North","Product","Milk")')
  expect(shown()).toBe('30')
  // Collapsing North removes the lines of its products, so the value for Milk is no longer shown
  // anywhere.
  pivot.change(draft => toggleItem(draft, 0, 1))
  expect(shown()).toBe('#REF!')
  workbook.history.undo()
  expect(shown()).toBe('30')
  // No filter is set, so this change must leave the result as it was.
  pivot.change(clearFilters)
  expect(shown()).toBe('30')
  // The cell to which the formula refers doesn't change.
  pivot.change(draft => void removeDataField(draft, 3))
  expect(shown()).toBe('#REF!')
  workbook.history.undo()
  expect(shown()).toBe('30')
})

test.each([
  ['chosen item', false],
  ['only visible item', true],
])('GETPIVOTDATA accepts the %s of a field above the table', (_name, isMultiple) => {
  const pivot = new PivotSheet({ rows: [0], pages: [1] })
  const { sheet } = pivot
  const shown = (product: string): string | undefined => {
    const formula = `=GETPIVOTDATA("Sales",A3,"Region","North","Product","${product}")`
    sheet.getRangeByAddress('H1')!.setValueText(formula)
    return sheet.visitCell(0, 7, cell => cell && displayedText(cell))
  }
  // The field above the table has no choice yet, so the values shown aren't those of Bread alone.
  expect(shown('Bread')).toBe('#REF!')
  pivot.change(draft => {
    const options = getFieldFilterSettings(draft, 1, new CellRectangle(0, 0))!
    const values = options.values.map(value => ({ ...value, visible: value.text === 'Bread' }))
    // The same single item is kept either as the one chosen item or as the only visible one of a
    // multiple choice, and both must count.
    applyFieldFilter(draft, 1, { ...options, values, filter: undefined, pivot: { ...options.pivot!, isMultiple } })
  })
  // North has 15 for Bread, from 10 and 5. Milk is filtered out, so its 30 can't be returned.
  expect([shown('Bread'), shown('Milk')]).toEqual(['15', '#REF!'])
})

test("GETPIVOTDATA returns an error for subtotals that the pivot table doesn't show", () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  const { sheet } = pivot
  sheet.getRangeByAddress('H1')!.setValueText('=GETPIVOTDATA("Sales",A3,"Region","North")')
  const shown = (): string | undefined => sheet.visitCell(0, 7, cell => cell && displayedText(cell))
  expect(shown()).toBe('45')
  // The subtotal moves below the products but is still shown, so the formula has to find it on its
  // new line.
  pivot.change(draft => applyFieldSettings(draft, 0, { subtotalTop: false }))
  expect(shown()).toBe('45')
  pivot.change(draft => applyFieldSettings(draft, 0, { defaultSubtotal: false }))
  expect(shown()).toBe('#REF!')
  // A collapsed item shows its value on its own line, even without a subtotal.
  pivot.change(draft => toggleItem(draft, 0, 1))
  expect(shown()).toBe('45')
})

test('the records behind a value add up to it when a filter shows only the largest values', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  const best = new TopFilter({ top: true, val: 1 })
  pivot.change(draft => {
    const options = getFieldFilterSettings(draft, 1, new CellRectangle(0, 0))!
    applyFieldFilter(draft, 1, { ...options, filter: best, pivot: { ...options.pivot!, filterBy: 1 } })
  })
  // Only Milk is left for North, so its subtotal is 30 instead of 45. The records listed for it
  // must leave out Bread as well.
  expect(pivot.lines.slice(3, 5)).toEqual(['North|30', 'Milk|30'])
  for (const row of [5, 9]) {
    const shown = pivot.sheet.visitCell(row, 1, cell => cell?.number)
    showDetails(pivot.sheet, 'Pivot', { row, column: 1 })
    // The new sheet is inserted before that of the pivot table, whose index therefore grows by one
    // each time. It must be read after `showDetails`.
    const details = pivot.workbook.sheets[pivot.sheet.index - 1]!
    let sum = 0
    // Column 3 holds the sales, and row 0 is skipped because it has the field names.
    details.visitExistingCells(new CellRectangle(3, 1, 3, 9), ({ number = 0 }) => void (sum += number))
    expect(sum).toBe(shown)
  }
})

// The 7 comes first and isn't a date, so the format can't be taken from the first number for the
// whole column. The same texts are expected in the table, in the filter settings and in the
// records.
test('dates are shown as dates even if the first number of their column is none', () => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, ['Day|Amount', '7|1', '1/5/2024|2', '1/6/2024 12:30|4'])
  expect(pivot.lines.slice(1, -1)).toEqual(['7|1', '1/5/2024|2', '1/6/24 12:30|4'])
  const options = getFieldFilterSettings(PivotDraft.open(pivot.sheet, 'Pivot')!, 0, new CellRectangle(0, 0))
  expect(options?.values.map(({ text }) => text)).toEqual(['7', '1/5/2024', '1/6/24 12:30'])
  showDetails(pivot.sheet, 'Pivot', { row: 6, column: 1 })
  const details = pivot.workbook.activeSheet!
  const shown = [1, 2, 3].map(row => details.visitCell(row, 0, cell => cell && displayedText(cell)))
  expect(shown).toEqual(['7', '1/5/2024', '1/6/24 12:30'])
})

test('the names of detail sheets are unique regardless of case', () => {
  const { sheet, workbook } = new PivotSheet({ rows: [0] })
  // INFO1 takes the number 1 despite its upper case, so the next sheet gets 2.
  renameWorksheet(workbook.sheets[0]!, 'INFO1')
  showDetails(sheet, 'Pivot', { row: 4, column: 1 })
  expect(workbook.sheets[1]!.name).toBe('Info2-North')
})

test('shows the records behind a value on a new sheet', () => {
  const { sheet, workbook } = new PivotSheet({ rows: [0], columns: [2] })
  showDetails(sheet, 'Pivot', { row: 5, column: 1 })
  const [, details] = workbook.sheets
  expect(details!.name).toBe('Info1-North-2023')
  const texts = (row: number): string[] =>
    [0, 1, 2, 3].map(column => details!.visitCell(row, column, cell => (cell ? displayedText(cell) : '')))
  // The two records add up to the 40 shown for North in 2023. The empty fourth row proves that the
  // record of 2024 is left out.
  expect([texts(0), texts(1), texts(2), texts(3)]).toEqual([
    ['Region', 'Product', 'Year', 'Sales'],
    ['North', 'Bread', '2023', '10'],
    ['North', 'Milk', '2023', '30'],
    ['', '', '', ''],
  ])
  workbook.history.undo()
  expect(workbook.sheets).toHaveLength(2)
})
