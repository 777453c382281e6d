/*
 * Checks how pivot tables and their sources react when the sheets around them are edited.
 * Structural edits return an error id, while typing and clearing report through an event, so the
 * tests collect both. Expected places are written as cell addresses, and each edit starts from the
 * layout left by the one before it. Undo is used throughout to return to an earlier state, which
 * also proves that pivot tables and sources are restored together with the cells.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { copyWorksheet, removeWorksheet } from '../model/book/workbook-sheets'
import { CellRectangle } from '../model/cell-rectangle'
import { makeTable, rangeForAdd } from '../model/filters/filter-creation'
import { clearRange } from '../model/range/range-clear'
import { renameWorksheet } from '../model/sheet-settings'
import { insertCells, insertRows, removeRows } from '../model/structure/insert-delete'
import { moveBlock } from '../model/structure/move-block'
import { replaceTable } from '../model/tables/table-changes'
import { TableColumn, TablePart } from '../model/tables/table-part'
import { PivotSheet } from './layout/pivot-sheets.test-model'
import { pivotWorkbook, placesOf, sourceOf } from './pivot.test-model'
import { replacePivotCache } from './pivot-store'

const { No, PivotTableChangeError } = c_oZylError.ID
const area = (address: string): CellRectangle => CellRectangle.fromA1(address)!

test('pivot tables are moved and removed only as a whole, and other edits of their cells are refused', () => {
  const workbook = pivotWorkbook()
  const sheet = workbook.sheets[1]!
  const range = (address: string) => sheet.getRangeByAddress(address)!
  const errors: unknown[] = []
  // Setting a text and clearing a range are checked through this event, so their refusals are
  // collected here.
  workbook.eventBus.handle('zyl_onError', id => void errors.push(id))
  const before = placesOf(workbook)

  // A table's page fields begin in the first row, and the row between them and the table belongs to it too.
  expect([insertRows(sheet, 1), insertRows(sheet, 4), removeRows(sheet, 5, 8)]).toEqual([
    PivotTableChangeError,
    PivotTableChangeError,
    PivotTableChangeError,
  ])
  // Only column A would shift down, which would tear apart a table in columns A and B.
  expect(insertCells(sheet, area('A1:A1'), 'down')).toBe(PivotTableChangeError)
  expect(moveBlock(sheet, area('A3:B4'), { row: 20, column: 0 })).toBe(PivotTableChangeError)
  // The moved cells contain no pivot table, but their target B1:B9 cuts through one.
  expect(moveBlock(sheet, area('H1:H9'), { row: 0, column: 1 })).toBe(PivotTableChangeError)
  expect(makeTable(sheet, rangeForAdd(sheet, area('B5:D8')), 'TableStyleLight1')).toBe(PivotTableChangeError)
  range('B4').setValueText('typed')
  clearRange(range('A4:B4'), 'contents')
  // Nothing has moved, and the two errors come from the typing and the clearing.
  expect([placesOf(workbook), errors]).toEqual([before, [PivotTableChangeError, PivotTableChangeError]])

  // The inserted cells span the full width of the first table, so it shifts down by two rows as a
  // whole.
  expect(insertCells(sheet, area('A1:C2'), 'down')).toBe(No)
  // The block holds the second table with its filters, and moves nine rows down, from row 1 to row
  // 10.
  expect(moveBlock(sheet, area('E1:G8'), { row: 9, column: 4 })).toBe(No)
  expect(placesOf(workbook)[1]).toEqual(['One A5:B8', 'Two E12:F15'])
  // Copying a part is allowed because the table itself stays as it is.
  expect(moveBlock(sheet, area('A5:A5'), { row: 30, column: 0 }, { isCopy: true })).toBe(No)
  // This range covers the whole first table, so the table is removed with its contents. The row
  // indexes 9 to 15 below are rows 10 to 16, which hold all of the second one.
  clearRange(range('A3:C8'), 'contents')
  removeRows(sheet, 9, 15)
  expect(placesOf(workbook)[1]).toEqual([])
  // Undo returns false when no step is left, which ends the loop.
  while (workbook.history.undo());
  expect(placesOf(workbook)).toEqual(before)
  // Row 0 and column 5 is F1, a filter cell above the table, and it belongs to the table too. D1
  // lies between the two tables.
  expect(sheet.getPivotTableAt(0, 5)?.name).toBe('Two')
  expect(sheet.getPivotTableAt(0, 3)).toBeUndefined()
})

test('cells between and beside the filters above a pivot table can be typed in, copied to and moved away', () => {
  const { sheet } = new PivotSheet({ rows: [0], columns: [2], pages: [1] })
  // Reads the text back, because a refused edit leaves the old one in place.
  const type = (address: string): unknown => {
    sheet.getRangeByAddress(address)!.setValueText('mine')
    return sheet.getRangeByAddress(address)!.getValueText()
  }
  // A1 and B1 are the filter and B4 is inside the table, so these three refuse the text.
  expect(['A1', 'B1', 'C1', 'D1', 'A2', 'C2', 'B4'].filter(address => type(address) === 'mine')).toEqual([
    'C1',
    'D1',
    'A2',
    'C2',
  ])
  expect([sheet.getPivotTableAt(0, 1)?.name, sheet.getPivotTableAt(0, 2)]).toEqual(['Pivot', undefined])
  const move = (from: string, column: number, isCopy: boolean) =>
    moveBlock(sheet, area(from), { row: 0, column }, { isCopy })
  expect([move('C1', 3, true), move('C1', 9, false)]).toEqual([No, No])
  // The first would overwrite the filter in B1, and the second would take B1 away from its table.
  expect([move('D1', 1, true), move('B1:C1', 9, false)]).toEqual([PivotTableChangeError, PivotTableChangeError])
})

test('the pivot tables of a copied sheet use the same cache', () => {
  const workbook = pivotWorkbook()
  copyWorksheet(workbook, workbook.sheets[1]!)
  const [, first, second] = workbook.sheets
  expect(second!.pivotTables.map(({ name, cache }) => [name, cache])).toEqual([
    ['One', 'cache'],
    ['Two', 'cache'],
  ])
  // Names and cache are kept, but the id must differ, as tables are looked up by it.
  expect(second!.pivotTables[0]!.id).not.toBe(first!.pivotTables[0]!.id)
})

test('a pivot source follows its table, and becomes a cell range when the table is removed', () => {
  const workbook = pivotWorkbook()
  const [data] = workbook.sheets
  const columns = ['Region', 'Product', 'Day', 'Sales'].map(name => new TableColumn({ name }))
  const table = new TablePart({ displayName: 'Sales', ref: area('A1:D5'), columns }).share()
  replaceTable(data!, undefined, table)
  const cache = workbook.pivotCaches.get('cache')!
  const source = cache.cacheSource!.copy()
  // Sheet and range are cleared so that the name alone identifies the source. The records are
  // copied at each level because the stored ones are shared.
  source.worksheetSource = Object.assign(source.worksheetSource!.copy(), {
    sheet: undefined,
    ref: undefined,
    name: 'Sales',
  })
  replacePivotCache(workbook, cache, Object.assign(cache.copy(), { cacheSource: source }))

  const renamed = Object.assign(data!.tables[0]!.copy(), { displayName: 'Turnover' })
  replaceTable(data!, data!.tables[0], renamed)
  expect(sourceOf(workbook)).toBe('Turnover')
  // The table moves from A1:D5 to A2:D6, so the range that replaces its name must be the current
  // one.
  insertRows(data!, 0)
  replaceTable(data!, data!.tables[0], undefined)
  expect(sourceOf(workbook)).toBe('Data!A2:D6')
  workbook.history.undo()
  expect(sourceOf(workbook)).toBe('Turnover')
  workbook.history.redo()
  expect(sourceOf(workbook)).toBe('Data!A2:D6')
  workbook.history.undo()
  // The rows of the table are deleted with it, so no range is left to refer to and the source
  // keeps the name.
  removeRows(data!, 1, 6)
  expect([data!.tables.length, sourceOf(workbook)]).toEqual([0, 'Turnover'])
  workbook.history.undo()
  // The reference keeps its text when its sheet is deleted, and is valid again after undo.
  removeWorksheet(workbook, 0)
  workbook.history.undo()
  renameWorksheet(workbook.sheets[0]!, 'New')
  // The source takes the new sheet name, so it still followed the table after the sheet was
  // restored.
  replaceTable(data!, data!.tables[0], undefined)
  expect(sourceOf(workbook)).toBe('New!A2:D6')
})
