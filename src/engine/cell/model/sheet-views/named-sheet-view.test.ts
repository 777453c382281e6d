/*
 * Checks that the filters of named views stay attached to the right columns and tables. Each test
 * builds a small workbook, stores a view through `addNamedSheetView`, changes the sheet or a table
 * name, and reads the view back from the sheet. Undo then has to bring back the earlier state.
 * Views are replaced rather than edited in place, so the results are looked up again for every
 * check.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { FilterColumn } from '../filters/filter-column'
import { insertColumns, removeColumns } from '../structure/insert-delete'
import { replaceTable } from '../tables/table-changes'
import { columnNamesFromHeader } from '../tables/table-column-names'
import { TablePart } from '../tables/table-part'
import { ValidationFormula } from '../validation/validation-formula'
import { ValidationRule, ValidationType } from '../validation/validation-rule'
import { validationRules } from '../validation/validation-store'
import { copyWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { NamedSheetView, NamedSheetViewFilter, NsvColumnFilter } from './named-sheet-view'
import { addNamedSheetView, renameTableInViews } from './view-changes'

test('Filters of a named view move with their columns and are deleted with them', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  // The column number is stored twice, in the column filter and in the `FilterColumn` inside it,
  // and both have to move together.
  const columnFilters = [0, 2].map(colId => new NsvColumnFilter({ colId, filter: new FilterColumn({ colId }) }))
  const filter = new NamedSheetViewFilter({ ref: new CellRectangle(1, 0, 3, 9), columnFilters })
  addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine', filters: [filter] }))
  const before = describeWorkbook(workbook)
  const shown = () => {
    const { ref, columnFilters: columns } = sheet.namedViews[0]!.filters![0]!
    return [ref?.toA1(), columns?.map(({ colId, filter: columnFilter }) => [colId, columnFilter?.colId])]
  }
  // One column is inserted at C. The range B1:D10 grows to B1:E10, and the filter on D moves to E,
  // which is position 3 counted from B.
  insertColumns(sheet, 2, 2)
  expect(shown()).toEqual([
    'B1:E10',
    [
      [0, 0],
      [3, 3],
    ],
  ])
  // Deleting B drops its filter. The other one moves from E back to D, now position 2 of B1:D10.
  removeColumns(sheet, 1, 1)
  expect(shown()).toEqual(['B1:D10', [[2, 2]]])
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('Named views and validation rules of a copied sheet use the new names of its tables', () => {
  const workbook = testWorkbook({ Data: ['Sold', '2'] })
  const sheet = workbook.sheets[0]!
  const ref = new CellRectangle(0, 0, 0, 1)
  replaceTable(
    sheet,
    undefined,
    new TablePart({ ref, displayName: 'Sales', columns: columnNamesFromHeader(sheet, ref) }),
  )
  // The second filter belongs to no table, so its missing name has to survive copying and
  // renaming.
  const filters = [new NamedSheetViewFilter({ ref, tableName: 'Sales' }), new NamedSheetViewFilter({ ref })]
  addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine', filters }))
  const formula1 = new ValidationFormula({ text: 'ROWS(Sales[Sold])>0' })
  validationRules.add(sheet, new ValidationRule({ type: ValidationType.custom, formula1, ranges: [ref] }))
  copyWorksheet(workbook, sheet)
  const namesOn = (index: number) => workbook.sheets[index]?.namedViews[0]?.filters?.map(({ tableName }) => tableName)
  expect(workbook.sheets[1]?.validations[0]?.formula1?.text).toBe('ROWS(Table1[Sold])>0')
  expect(namesOn(1)).toEqual(['Table1', undefined])
  // The different case shows that table names are matched without regard to it.
  renameTableInViews(sheet, 'SALES', 'Sold')
  expect(namesOn(0)).toEqual(['Sold', undefined])
  workbook.history.undo()
  expect(namesOn(0)).toEqual(['Sales', undefined])
})
