/*
 * Checks that tables and sheet filters stay consistent with their cells when rows, columns or
 * blocks are inserted, deleted, moved or copied. A small sheet is built from text rows, a filter
 * is applied where hidden rows matter, and the edit is then judged by ranges, names, cell contents
 * and hidden rows. Tests that keep a description in `before` take it after the set-up, so that
 * undo has to bring back exactly that state. Addresses such as 'A4' count rows from 1, but row and
 * column numbers passed to the model count from 0.
 */
import { expect, test } from 'vitest'
import { registerMissingFunctions } from '../../formula/missing-functions.test-model'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { setNumberFormat } from '../range/range-format'
import { deleteCells, insertCells, insertRows, removeRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { TableStyle, TableStyleElement } from '../tables/table-styles'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { AutoFilterModel } from './auto-filter'
import { applyToColumn, clearFilterColumns } from './filter-apply'
import { addFilterOrTable } from './filter-creation'

registerMissingFunctions()

const at = (address: string): CellRectangle => CellRectangle.fromA1(address)!

/**
 * Each string is a sheet row with its cells separated by `|`. Every address becomes a table,
 * because a style name is passed. Calls of `addFilterOrTable` without one, as in later tests,
 * create the filter of the sheet instead. Sheet2 stays empty and serves as a target for moves.
 */
function openTables(rows: readonly string[], ...addresses: readonly string[]): Worksheet {
  const sheet = testWorkbook({ Sheet1: rows, Sheet2: [] }).sheets[0]!
  sheet.workbook.history.runAction(0, () => {
    for (const address of addresses) addFilterOrTable(sheet, at(address), 'Mine')
  })
  return sheet
}

/**
 * Lists both 'x' and 'y' as filter values and marks only the given texts as shown, so `show('x')`
 * hides the rows with 'y'.
 */
const show = (...texts: string[]) => ({ values: ['x', 'y'].map(text => ({ text, isShown: texts.includes(text) })) })
/**
 * Returns row numbers as they appear in addresses, hence the `row - 1`. Only rows 1 to 6 are
 * examined, so test data has to fit in them.
 */
const hidden = (sheet: Worksheet): number[] => [1, 2, 3, 4, 5, 6].filter(row => sheet.isRowHidden(row - 1))

test("A table doesn't show rows that are hidden by another table beside it", () => {
  const sheet = openTables(['a||b', 'x||x', 'y||x', 'x||y', 'y||y'], 'A1:A5', 'C1:C5')
  const [one, two] = sheet.tables.map(({ name }) => name)
  applyToColumn(sheet, one, 'A1', show('x'))
  applyToColumn(sheet, two, 'C1', show('x'))
  // The first table hides rows 3 and 5, the second one rows 4 and 5. Row 5 is hidden by both, so
  // it must stay hidden when only the second filter is cleared, while row 4 comes back.
  expect(hidden(sheet)).toEqual([3, 4, 5])
  clearFilterColumns(sheet, sheet.autoFilters.findByName(two)!)
  expect(hidden(sheet)).toEqual([3, 5])
  clearFilterColumns(sheet, sheet.autoFilters.findByName(one)!)
  expect(hidden(sheet)).toEqual([])
})

test('A table moves up if as many rows are deleted above it as it has itself', () => {
  const sheet = openTables(['1', '2', '3', 'a', 'x', 'y'], 'A4:A6')
  // Deletes rows 0 to 2 inclusive, which are three rows, as many as A4:A6 has.
  removeRows(sheet, 0, 2)
  expect(sheet.tables.map(({ ref }) => ref?.toA1())).toEqual(['A1:A3'])
})

test('A filter on whole columns stays with its headers, and is removed with them', () => {
  const sheet = openTables(['a|b', 'x|1', 'y|2'])
  const { history } = sheet.workbook
  sheet.autoFilter = new AutoFilterModel({ ref: at('A:B') })
  applyToColumn(sheet, undefined, 'A1', show('x'))
  const before = describeWorkbook(sheet.workbook)
  insertRows(sheet, 0)
  // The start of the filter moves down with its header, but its end can't go beyond the last sheet
  // row, 1048576. The hidden row with 'y' moves from 3 to 4.
  expect([sheet.autoFilter.ref?.toA1(), hidden(sheet)]).toEqual(['A2:B1048576', [4]])
  history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
  removeRows(sheet, 0)
  expect([sheet.autoFilter, hidden(sheet)]).toEqual([undefined, []])
  history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test('A copied table gets its own name, which is used in its formulas', () => {
  const sheet = openTables(['a|b', '1|=Table1[[#This Row],[a]]*2', '2|=Table1[[#This Row],[a]]*2'], 'A1:B3')
  const before = describeWorkbook(sheet.workbook)
  // Row 4 and column 2 are cell C5. The copied formula of B3 lands in D7, where it must read the 2
  // in C7 through the new table name, giving 4.
  moveBlock(sheet, at('A1:B3'), { row: 4, column: 2 }, { isCopy: true })
  const [, copy] = sheet.tables
  expect([copy?.name, copy?.ref?.toA1()]).toEqual(['Table2', 'C5:D7'])
  expect(sheet.visitCell(6, 3, cell => [cell?.formula?.text, cell?.number])).toEqual(['Table2[[#This Row],[a]]*2', 4])
  sheet.workbook.history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test('A copied part of a table keeps its appearance', () => {
  const sheet = openTables(['a', '1', '2'], 'A1:A3')
  const fill = new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xff }) })
  const style = new TableStyle({ wholeTable: new TableStyleElement({ dxf: new CellFormat({ fill }) }) })
  // The key has to be the style name that `openTables` gives its tables, otherwise the fill
  // wouldn't belong to them.
  sheet.workbook.tableStyles.tableStyles.custom.set('Mine', style)
  sheet.outdateFormats()
  const before = describeWorkbook(sheet.workbook)
  // A2 is only a part of the table, so no second table is created. The fill that came from the
  // table style has to be written into the format of D2 itself.
  moveBlock(sheet, at('A2'), { row: 1, column: 3 }, { isCopy: true })
  const color = sheet.visitCell(1, 3, cell => cell?.format?.fill?.fgColor)
  expect([color?.getRgb(undefined), sheet.tables.length]).toEqual([0xff, 1])
  sheet.workbook.history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test.each([
  ['a moved table replaces the filter that it overlaps', 'E1:F3', { row: 3, column: 1 }, false, ['Table1 B4:C6']],
  [
    'a copied table keeps the filter, and is copied as cells',
    'E1:F3',
    { row: 3, column: 1 },
    true,
    ['A1:C6', 'Table1 E1:F3'],
  ],
  ['a filter that is moved over a table is removed', 'A1:C6', { row: 1, column: 5 }, false, ['Table1 E1:F3']],
])('Tables and filters never overlap: %s', (_name, source, target, isCopy, expected) => {
  // Only the first three rows have cells in E and F, for the table. Column A contains just 'a', so
  // filtering by 'x' hides all rows below the header.
  const rows = Array.from({ length: 6 }, (_, row) => (row < 3 ? 'a|b|c||d|e' : 'a|b|c'))
  const sheet = openTables(rows, 'E1:F3')
  addFilterOrTable(sheet, at('A1:C6'))
  applyToColumn(sheet, undefined, 'A1', show('x'))
  const before = describeWorkbook(sheet.workbook)
  moveBlock(sheet, at(source), target, { isCopy })
  const { owners } = sheet.autoFilters
  expect(owners.map(({ table, ref }) => `${table?.name ?? ''} ${ref.toA1()}`.trim())).toEqual(expected)
  // A removed filter must show its rows again. When copying, the filter survives and its rows stay
  // hidden.
  expect(hidden(sheet)).toEqual(isCopy ? [2, 3, 4, 5, 6] : [])
  sheet.workbook.history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test('A filtered table keeps its rows hidden when single cells are inserted or deleted', () => {
  const sheet = openTables(['', 'a|b', 'x|1', 'y|2', 'x|3', ''], 'A2:B5')
  applyToColumn(sheet, 'Table1', 'A2', show('x'))
  const { history } = sheet.workbook
  const start = history.currentIndex
  const before = describeWorkbook(sheet.workbook)
  // Only cells in A:B shift, not whole rows, so the hidden state has to follow the 'y' cell: from
  // row 4 to 5, then to 6, then back to 5. The last edit deletes the header in row 3.
  const states = [
    () => insertCells(sheet, at('A1:B1'), 'down'),
    () => insertCells(sheet, at('A5:B5'), 'down'),
    () => deleteCells(sheet, at('A4:B4'), 'up'),
    () => deleteCells(sheet, at('A1:B3'), 'up'),
  ].map(edit => {
    edit()
    return hidden(sheet)
  })
  // The inserted row is shown. Without its header, the list has no filter any more.
  expect(states).toEqual([[5], [6], [5], []])
  while (history.currentIndex > start) history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test('After the deletion of a filtered column or a move, a filter shows numbers with a new format, but no others', () => {
  const sheet = openTables(['Price|Kind', '5|x', '6|x', '5|y', '5.4|x'])
  addFilterOrTable(sheet, at('A1:B5'))
  setNumberFormat(sheet.getRangeByAddress('A5')!, '0.0')
  const values = ['5', '6', '5.4'].map(text => ({ text, isShown: text === '5' }))
  applyToColumn(sheet, undefined, 'A1', { values })
  applyToColumn(sheet, undefined, 'B1', show('x'))
  // The filter was set with the text '5', but the cells now display 5.00. Row 4 must still match
  // once the Kind filter, which hid it, is deleted. Row 5 contains 5.4 and stays hidden.
  setNumberFormat(sheet.getRangeByAddress('A2:A4')!, '0.00')
  deleteCells(sheet, at('B:B'), 'left')
  expect(hidden(sheet)).toEqual([3, 5])
  sheet.workbook.history.undo()
  const targetSheet = sheet.workbook.sheets[1]!
  // Undo has restored the Kind filter, so row 4 is hidden again on the target sheet, and the
  // source sheet shows all its rows.
  moveBlock(sheet, at('A1:B5'), { row: 0, column: 3 }, { targetSheet })
  expect([hidden(sheet), hidden(targetSheet)]).toEqual([[], [3, 4, 5]])
})

test('Cells that are moved or copied into a table header rename its columns', () => {
  const sheet = openTables(['a|b', '1|2', '', 'b|', '7|8'], 'A1:B2')
  const columns = () =>
    sheet.tables.map(({ ref, columns: all }) => `${ref?.toA1()} ${all?.map(({ name }) => name).join()}`)
  const { history } = sheet.workbook
  const before = describeWorkbook(sheet.workbook)
  expect(moveBlock(sheet, at('A4:A5'), { row: 0, column: 0 }, { isCopy: true })).toBe(c_oZylError.ID.No)
  // The copied header 'b' equals the name of the second column, so it gets a number to stay
  // unique.
  expect(columns()).toEqual(['A1:B2 b2,b'])
  history.undo()
  expect(moveBlock(sheet, at('B4:B5'), { row: 0, column: 0 })).toBe(c_oZylError.ID.No)
  // B4 is empty, and a column needs a name, so a default one is used.
  expect(columns()).toEqual(['A1:B2 Column1,b'])
  history.undo()
  // These cells replace the whole table.
  moveBlock(sheet, at('A4:B5'), { row: 0, column: 0 })
  expect(columns()).toEqual(['A1:B2 b,Column1'])
  history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
  // Moving a header cell out of its table is refused, unlike moving cells into a header.
  expect(moveBlock(sheet, at('A1'), { row: 5, column: 0 })).toBe(c_oZylError.ID.TableCutError)
})

test('A filter stays when other cells are moved over its whole range', () => {
  const sheet = openTables(['a|b', 'x|2', 'y|3', '', 'c|d', 'y|8', 'x|9'])
  addFilterOrTable(sheet, at('A1:B3'))
  applyToColumn(sheet, undefined, 'A1', show('x'))
  const before = describeWorkbook(sheet.workbook)
  // The moved cells bring no filter of their own, and the existing one starts exactly at the
  // target, so it keeps its range and takes over the new contents.
  moveBlock(sheet, at('A5:B7'), { row: 0, column: 0 })
  expect(sheet.autoFilter?.ref?.toA1()).toBe('A1:B3')
  sheet.workbook.history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})
