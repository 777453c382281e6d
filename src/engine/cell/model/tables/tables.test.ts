/*
 * Checks how tables behave when the sheet around and inside them is edited: names of columns,
 * ranges, filters, totals, stripes and the formulas that refer to the table. Most tests build a
 * small workbook from rows of text in which "|" separates the cells, add a table named `Sales`
 * through `openTable`, edit the sheet and read cells or column names back. Where undo matters, the
 * output of `describeWorkbook` is kept before the edit and compared after undoing, so a leftover
 * in that description makes the test fail. The engine is reset after each test.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont, CellVertAlign } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { registerMissingFunctions } from '../../formula/missing-functions.test-model'
import { CellRectangle } from '../cell-rectangle'
import { TextRun } from '../cells/cell-access'
import { setRuns, setTypedText } from '../cells/cell-values'
import { AutoFilterModel } from '../filters/auto-filter'
import { applyFilter } from '../filters/filter-rows'
import { addFilterOrTable } from '../filters/filter-creation'
import { FilterColumn } from '../filters/filter-column'
import { TopFilter } from '../filters/top-filter'
import { promote } from '../fill/promote'
import { resolveCellFormat } from '../formatting-layers/layers'
import { clearRange } from '../range/range-clear'
import { sortRange } from '../range/range-sort'
import { setRowsHidden } from '../lines/sheet-sizes'
import { insertCells, insertColumns, insertRows, removeColumns, removeRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { initAfterOpen } from '../book/workbook-opening'
import { copyWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { changeTableRange, replaceTable, withoutColumns } from './table-changes'
import { columnNamesFromHeader, makeUniqueColumnName, nextInsertedColumnName } from './table-column-names'
import { TableColumn, TablePart, TableStyleInfo, TotalsRowFunction } from './table-part'
import { TableStyle, TableStyleElement } from './table-styles'
import { totalsFormula, withCurrentTotals } from './table-totals'

registerMissingFunctions()
afterEach(resetEngine)

const columnsOf = (...names: readonly string[]): TableColumn[] => names.map(name => new TableColumn({ name }))
/**
 * Missing columns give an empty list and a column without a name gives an empty text, so a failed
 * test shows a difference in names instead of throwing.
 */
const namesOf = (columns: readonly Readonly<TableColumn>[] = []): string[] => columns.map(({ name = '' }) => name)

/**
 * Opens a workbook with the rows in its first sheet and an empty second sheet, and turns `address`
 * into a table. The options are applied last, so `columns` in them replaces the names that were
 * read from the header row.
 */
function openTable(
  address: string,
  rows: readonly string[],
  options: Partial<ConstructorParameters<typeof TablePart>[0]> = {},
): Worksheet {
  const sheet = testWorkbook({ Sheet1: rows, Sheet2: [] }).sheets[0]!
  const ref = CellRectangle.fromA1(address)!
  const columns = columnNamesFromHeader(sheet, ref)
  // With undefined as the old table, the new one is added. This is a step in the history, which
  // matters to tests that undo everything.
  replaceTable(sheet, undefined, new TablePart({ displayName: 'Sales', ref, columns, ...options }))
  return sheet
}

/**
 * Reads only the top left cell of the address. A number is returned as text, an error as its text
 * such as "#VALUE!", and an empty cell as undefined.
 */
const textOf = (sheet: Worksheet, address: string): string | undefined => {
  const { r1, c1 } = CellRectangle.fromA1(address)!
  return sheet.visitCell(r1, c1, cell => cell?.text ?? cell?.number?.toString())
}

test('A formula that was filled down beyond its table reads its own row, and is an error outside the table', () => {
  const sheet = openTable('A1:B4', ['a|b', '1|=Sales[@a]*2', '2', '3'])
  // Fills three more cells downwards, B3 to B5. The table ends in row 4, so B5 is the one copy
  // that has no table row to read.
  promote(sheet.getRangeByAddress('B2')!, true, 3)
  // Changing A4 after the fill shows that the copy in B4 follows its own row: it becomes 5 * 2 =
  // 10 instead of 3 * 2 = 6.
  sheet.getRangeByAddress('A4')!.setValueText('5')
  expect(['B2', 'B3', 'B4', 'B5'].map(address => textOf(sheet, address))).toEqual(['2', '4', '10', '#VALUE!'])
})

test('Formulas that were filled down are recalculated when cells are moved out of their table', () => {
  const sheet = openTable('A1:A4', ['a|=SUM(Sales[a])', '1', '2', '3'])
  promote(sheet.getRangeByAddress('B1')!, true, 2)
  // The arguments of `CellRectangle` are first column, first row, last column and last row,
  // counted from 0. This one is A3, whose 2 moves to F9, so the sum drops from 6 to 1 + 3 = 4 in
  // the original and in both copies.
  moveBlock(sheet, new CellRectangle(0, 2), { row: 8, column: 5 })
  expect(['B1', 'B2', 'B3'].map(address => textOf(sheet, address))).toEqual(['4', '4', '4'])
})

describe('column names', () => {
  test('are read from the header row and made unique', () => {
    const sheet = testWorkbook({ Sheet1: [`Name|name|||${'x'.repeat(300)}|5`] }).sheets[0]!
    const names = namesOf(columnNamesFromHeader(sheet, new CellRectangle(0, 0, 5, 3)))
    // The comparison of names ignores case, so "name" after "Name" gets a 2. Empty header cells
    // get generated names, and the number 5 becomes the text "5". The long name is taken out here
    // and checked below.
    expect(names.toSpliced(4, 1)).toEqual(['Name', 'name2', 'Column2', 'Column3', '5'])
    expect(names[4]).toHaveLength(254)
    // The header cell must hold the shortened name too, otherwise the sheet and the table would
    // disagree about the column.
    expect(textOf(sheet, 'E1')).toBe(names[4])
  })

  test('get unused numbers for new columns', () => {
    expect(makeUniqueColumnName(columnsOf('Column1', 'column3'))).toBe('Column2')
    // The index is that of the column from which the new name is derived. Column4 is taken, so 2
    // is appended to "Column3". If Column32 is taken as well, 12 is appended. A column without a
    // number at its end, such as "a", leads to the next free general name.
    expect(nextInsertedColumnName(columnsOf('Column3', 'Column4'), 0)).toBe('Column32')
    expect(nextInsertedColumnName(columnsOf('Column3', 'Column4', 'Column32'), 0)).toBe('Column312')
    expect(nextInsertedColumnName(columnsOf('a', 'Column1'), 0)).toBe('Column2')
  })
})

test('Functions of the totals row become SUBTOTAL formulas', () => {
  const table = new TablePart({ displayName: 'Sales' })
  // Each column gets a `totalsRowFormula`, which shows that only the function `custom` uses it.
  // The others build their formula from the number of the function and the names of table and
  // column.
  const formula = (name: string, totalsRowFunction?: TotalsRowFunction): string | undefined =>
    totalsFormula(table, new TableColumn({ name, totalsRowFunction, totalsRowFormula: 'MAX(A1,2)' }))
  expect(formula('Amount', TotalsRowFunction.sum)).toBe('SUBTOTAL(109,Sales[Amount])')
  expect(formula('Amount', TotalsRowFunction.countNums)).toBe('SUBTOTAL(102,Sales[Amount])')
  // Brackets inside a column name need an apostrophe before them, because they would otherwise end
  // or open a part of the reference.
  expect(formula('Net [EUR]', TotalsRowFunction.count)).toBe("SUBTOTAL(103,Sales[Net '[EUR']])")
  expect(formula('Amount', TotalsRowFunction.custom)).toBe('MAX(A1,2)')
  // Without a function there is no number to look up, so the result is undefined although the
  // column has a formula.
  expect(formula('Amount')).toBeUndefined()
})

describe('changing the range of a table', () => {
  const rows = ['a|b|c|d', '1|2|3|4', '5|6|7|8', '=B2|=C2|=D2|', '||||']

  test('keeps the remaining columns, and the values of the old totals row', () => {
    // The table has the columns b and c, and row 4 is its totals row, with =C2 in B4 and =D2 in
    // C4.
    const sheet = openTable('B1:C4', rows, { totalsRowCount: 1 })
    const before = describeWorkbook(sheet.workbook)
    const [table] = sheet.tables
    // The new range is C1:D5. It drops b, keeps c and takes in d, whose name comes from D1.
    changeTableRange(sheet, table!, new CellRectangle(2, 0, 3, 4))
    const [changed] = sheet.tables
    expect(namesOf(changed!.columns)).toEqual(['c', 'd'])
    // The remaining column must be the same object, so that its other settings are kept and not
    // just its name.
    expect(changed!.columns![0]).toBe(table!.columns![1])
    // B4 was in the old totals row and is outside the new range. Its formula =C2 has been replaced
    // by the result, 3.
    expect(sheet.visitCell(3, 1, cell => [cell?.formula, cell?.number])).toEqual([undefined, 3])
    // A single undo must bring back both the range and the formulas of the totals row.
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('reads new names from the row above if the table has no header row', () => {
    const sheet = openTable('A1:B2', rows, { headerRowCount: 0, columns: columnsOf('x', 'y') })
    // The range becomes A1:C3. No row is above it, so the new third column gets a generated name.
    changeTableRange(sheet, sheet.tables[0]!, new CellRectangle(0, 0, 2, 2))
    expect(namesOf(sheet.tables[0]!.columns)).toEqual(['x', 'y', 'Column1'])
    // The range becomes A2:D3, and row 1 is now above it. Only the added column reads its name
    // there: it becomes "d", while "Column1" stays although C1 contains "c".
    changeTableRange(sheet, sheet.tables[0]!, new CellRectangle(0, 1, 3, 2))
    expect(namesOf(sheet.tables[0]!.columns)).toEqual(['x', 'y', 'Column1', 'd'])
  })

  test.each([
    ['C:D', ['b', 'e', 'f']],
    ['A:B', ['c', 'd', 'e', 'f']],
    ['F:H', ['b', 'c', 'd', 'e']],
    ['A:G', undefined],
    ['G:H', ['b', 'c', 'd', 'e', 'f']],
  ])('deleting the sheet columns %s leaves the table columns %j', (address, names) => {
    // The table covers B1:F4 and each column is named after its sheet column, so the expected
    // names are the letters that the deleted address doesn't contain.
    const table = new TablePart({ ref: new CellRectangle(1, 0, 5, 3), columns: columnsOf('b', 'c', 'd', 'e', 'f') })
    const { c1, c2 } = CellRectangle.fromA1(address)!
    const changed = withoutColumns(table, c1, c2)
    // Undefined means that no column is left and the table goes. It is passed on as it is, because
    // `namesOf` would turn it into an empty list.
    expect(changed && namesOf(changed.columns)).toEqual(names)
  })
})

describe('inserting and deleting rows and columns', () => {
  // The two data rows give 1 + 2 = 3 and 3 + 4 = 7, so the total is 10.
  const rows = [
    'Net|Tax|Sum',
    '1|2|=SUM(Sales[@[Net]:[Tax]])',
    '3|4|=SUM(Sales[@[Net]:[Tax]])',
    'Total||=SUM(Sales[Sum])',
    'below',
  ]

  test('still calculates formulas that refer to the table', () => {
    const sheet = openTable('A1:C4', rows, { totalsRowCount: 1 })
    const { history, dependencyGraph } = sheet.workbook
    dependencyGraph.recalculate()
    const results = (): (string | undefined)[] => [textOf(sheet, 'C4'), textOf(sheet, 'D5'), textOf(sheet, 'B3')]
    insertRows(sheet, 0)
    // After the first insertion the header is at index 1, so this row goes directly below it and
    // becomes part of the table, which grows to A2:C6.
    insertRows(sheet, 2)
    insertColumns(sheet, 1)
    // The inserted column B has no header text and gets a generated one. The total has moved from
    // C4 to D6, and the empty row and column don't change it.
    expect([textOf(sheet, 'B2'), textOf(sheet, 'D6')]).toEqual(['Column1', '10'])
    expect(sheet.tables[0]!.ref!.toA1()).toBe('A2:D6')
    // This deletes the column Net, to which the formulas in Sum refer. Their errors reach the
    // total as well.
    removeColumns(sheet, 0)
    expect(textOf(sheet, 'C6')).toBe('#REF!')
    history.undo()
    expect(textOf(sheet, 'D6')).toBe('10')
    // Undoing everything also takes back the table that `openTable` added. One redo therefore
    // restores only that table, without the inserted rows and column, and its total is in C4
    // again.
    history.undo({ all: true })
    history.redo()
    expect(results()[0]).toBe('10')
  })

  test.each([
    [2, 2, 'A1:C3', true],
    [2, 3, 'A1:C2', false],
    // A table keeps one data row even if all are deleted.
    [1, 2, 'A1:C3', true],
    [1, 3, 'A1:C2', false],
    [0, 1, undefined, false],
  ])('deleting row indexes %i to %i leaves the table %s (totals row: %s)', (first, last, address, hasTotals) => {
    // Index 0 is the header row, 1 and 2 are data rows and 3 is the totals row. Deleting the
    // header row removes the whole table, and deleting the totals row leaves a table without one.
    const sheet = openTable('A1:C4', rows, { totalsRowCount: 1 })
    const before = describeWorkbook(sheet.workbook)
    removeRows(sheet, first, last)
    const [table] = sheet.tables
    expect([table?.ref?.toA1(), table?.hasTotalsRow ?? false]).toEqual([address, hasTotals])
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test.each<[string, (sheet: Worksheet) => unknown]>([
    ['its header row', sheet => removeRows(sheet, 0)],
    ['its filtered column', sheet => removeColumns(sheet, 0)],
    ['all its columns', sheet => removeColumns(sheet, 0, 1)],
    ['its place', sheet => moveBlock(sheet, new CellRectangle(0, 0, 1, 3), { row: 0, column: 5 })],
    ['its rows', sheet => moveBlock(sheet, new CellRectangle(0, 0, 1, 3), { row: 8, column: 0 })],
  ])('when an edit changes %s, a filtered table hides only the rows that it still filters', (what, edit) => {
    const sheet = openTable('A1:B4', ['a|b', '1|x', '2|x', '3|x'])
    const { history } = sheet.workbook
    // The filter keeps only values from 3 upwards in the first column, so the rows with 1 and 2,
    // at indexes 1 and 2, are hidden.
    const column = new FilterColumn({ colId: 0, top10: new TopFilter({ val: 1, filterVal: 3 }) })
    const autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 1, 3), filterColumns: [column] })
    // The filter must belong to the table before the edit, since the edits are expected to adjust
    // or remove it together with the table. A changed copy replaces the table in the sheet.
    replaceTable(sheet, sheet.tables[0], Object.assign(sheet.tables[0]!.copy(), { autoFilter }))
    applyFilter(sheet, autoFilter)
    const before = describeWorkbook(sheet.workbook)
    edit(sheet)
    // Twelve rows are enough to include the table after its move to index 8, where its last row
    // has index 11.
    const hidden = Array.from({ length: 12 }, (_, row) => row).filter(row => sheet.isRowHidden(row))
    // A move sideways leaves the same rows hidden. A move down by 8 hides 1 + 8 and 2 + 8 instead
    // and shows the old rows. Without its header row or its filtered column, the table filters
    // nothing and all rows are visible.
    expect(hidden).toEqual(what === 'its place' ? [1, 2] : what === 'its rows' ? [9, 10] : [])
    history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('refuses an edit that would split the table', () => {
    const sheet = openTable('A1:C4', rows)
    // Moving A2:B2 down would shift two of the three table columns, and moving A2 to the right
    // would shift one of its rows. Both edits are refused with an error number.
    expect(insertCells(sheet, new CellRectangle(0, 1, 1, 1), 'down')).toBe(330)
    expect(insertCells(sheet, new CellRectangle(0, 1), 'right')).toBe(330)
  })
})

test('A header cell keeps the fonts of its words when a list becomes a table and the column gets the same name again', () => {
  const sheet = testWorkbook({ Sheet1: [' | Size', '1 | 2'] }).sheets[0]!
  const low = new CellFont({ vertAlign: CellVertAlign.subscript })
  const runs = [new TextRun('CO'), new TextRun('2', low)]
  // The same text runs are entered twice: first into an ordinary cell, then into the header cell
  // of the new table. The second time the name CO2 doesn't change, and the cell must not fall back
  // to plain text without the subscript.
  const type = () => sheet.workbook.history.runAction(0, () => sheet.changeCell(0, 0, cell => setRuns(cell, runs)))
  type()
  addFilterOrTable(sheet, CellRectangle.fromA1('A1:B2')!, 'TableStyleMedium2')
  type()
  expect(namesOf(sheet.tables[0]!.columns)).toEqual(['CO2', 'Size'])
  expect(sheet.visitCell(0, 0, cell => cell?.runs?.map(({ font }) => font?.vertAlign))).toEqual([
    undefined,
    low.vertAlign,
  ])
})

test('Typing into a header cell renames the column, also in formulas', () => {
  const sheet = openTable('A1:B3', ['a|b', '1|2', '3|4'])
  const { history } = sheet.workbook
  const type = (text: string, column = 0): void =>
    history.runAction(0, () => void sheet.changeCell(0, column, cell => setTypedText(cell, text)))
  // The formula is in C1, next to the table, and adds 1 + 3 = 4. It is entered before the workbook
  // is described, so the undo steps below don't reach it.
  type('=SUM(Sales[a])', 2)
  const before = describeWorkbook(sheet.workbook)
  const shown = (): unknown[] => [
    namesOf(sheet.tables[0]!.columns)[0],
    sheet.visitCell(0, 0, cell => cell?.text),
    sheet.visitCell(0, 2, cell => `${cell?.formula?.text} ${cell?.number}`),
  ]
  // "B" collides with the other column, b, and gets a 2. A header cell keeps "=1+1" as text
  // instead of calculating it, and an empty text leads to a generated name.
  for (const [text, name] of [
    ['2020', '2020'],
    ['B', 'B2'],
    ['=1+1', '=1+1'],
    ['', 'Column1'],
  ] as const) {
    type(text)
    // Column, header cell and formula must show the same name after each step, and the sum must
    // still be that of the first column.
    expect(shown()).toEqual([name, name, `SUM(Sales[${name}]) 4`])
  }
  for (let i = 0; i < 4; i++) history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test.each<[string, (sheet: Worksheet) => unknown, string, string]>([
  ['cleared', sheet => clearRange(sheet.getRangeByAddress('B1:C1')!, 'all'), 'Column1 Column2', '1'],
  ['filled', sheet => promote(sheet.getRangeByAddress('A1')!, false, 2), '=B2 =C2', '1'],
  ['sorted', sheet => sortRange(sheet.getRangeByAddress('B1:C2')!, [{ line: 1 }], { byColumns: true }), 'b a', '1'],
])('Header cells that are %s together rename their columns', (_, change, names, sum) => {
  // The data cells are 1 under a and 0 under b, so the sum reveals which column the formula reads.
  // Clearing and filling rename the columns in place. Sorting by the data row puts 0 before 1, so
  // a moves to C1 together with its 1, and the formula must follow it.
  const sheet = openTable('B1:C2', ['=A2|a|b', '0|1|0'])
  const { workbook } = sheet
  const reader = workbook.sheets[1]!.getRangeByIndexes(0, 0)
  reader.setValueText('=SUM(Sales[a])')
  const before = describeWorkbook(workbook)
  change(sheet)
  expect(namesOf(sheet.tables[0]!.columns).join(' ')).toBe(names)
  expect(`${textOf(sheet, 'B1')} ${textOf(sheet, 'C1')}`).toBe(names)
  expect(reader.getValueText()).toBe(sum)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('A formula that is replaced while its table changes no longer depends on the table', () => {
  const sheet = openTable('A1:B2', ['a|b|=SUM(Sales[a])', '1|2'])
  const { history, dependencyGraph } = sheet.workbook
  // Both changes are in one action: the table change affects the formula in C1, which is then
  // replaced before the action ends. If the old formula were still registered, two readers would
  // be found.
  history.runAction(0, () => {
    changeTableRange(sheet, sheet.tables[0]!, CellRectangle.fromA1('A1:B3')!)
    sheet.changeCell(0, 2, cell => setTypedText(cell, '=SUM(Sales[b])'))
  })
  expect(dependencyGraph.readersOfName('Sales').map(({ text }) => text)).toEqual(['SUM(Sales[b])'])
})

test('Custom totals are saved with the current formulas of their cells', () => {
  const custom = new TableColumn({ name: 'a', totalsRowFunction: TotalsRowFunction.custom, totalsRowFormula: 'A2*2' })
  const sheet = openTable('A1:A3', ['a', '1', '=A2*2'], { totalsRowCount: 1, columns: [custom] })
  // The totals cell moves to A4 and its formula becomes A3*2, while the column was created with
  // A2*2. Saving must take the text from the cell.
  insertRows(sheet, 0)
  expect(withCurrentTotals(sheet, sheet.tables[0]!).columns?.[0]?.totalsRowFormula).toBe('A3*2')
})

test('Stripes skip hidden rows and cover only data rows', () => {
  // Row 0 is the header row, 7 is the totals row, and 1 to 6 are data rows.
  const rows = Array.from({ length: 8 }, (_, row) => `${row}`)
  // The colours are just small numbers that tell which element of the style formats a cell.
  const fill = (rgb: number): TableStyleElement => {
    const dxf = new CellFormat({
      fill: new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb }) }),
    })
    return new TableStyleElement({ dxf })
  }
  const tableStyleInfo = new TableStyleInfo({ name: 'Mine', showRowStripes: true })
  const sheet = openTable('A1:A8', rows, { totalsRowCount: 1, tableStyleInfo })
  const style = new TableStyle({
    firstRowStripe: fill(1),
    secondRowStripe: fill(2),
    headerRow: fill(3),
    totalRow: fill(4),
  })
  // The style is found by its key in this map, which must equal the name in `tableStyleInfo`.
  sheet.workbook.tableStyles.tableStyles.custom.set('Mine', style)
  const colors = (): (number | undefined)[] =>
    rows.map((_, row) => {
      const color = resolveCellFormat(sheet.formattingLayers, sheet, row, 0)?.fill?.fgColor
      return color instanceof RgbColor ? color.rgb : undefined
    })
  expect(colors()).toEqual([3, 1, 2, 1, 2, 1, 2, 4])
  setRowsHidden(sheet, true, 2, 2)
  // The hidden row is left out of the comparison. Row 3 now takes the second stripe, since
  // counting skips row 2, so the visible data rows still alternate 1, 2, 1, 2, 1.
  expect(colors().toSpliced(2, 1)).toEqual([3, 1, 2, 1, 2, 1, 4])
})

test('A formula can refer to a table that is created later, and follows its new name, also in undo and redo', () => {
  const sheet = testWorkbook({ Sheet1: ['a|b|=SUM(Sales)', '1|2', '3|4'] }).sheets[0]!
  const { history } = sheet.workbook
  const ref = CellRectangle.fromA1('A1:B3')!
  const shown = (): unknown =>
    sheet.visitCell(0, 2, cell => `${cell?.formula?.getText('screen')} ${cell?.text ?? cell?.number}`)
  const states = [shown()]
  const replace = (displayName: string): void => {
    const columns = columnNamesFromHeader(sheet, ref)
    // In the first call the sheet has no table, so one is added. The second call replaces it under
    // another name, and the formula in C1 must then show that name.
    replaceTable(sheet, sheet.tables[0], new TablePart({ displayName, ref, columns }))
    states.push(shown())
  }
  replace('Sales')
  replace('Other')
  expect(states).toEqual(['SUM(Sales) #NAME?', 'SUM(Sales) 10', 'SUM(Other) 10'])
  // The last state is the current one, so undo starts with the state before it and ends with the
  // missing name.
  for (const state of states.slice(0, -1).toReversed()) {
    history.undo()
    expect(shown()).toBe(state)
  }
  for (const state of states.slice(1)) {
    history.redo()
    expect(shown()).toBe(state)
  }
})

describe('opened or copied tables', () => {
  test('are repaired if they overlap or have duplicate names', () => {
    const workbook = testWorkbook({ Sheet1: ['a|b'], Sheet2: [] })
    const [one, two] = workbook.sheets
    const table = (address: string, displayName: string, ...names: string[]): TablePart =>
      new TablePart({ ref: CellRectangle.fromA1(address)!, displayName, columns: columnsOf(...names) })
    // The second table overlaps the first in B3 and is dropped. The third has the name "t", which
    // equals "T" if case is ignored, and gets a new one. It is two columns wide, so its third
    // name, z, is dropped.
    one!.tables = [table('A1:B3', 'T', 'a', 'A'), table('B3:C5', 'U', 'x', 'y'), table('F1:G3', 't', 'x', 'y', 'z')]
    // Table names must be unique in the whole workbook, so this T is renamed too. The table
    // without a range is removed.
    two!.tables = [table('A1:A3', 'T', ''), new TablePart({ displayName: 'none' })]
    initAfterOpen(workbook)
    // The repaired column names are written to the header cells: B1 contained "b" and now has the
    // name of its column.
    expect([textOf(one!, 'A1'), textOf(one!, 'B1')]).toEqual(['a', 'A2'])
    const shown = workbook.sheets.map(({ tables }) => tables.map(({ name, columns }) => [name, ...namesOf(columns)]))
    expect(shown).toEqual([
      [
        ['T', 'a', 'A2'],
        ['Table1', 'x', 'y'],
      ],
      [['Table2', 'Column1']],
    ])
  })

  test('end with their last column, have a matching filter range, and keep long names within the limit', () => {
    // A name can have 255 characters. The duplicate loses one character before the 2 is appended,
    // so it keeps that length.
    const long = 'x'.repeat(255)
    const workbook = testWorkbook({ Sheet1: ['a|b|c|d', '1|2|3|4', 'Total'] })
    const sheet = workbook.sheets[0]!
    const ref = CellRectangle.fromA1('A1:D3')!
    const autoFilter = new AutoFilterModel({ ref: CellRectangle.fromA1('A1:H9') })
    const columns = columnsOf('a', long, long)
    sheet.tables = [new TablePart({ ref, displayName: 'T', columns, autoFilter, totalsRowCount: 1 })]
    initAfterOpen(workbook)
    const [table] = sheet.tables
    expect(namesOf(table!.columns)).toEqual(['a', long, `${long.slice(1)}2`])
    // Three columns reduce the range from D to C. The filter range is cut to the table and leaves
    // out the totals row, row 3.
    expect([table!.ref?.toA1(), table!.autoFilter?.ref?.toA1()]).toEqual(['A1:C3', 'A1:C2'])
  })

  test('get new names in a copied sheet, which its formulas use', () => {
    const sheet = openTable('A1:B3', ['a|b', '1|2', '3|=Sales[@a]'])
    copyWorksheet(sheet.workbook, sheet)
    const copy = sheet.workbook.sheets.at(-1)!
    expect(copy.tables[0]!.name).toBe('Table1')
    // The stored form of the formula writes "@" as `[#This Row]`, and it must name the copy and
    // not the original table.
    expect(copy.visitCell(2, 1, cell => cell?.formula?.text)).toBe('Table1[[#This Row],[a]]')
  })
})

test('A formula that is older than its table still follows renamed columns', () => {
  const sheet = testWorkbook({ Sheet1: ['a|b||=SUM(Sales[b])', '1|2', '3|4'] }).sheets[0]!
  const { history } = sheet.workbook
  const before = describeWorkbook(sheet.workbook)
  const ref = new CellRectangle(0, 0, 1, 2)
  replaceTable(sheet, undefined, new TablePart({ displayName: 'Sales', ref, columns: columnsOf('a', 'b') }))
  expect(textOf(sheet, 'D1')).toBe('6')
  sheet.getRangeByAddress('B1')!.setValueText('Price')
  expect(sheet.visitCell(0, 3, cell => [cell?.formula?.text, cell?.number])).toEqual(['SUM(Sales[Price])', 6])
  // The first undo takes back the new header text, the second the table itself.
  history.undo()
  history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
})

test('Filling a formula sideways moves its reference through the columns of the table, and after the last one back to the first', () => {
  const sheet = openTable('A1:C2', ['a|b|c||=SUM(Sales[a])', '1|2|3'])
  // The copies in F1 and G1 read b and c. The table has no fourth column, so H1 reads a again. The
  // data 1, 2 and 3 tell the columns apart.
  promote(sheet.getRangeByAddress('E1')!, false, 3)
  expect(['E1', 'F1', 'G1', 'H1'].map(address => textOf(sheet, address))).toEqual(['1', '2', '3', '1'])
})
