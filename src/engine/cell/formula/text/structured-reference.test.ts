/*
 * Evaluates references to table columns and checks how they change when columns are removed,
 * renamed or shifted. makeTable() fills a sheet and registers lookups that find its table by name
 * or by cell, and formulas created afterwards resolve against it. The lookups are shared state, so
 * the original ones are put back after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { describeValue, formulaOf, sheetOf } from '../formula.test-model'
import { formulaSeams, registerFormulaSeams, type TableInfo } from '../formula-seams'
import { StructuredReference } from './structured-reference'
import '../functions/lookup'
import '../functions/references'
import '../functions/sums'

const { findTable, findTableAt } = formulaSeams
afterEach(() => registerFormulaSeams({ findTable, findTableAt }))

/** Creates the table "Sales" in B2:D6, with a header row and a totals row. */
function makeTable(options: Partial<TableInfo> = {}) {
  const sheet = sheetOf([
    [],
    [undefined, 'Item', 'Unit price', 'No. #'],
    [undefined, 'a', 1, 10],
    [undefined, 'b', 2, 20],
    [undefined, 'c', 3, 30],
    [undefined, 'sum', 6, 60],
  ])
  // The range is zero-based: columns 1 to 3 and rows 1 to 5 are B2:D6. With a header and a totals
  // row, the data rows are 3 to 5 on the sheet.
  const table: TableInfo = {
    name: 'Sales',
    sheet,
    range: new CellRectangle(1, 1, 3, 5),
    hasHeaders: true,
    hasTotals: true,
    columnNames: ['Item', 'Unit price', 'No. #'],
    ...options,
  }
  registerFormulaSeams({
    // Ignores case, so that "sales" finds the table while the formula keeps its own spelling of
    // the name.
    findTable: name => (name.toLowerCase() === 'sales' ? table : undefined),
    findTableAt: (_sheet, cell) => (table.range.contains(cell) ? table : undefined),
  })
  return { sheet, table }
}

// The third entry is the text that the formula returns afterwards, and defaults to the typed one.
// "@" is stored as "#This Row", and a table name alone gets empty brackets. The sum over the whole
// table is 66, from 1+2+3 and 10+20+30, because the totals row is not part of the data.
test.each([
  ['Sales[Unit price]', '{1;2;3}'],
  ['sales[UNIT PRICE]', '{1;2;3}', 'sales[Unit price]'],
  ["Sales[No. '#]", '{10;20;30}'],
  ['Sales[[Item]:[Unit price]]', '{"a",1;"b",2;"c",3}'],
  ['Sales[]', '{"a",1,10;"b",2,20;"c",3,30}'],
  ['Sales', '{"a",1,10;"b",2,20;"c",3,30}', 'Sales[]'],
  ['ROWS(sales)+COLUMNS(sales)', '6', 'ROWS(sales[])+COLUMNS(sales[])'],
  ['VLOOKUP("b",Sales,3,FALSE)', '20', 'VLOOKUP("b",Sales[],3,FALSE)'],
  ['SUM(INDIRECT("Sales"))', '66'],
  ['Sales[#Data]', '{"a",1,10;"b",2,20;"c",3,30}'],
  ['Sales[#Headers]', '{"Item","Unit price","No. #"}'],
  ['Sales[[#Totals],[Unit price]]', '6'],
  ['Sales[[#Headers],[#Data],[Item]]', '{"Item";"a";"b";"c"}'],
  ['Sales[[#All],[Unit price]]', '{"Unit price";1;2;3;6}'],
  ['Sales[@Item]', '"b"', 'Sales[[#This Row],[Item]]'],
  ['[@[Unit price]]*2', '4', 'Sales[[#This Row],[Unit price]]*2'],
  ['Sales[[#This Row],[Item]:[Unit price]]', '{"b",2}'],
  ['Sales[Nothing]', '#REF!'],
  ['Other[Item]', '#REF!'],
])('%s evaluates to %s', (text, value, stored = text) => {
  const { sheet } = makeTable()
  // C4 lies in the row of item "b", which decides what "this row" means. It also lies inside the
  // table, which a reference without a table name needs.
  const { formula } = formulaOf(text, sheet, { cell: 'C4' })
  expect(describeValue(formula.calculate())).toBe(value)
  expect(formula.text).toBe(stored)
})

test('missing table parts and rows outside the table evaluate to errors', () => {
  const { sheet } = makeTable({ hasHeaders: false, hasTotals: false })
  const valueAt = (text: string, cell: string) => describeValue(formulaOf(text, sheet, { cell }).formula.calculate())
  expect(valueAt('Sales[#Totals]', 'F9')).toBe('#REF!')
  expect(valueAt('Sales[#Headers]', 'F9')).toBe('#REF!')
  expect(valueAt('Sales[@Item]', 'F9')).toBe('#VALUE!')
  // Without a totals row, row 6 counts as data, so the former label is read. F6 is outside the
  // table's columns, but only its row matters here.
  expect(valueAt('Sales[@Item]', 'F6')).toBe('"sum"')
})

test('column references follow removed and renamed columns, and shift when their formula is copied sideways', () => {
  const { sheet, table } = makeTable()
  const referenceTo = (text: string) => formulaOf(text, sheet).formula.stack[0] as StructuredReference
  const single = referenceTo('Sales[Unit price]')
  const namesOf = (reference: StructuredReference | undefined) => reference?.selection.columns.map(({ name }) => name)

  const shorter = { ...table, columnNames: ['Unit price', 'No. #'] }
  // The column moves from index 1 to 0 because the one before it is gone.
  expect(single.withoutColumns(shorter, new Set(['Item']))!.selection.columns).toEqual([
    { name: 'Unit price', index: 0 },
  ])
  expect(single.withoutColumns(shorter, new Set(['Unit price']))).toBeUndefined()
  // The table never had this column, but may get it later.
  expect(namesOf(referenceTo('Sales[Later]').withoutColumns(shorter, new Set(['Item'])))).toEqual(['Later'])

  // A rename is followed by position: index 1 is now called "B". If the table has only one column
  // left, index 1 no longer exists and the reference is lost.
  expect(namesOf(single.withNewColumnNames({ ...table, columnNames: ['A', 'B', 'C'] }))).toEqual(['B'])
  expect(single.withNewColumnNames({ ...table, columnNames: ['A'] })).toBeUndefined()

  // Shifts wrap around the three columns. From index 1, an offset of 2 gives 3, which becomes 0,
  // and an offset of -4 gives -3, which also becomes 0.
  expect(namesOf(single.moveColumns(table, 2))).toEqual(['Item'])
  expect(namesOf(single.moveColumns(table, -4))).toEqual(['Item'])
  expect(namesOf(referenceTo('Sales[[Item]:[Unit price]]').moveColumns(table, 1))).toEqual(['Item', 'Unit price'])
  // A range moves once a part such as "#Totals" is selected as well, here from columns 0 and 1 to
  // 1 and 2.
  expect(namesOf(referenceTo('Sales[[#Totals],[Item]:[Unit price]]').moveColumns(table, 1))).toEqual([
    'Unit price',
    'No. #',
  ])
})
