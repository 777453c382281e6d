/*
 * Applies random structural edits to a sheet with a table, filters, comments and sparklines, and
 * checks that the table, its filter and the comments still fit their cells. One generator per seed
 * makes the choices for the starting sheet and for the edits, so adding or reordering a call to it
 * changes the later choices of that run. After each edit the rules are checked and a text
 * description of the workbook is stored under its history position. Undo and redo must then
 * reproduce these descriptions.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { CellRectangle } from './cell-rectangle'
import { registerMissingFunctions } from '../formula/missing-functions.test-model'
import { addComment } from './comments/comment-changes'
import { CommentData } from './comments/comment-data'
import { AutoFilterModel } from './filters/auto-filter'
import { applyFilter } from './filters/filter-rows'
import { CustomFilter, CustomFilters, FilterOperator } from './filters/custom-filter'
import { FilterColumn } from './filters/filter-column'
import { addSparklineGroup } from './sparklines/sparkline-changes'
import { SparklineGroup } from './sparklines/sparkline-group'
import { sparklinesFromRanges } from './sparklines/sparkline-ranges'
import { moveBlock } from './structure/move-block'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from './structure/insert-delete'
import { replaceSheetFilter, replaceTable } from './tables/table-changes'
import { columnNamesFromHeader } from './tables/table-column-names'
import { TablePart } from './tables/table-part'
import { describeWorkbook, testWorkbook } from './workbook.test-model'
import type { Worksheet } from './worksheet'

registerMissingFunctions()
/**
 * Random positions stay below this size, so an edit starts inside the filled cells, though its
 * block can reach beyond them.
 */
const size = 16

function openSheet(random: Random): Worksheet {
  // Outside the two header rows, a cell holds its row and column as a decimal, such as 3.4 in row
  // 3, column 4, so a displaced value shows up. Rows 2 and 10 hold texts such as H4, the headers
  // for the table and for the sheet filter.
  const rows = Array.from({ length: size }, (_, row) =>
    Array.from({ length: size }, (_cell, column) => (row === 2 || row === 10 ? `H${column}` : `${row}.${column}`)).join(
      '|',
    ),
  )
  const sheet = testWorkbook({ Sheet1: rows, Sheet2: ['=SUM(Sales[H3])'] }).sheets[0]!
  sheet.workbook.history.runAction(0, () => {
    // The arguments are left, top, right and bottom: columns 2 to 5 and rows 2 to 7. Row 7 is the
    // totals row, so the range of the table's filter ends at row 6.
    const ref = new CellRectangle(2, 2, 5, 7)
    const columns = columnNamesFromHeader(sheet, ref)
    const condition = new CustomFilter({ operator: FilterOperator.greaterThan, val: '4' })
    // The column id counts from the left edge of the filter, so 1 is column 3, headed H3. Of its
    // values 3.3, 4.3, 5.3 and 6.3, only the first fails the condition, which makes row 3 the one
    // to hide.
    const hidden = new FilterColumn({ colId: 1, customFilters: new CustomFilters({ customFilters: [condition] }) })
    const autoFilter = new AutoFilterModel({ ref: new CellRectangle(2, 2, 5, 6), filterColumns: [hidden] })
    replaceTable(sheet, undefined, new TablePart({ displayName: 'Sales', ref, columns, autoFilter, totalsRowCount: 1 }))
    applyFilter(sheet, autoFilter)
    replaceSheetFilter(sheet, new AutoFilterModel({ ref: new CellRectangle(1, 10, 6, 14) }))
    for (let i = 0; i < 8; i++) {
      const [row, column] = [random.below(size), random.below(size)]
      sheet.changeCell(row, column, cell => {
        // The comment repeats the content of its cell, which lets `check` find out later whether
        // both moved together.
        const text = cell.text ?? String(cell.number)
        addComment(sheet, new CommentData({ id: `c${i}`, row, column, text }))
      })
    }
    const data = { sheetName: 'Sheet1', range: new CellRectangle(8, 3, 12, 5) }
    // The three data rows, columns 8 to 12, go to three cells in column 13, one sparkline for each
    // row.
    const sparklines = sparklinesFromRanges(data, new CellRectangle(13, 3, 13, 5))
    addSparklineGroup(sheet, new SparklineGroup({ sparklines }))
  })
  return sheet
}

function editOnce(sheet: Worksheet, random: Random): void {
  const [row, column] = [random.below(size), random.below(size)]
  const [rows, columns] = [random.below(3), random.below(2)]
  // The block is one to six columns wide and one to three rows high.
  const block = new CellRectangle(column, row, column + random.below(6), row + rows)
  // The closure that is picked runs through the last pair of parentheses, so the target of a move
  // is drawn only if a move was chosen.
  random.pick(
    () => insertRows(sheet, row, row + rows),
    () => removeRows(sheet, row, row + rows),
    () => insertColumns(sheet, column, column + columns),
    () => removeColumns(sheet, column, column + columns),
    () => insertCells(sheet, block, 'down'),
    () => insertCells(sheet, block, 'right'),
    () => deleteCells(sheet, block, 'up'),
    () => deleteCells(sheet, block, 'left'),
    () => moveBlock(sheet, block, { row: random.below(size), column: random.below(size) }),
  )()
}

const textAt = (sheet: Worksheet, row: number, column: number): string | undefined =>
  sheet.visitCell(row, column, cell => cell?.text ?? cell?.number?.toString())

/**
 * Returns the sum of the column H3. If a block was moved over its header, it has another name, and the formula has that
 * name too.
 */
function sumOfColumn(sheet: Worksheet): string {
  const [table] = sheet.tables
  const names = table?.columns?.map(({ name }) => name) ?? []
  const formula = sheet.workbook.sheets[1]!.visitCell(0, 0, cell => cell?.formula?.text) ?? ''
  const columnIndex = names.includes('H3')
    ? names.indexOf('H3')
    : names.findIndex(name => formula.includes(`[${name}]`))
  // Neither name was found, so the column or the whole table is gone, and the formula must show
  // this error too.
  if (columnIndex < 0) return '#REF!'
  const column = table!.ref!.c1 + columnIndex
  const { r1, r2 } = table!.dataRange!
  let sum = 0
  // Rows hidden by the filter count too, as they do for SUM, and cells without a number add 0.
  sheet.visitExistingCells(new CellRectangle(column, r1, column, r2), cell => void (sum += cell.number ?? 0))
  return String(sum)
}

/**
 * Checks that table columns match their header cells, that a structured reference has the right sum, and that comments
 * are still on their cells.
 */
function check(sheet: Worksheet): void {
  for (const { ref, columns = [], dataRange, autoFilter, filterRange } of sheet.tables) {
    expect(columns.map(({ name }) => name)).toEqual(columns.map((_, i) => textAt(sheet, ref!.r1, ref!.c1 + i)))
    expect(columns).toHaveLength(ref!.width)
    // An edit may shrink a table, but must leave it at least one data row.
    expect(dataRange!.height).toBeGreaterThan(0)
    if (autoFilter) expect(autoFilter.ref).toEqual(filterRange)
  }
  expect(textAt(sheet.workbook.sheets[1]!, 0, 0)).toBe(sumOfColumn(sheet))
  for (const { row = 0, column = 0, text } of sheet.comments) expect(textAt(sheet, row, column)).toBe(text)
}

/**
 * Leaves out the word "active", so states that differ only in it compare as equal.
 */
const describe = (sheet: Worksheet): string => describeWorkbook(sheet.workbook).replaceAll(' active', '')

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'tables, filters and comments follow random insertions, deletions and moves, also in undo and redo (seed %i)',
  seed => {
    const random = new Random(seed)
    const sheet = openSheet(random)
    const { history } = sheet.workbook
    const states = [describe(sheet)]
    // Building the sheet is in the history as well. Positions are counted from here, and the undo
    // loops stop here, before they would take the starting content apart.
    const first = history.currentIndex
    for (let step = 0; step < 12; step++) {
      editOnce(sheet, random)
      check(sheet)
      // An edit that records nothing leaves the position unchanged, so it overwrites the same
      // entry and no gap arises.
      states[history.currentIndex - first] = describe(sheet)
    }
    while (history.currentIndex > first && history.undo()) {
      check(sheet)
      expect(describe(sheet)).toBe(states[history.currentIndex - first])
    }
    while (history.redo()) expect(describe(sheet)).toBe(states[history.currentIndex - first])
    // Everything is redone by now, so this runs the whole sequence backwards a second time, which
    // covers undo after redo.
    while (history.currentIndex > first) history.undo()
    expect(describe(sheet)).toBe(states[0])
  },
)
