/*
 * Checks filters and tables with random operations from fixed seeds, so that a failing run can be
 * repeated. One test changes the filters of three ranges and compares the hidden rows with a plain
 * test of each row. The other edits rows, columns, cells and tables, and checks rules that must
 * hold after each edit. Both then undo to the history index reached after setup and redo to the
 * end, comparing descriptions of the workbook. All draws share one `Random`, so adding or
 * reordering a draw changes what a seed tests.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import { registerMissingFunctions } from '../../formula/missing-functions.test-model'
import { CellRectangle } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { replaceTable } from '../tables/table-changes'
import { TotalsRowFunction } from '../tables/table-part'
import { totalsFormula } from '../tables/table-totals'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import type { FilterOwner } from './auto-filter-manager'
import { CustomFilter, CustomFilters, FilterOperator } from './custom-filter'
import { DynamicFilter, DynamicFilterType } from './dynamic-filter'
import { applyToColumn, clearColumnFilter, clearFilterColumns } from './filter-apply'
import type { FilterSettings } from './filter-column'
import { addFilterOrTable } from './filter-creation'
import { settingsOf } from './filter-dialog-values'
import { collectMenuOptions } from './menu-values'
import { autoExpansionFor, changeTable, findTableOf, resizeTable } from './table-structure'
import { writeTableCells } from './totals-row'
import { TopFilter } from './top-filter'

registerMissingFunctions()
// Months of `Date` count from 0, so this is noon on 16 June 2021. Of the dates in `openSheet`,
// 6/16/2021 is then in this month, both dates of 2020 are in last year, and 5/2/2021 is in
// neither.
beforeEach(() => {
  platform.now = () => new Date(2021, 5, 16, 12).getTime()
})
afterEach(resetEngine)

const dataRows = 30

/**
 * Puts three filtered ranges side by side, so that a row can be hidden by several of them and must
 * stay hidden until the last one lets it go. The third has its header in row 4, where the text is
 * a random value, and it ends lower than the others.
 */
function openSheet(random: Random): Worksheet {
  const value = (): string =>
    random.pick(
      '',
      '',
      'x',
      'X',
      'yes',
      '0',
      '-3',
      '12',
      '12',
      '3.5',
      '6/16/2021',
      '5/2/2021',
      '1/1/2020',
      '12/31/2020',
    )
  const rows = Array.from({ length: dataRows }, () => Array.from({ length: 9 }, value).join('|'))
  const sheet = testWorkbook({ Sheet1: ['a|b|c||d|e||f|g', ...rows] }).sheets[0]!
  sheet.workbook.history.runAction(0, () => {
    addFilterOrTable(sheet, new CellRectangle(0, 0, 2, 24))
    addFilterOrTable(sheet, new CellRectangle(4, 0, 5, 24), 'Any')
    addFilterOrTable(sheet, new CellRectangle(7, 4, 8, 28), 'Any')
  })
  return sheet
}

function randomSettings(sheet: Worksheet, owner: FilterOwner, offset: number, random: Random): FilterSettings {
  const steps = collectMenuOptions(sheet, owner, offset)
  // The options are the return value of the generator, which is only there once `done` is true.
  // The values yielded before that are dropped.
  let step = steps.next()
  while (!step.done) step = steps.next()
  const options = step.value!
  const values = options.values.map(item => ({ ...item, visible: random.below(2) === 0 }))
  const condition = () =>
    new CustomFilter({ operator: random.pick(...Object.values(FilterOperator)), val: random.pick('x', '3', 'e', '12') })
  // The choices are functions, so that only the chosen one is built and draws further random
  // numbers.
  return random.pick(
    () => settingsOf({ ...options, values, filter: undefined }),
    (): FilterSettings => ({
      filter: new CustomFilters({ and: random.below(2) === 0, customFilters: [condition(), condition()] }),
    }),
    () => ({ filter: new TopFilter({ val: 1 + random.below(8), top: random.below(2) === 0 }) }),
    () => ({
      filter: new DynamicFilter({
        type: random.pick(DynamicFilterType.aboveAverage, DynamicFilterType.thisMonth, DynamicFilterType.lastYear),
      }),
    }),
  )()
}

/** Returns the rows that filters have to hide, by testing every row on its own. */
function expectedHidden(sheet: Worksheet): number[] {
  // Includes row 0 to prove that headers stay visible. Unlike `hideRows`, which visits existing
  // cells and fills the gaps between them, this looks up each row, so both ways have to agree
  // about blank cells.
  const rows = Array.from({ length: dataRows + 1 }, (_, row) => row)
  return rows.filter(row =>
    sheet.autoFilters.owners.some(({ filter }) => {
      const { ref, filterColumns = [] } = filter ?? {}
      if (!ref || row <= ref.r1 || row > ref.r2) return false
      // A row has to pass the filters of all columns, so one failing column is enough to hide it.
      // Limits aren't recalculated here: the columns are tested as they are stored.
      return filterColumns.some(column => {
        const test = column.createTest(sheet.workbook.theme)
        return !sheet.visitCell(row, ref.c1 + column.colId!, test)
      })
    }),
  )
}

const hiddenRows = (sheet: Worksheet): number[] =>
  Array.from({ length: dataRows + 1 }, (_, row) => row).filter(row => sheet.isRowHidden(row))

test.each(Array.from({ length: 8 }, (_, seed) => seed))(
  'Random filters hide the same rows as testing every row (seed %i)',
  seed => {
    const random = new Random(seed)
    const sheet = openSheet(random)
    const { history } = sheet.workbook
    const first = history.currentIndex
    // Descriptions by history index, counted from the end of the setup. A step without a history
    // entry overwrites the current description with the same state. A step with two entries would
    // leave a gap, and the comparison after undoing would fail.
    const states = [describeWorkbook(sheet.workbook)]
    for (let step = 0; step < 12; step++) {
      // The owners are read again in each step, because changing a filter can replace the objects
      // of the previous step.
      const owner = random.pick(...sheet.autoFilters.owners)
      const offset = random.below(owner.ref.width)
      const cellId = new CellRectangle(owner.ref.c1 + offset, owner.ref.r1).toA1()
      const name = owner.table?.name
      // With even draws, 1/6 of the steps clear all columns, 5/6 · 1/5 = 1/6 clear one column, and
      // the remaining 2/3 set a filter.
      if (random.below(6) === 0) clearFilterColumns(sheet, owner)
      else if (random.below(5) === 0) clearColumnFilter(sheet, cellId, name)
      else applyToColumn(sheet, name, cellId, randomSettings(sheet, owner, offset, random))
      expect(hiddenRows(sheet)).toEqual(expectedHidden(sheet))
      states[history.currentIndex - first] = describeWorkbook(sheet.workbook)
    }
    // The index is compared first, so that the creation of the filters isn't undone too.
    while (history.currentIndex > first && history.undo()) {
      expect(describeWorkbook(sheet.workbook)).toBe(states[history.currentIndex - first])
    }
    while (history.redo()) expect(describeWorkbook(sheet.workbook)).toBe(states[history.currentIndex - first])
  },
)

// Edits around a filter and three tables

function openTables(): Worksheet {
  const size = 20
  const rows = Array.from({ length: size }, (_, row) =>
    Array.from({ length: 14 }, (_cell, column) => `c${row}.${column}`).join('|'),
  )
  const sheet = testWorkbook({ Sheet1: rows }).sheets[0]!
  sheet.workbook.history.runAction(0, () => {
    for (const [address, style] of [['A2:B7'], ['D2:F6', 'Any'], ['H1:I9', 'Any'], ['D10:G15', 'Any']] as const) {
      addFilterOrTable(sheet, CellRectangle.fromA1(address)!, style)
    }
    // The first table stays without totals, so that both kinds are edited. `ref` isn't changed, so
    // the last row of the other tables becomes their totals row.
    for (const table of sheet.tables.slice(1)) {
      const [first, ...others] = table.columns!
      const columns = [
        Object.assign(first!.copy(), { totalsRowLabel: 'Total' }),
        ...others.map(column => Object.assign(column.copy(), { totalsRowFunction: TotalsRowFunction.count })),
      ]
      const withTotals = Object.assign(table.copy(), { columns, totalsRowCount: 1 })
      // The filter must not cover the totals, so its range is taken from the copy that already has
      // them.
      withTotals.autoFilter = Object.assign(table.autoFilter!.copy(), { ref: withTotals.filterRange })
      replaceTable(sheet, table, withTotals)
      writeTableCells(sheet, withTotals)
    }
  })
  // Cell texts contain row and column, both counted from 0. In column D all of them end in ".3",
  // such as c4.3, so the filters there hide all data rows. In columns A and H, only c3.0 and c3.7
  // are hidden.
  const condition = new CustomFilter({ operator: FilterOperator.doesNotContain, val: '3' })
  const filter = new CustomFilters({ customFilters: [condition] })
  for (const { table, ref } of sheet.autoFilters.owners) {
    applyToColumn(sheet, table?.name, new CellRectangle(ref.c1, ref.r1).toA1(), { filter })
  }
  return sheet
}

function editOnce(sheet: Worksheet, random: Random): void {
  const [row, column] = [random.below(18), random.below(12)]
  const block = new CellRectangle(column, row, column + random.below(5), row + random.below(4))
  // Edits can remove all tables. The index is then 0 and `table` is undefined, which the table
  // operations below have to expect.
  const table = sheet.tables[random.below(Math.max(1, sheet.tables.length))]
  // A cell in the first column of the table, from the row below the header to the last row, which
  // can be the totals row.
  const inTable = table?.ref && new CellRectangle(table.ref.c1, table.ref.r1 + 1 + random.below(table.ref.height - 1))
  random.pick(
    () => void insertRows(sheet, row, row + random.below(3)),
    () => void removeRows(sheet, row, row + random.below(3)),
    () => void insertColumns(sheet, column),
    () => void removeColumns(sheet, column),
    () => void insertCells(sheet, block, random.pick('down', 'right')),
    () => void deleteCells(sheet, block, random.pick('up', 'left')),
    () => void moveBlock(sheet, block, { row: random.below(18), column: random.below(12) }),
    () => void moveBlock(sheet, block, { row: random.below(18), column: random.below(12) }, { isCopy: true }),
    () => {
      if (!table || !inTable) return
      const { history } = sheet.workbook
      history.runAction(0, () => {
        // A truthy result means that the change was not possible, and the surrounding action is
        // refused.
        if (changeTable(sheet, table, random.pick(0, 1, 2, 3, 4, 5), inTable, random.below(2) === 0))
          history.refuseAction()
      })
    },
    () => {
      if (!table?.ref) return
      const cell = new CellRectangle(table.ref.c1, table.ref.r2 + 1)
      // Typing is an action of its own, before the table grows. Undoing can therefore stop where
      // the text is below a table that doesn't contain it yet, and `checkTables` must accept that
      // state as well.
      sheet.workbook.history.runAction(0, () => sheet.changeCell(cell.r1, cell.c1, each => setTypedText(each, 'new')))
      const grown = autoExpansionFor(sheet, cell)
      if (grown) resizeTable(sheet, findTableOf(sheet, grown.name)!, grown.range)
    },
  )()
}

function checkTables(sheet: Worksheet): void {
  const { owners } = sheet.autoFilters
  // Only tells whether an active filter covers the row, not whether its conditions hide it.
  // `expectedHidden` would be too strict here, because rows that come into a moved range are shown
  // whatever they contain.
  const isFiltered = (row: number): boolean =>
    owners.some(({ filter }) => filter?.ref && filter.isApplied() && filter.ref.r1 < row && row <= filter.ref.r2)
  // No row stays hidden after its filter has moved, shrunk or disappeared.
  expect(hiddenRows(sheet).filter(row => !isFiltered(row))).toEqual([])
  owners.forEach((owner, i) => {
    for (const other of owners.slice(i + 1)) expect(owner.ref.intersects(other.ref)).toBe(false)
  })
  for (const table of sheet.tables) {
    const { ref, columns = [], autoFilter, filterRange } = table
    const texts = columns.map((_, i) => sheet.visitCell(ref!.r1, ref!.c1 + i, cell => cell?.text))
    // Column names and header cells are stored separately, so each edit has to keep them equal and
    // in the same order.
    expect(columns.map(({ name }) => name)).toEqual(texts)
    expect(columns).toHaveLength(ref!.width)
    if (autoFilter) expect(autoFilter.ref).toEqual(filterRange)
    if (!table.hasTotalsRow) continue
    const totals = columns.map((_, i) =>
      sheet.visitCell(ref!.r2, ref!.c1 + i, cell => cell?.formula?.text ?? cell?.text),
    )
    // A column has either a formula or a label in the totals row, such as "Total" in the first
    // column and a count in the others.
    expect(totals).toEqual(columns.map(column => totalsFormula(table, column) ?? column.totalsRowLabel))
  }
}

test.each(Array.from({ length: 10 }, (_, seed) => seed))(
  'Tables stay consistent after random edits (seed %i)',
  seed => {
    const random = new Random(seed)
    const sheet = openTables()
    const { history } = sheet.workbook
    const first = history.currentIndex
    const describe = (): string => describeWorkbook(sheet.workbook)
    const start = describe()
    for (let step = 0; step < 15; step++) {
      editOnce(sheet, random)
      checkTables(sheet)
    }
    // Only both ends are compared as a whole, because one edit can add several history entries.
    // The states between them are checked by the rules of `checkTables`.
    const end = describe()
    while (history.currentIndex > first && history.undo()) checkTables(sheet)
    expect(describe()).toBe(start)
    while (history.redo()) checkTables(sheet)
    expect(describe()).toBe(end)
  },
)
