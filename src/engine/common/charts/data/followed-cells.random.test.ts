/*
 * Applies random edits to a workbook with charts and checks after each one that the data stored in
 * the charts equals the content of their cells. `openCharts` creates the start, `change` makes one
 * edit and returns its name, and `expectFresh` reads the cells again to compare. One seeded
 * generator is passed through all of this, so a failing seed can be repeated with the same edits.
 * At the end everything is undone, which must give back the first bytes of the charts.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { CustomFilter, CustomFilters, FilterOperator } from '../../../cell/model/filters/custom-filter'
import { applyToColumn, clearFilterColumns } from '../../../cell/model/filters/filter-apply'
import { addFilterOrTable } from '../../../cell/model/filters/filter-creation'
import { setNumberFormat } from '../../../cell/model/range/range-format'
import { resizeTable } from '../../../cell/model/filters/table-structure'
import { sortRange } from '../../../cell/model/range/range-sort'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { copyWorksheet, removeWorksheet } from '../../../cell/model/book/workbook-sheets'
import { setColumnsHidden, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { renameWorksheet } from '../../../cell/model/sheet-settings'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import type { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Worksheet } from '../../../cell/model/worksheet'
import { resetEngine } from '../../base/reset-engine'
import { buildChartFromSeries } from '../model/build-chart'
import { CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/data/chart-references'
import { CChartSettings } from '../model/chart-settings'
import { ChartType } from '../model/types/chart-type'
import { bytesOfChart } from '../model/charts.test-model'
import { readReference } from './cell-references'
import './cell-source'
import { sheetOf } from './followed-cells'
import { toGrid } from './range-grid'
import { guessLayout, seriesFromGrid } from './series-from-range'

beforeEach(resetEngine)

const size = 8

function openCharts(random: Random): Workbook {
  const row = (length: number) =>
    Array.from({ length }, () => random.pick('1', '20', '3.5', 'text', '', '=A1*2')).join('|')
  // Data has a row of headings and a column of row names, while Other has random content
  // everywhere. If A1 of Other gets the formula, it refers to itself.
  const workbook = testWorkbook({
    Data: ['|a|b|c|d', ...Array.from({ length: size }, (_, i) => `r${i}|${row(5)}`)],
    Other: Array.from({ length: size }, () => row(5)),
  })
  // The charts must not be in the undo history. Otherwise, undoing everything at the end of the
  // test would remove them as well.
  workbook.history.withoutRecording(() => {
    // Each entry has the source cells, which are on Data in all cases, and the index of the sheet
    // that gets the chart. The second chart is on Other, so it has to follow cells of a different
    // sheet. The sources overlap, so one edit can affect several charts.
    for (const [address, sheetIndex] of [
      ['A1:D6', 0],
      ['B2:E3', 1],
      ['A1:C4', 0],
    ] as const) {
      const source = workbook.sheets[0]!.getRangeByAddress(address)!
      const grid = toGrid([source])!
      const series = seriesFromGrid(grid, guessLayout(grid), ChartType.line)
      const chart = buildChartFromSeries(series, new CChartSettings({ type: ChartType.line }))
      if (chart) insertDrawingIntoSheet(workbook.sheets[sheetIndex]!, chart)
    }
  })
  return workbook
}

const chartsOf = ({ sheets }: Workbook): readonly CChartDrawing[] =>
  sheets.flatMap(({ drawings }) => drawings.list.filter(drawing => drawing instanceof CChartDrawing))

/**
 * Makes one random edit and returns its name for the failure message. The name is also returned if
 * the edit was not possible and nothing changed, for example `grow` without a table.
 */
function change(workbook: Workbook, random: Random): string {
  const sheet = random.pick(...workbook.sheets) as Worksheet
  const [row, column] = [random.below(size), random.below(5)]
  // `type` is listed twice among the 16 entries to make it more frequent.
  const step = random.pick(
    ...(['type', 'type', 'clear', 'insert', 'remove', 'move', 'hide', 'rename', 'copy', 'delete'] as const),
    ...(['shift', 'sort', 'list', 'filter', 'format', 'grow'] as const),
  )
  switch (step) {
    case 'type':
    case 'clear': {
      const text = step === 'clear' ? '' : random.pick('7', 'text', '=B2+1', '12/24/2026', 'TRUE', '=1/0')
      workbook.history.runAction(0, () => void sheet.getRangeByIndexes(row, column).setValueText(text))
      break
    }
    case 'insert':
      if (random.pick(true, false)) insertRows(sheet, row, row + 1)
      else insertColumns(sheet, column)
      break
    case 'remove':
      if (random.pick(true, false)) removeRows(sheet, row)
      else removeColumns(sheet, column)
      break
    // Moves two columns and three rows to column B. The target can overlap the block itself or
    // cover cells that a chart shows.
    case 'move':
      moveBlock(sheet, new CellRectangle(column, row, column + 1, row + 2), {
        row: random.below(size),
        column: 1,
      })
      break
    case 'hide':
      if (random.pick(true, false)) setRowsHidden(sheet, random.pick(true, false), row)
      else setColumnsHidden(sheet, random.pick(true, false), column)
      break
    case 'rename':
      // Names with a comma, a space or an apostrophe need quotes in references, so the charts'
      // references must be written and read with these.
      renameWorksheet(sheet, random.pick('Sales', 'My, sales', "It's"))
      break
    case 'copy':
      // The limit keeps the workbook small, as copies could otherwise add up over the steps.
      if (workbook.sheets.length < 5) copyWorksheet(workbook, sheet)
      break
    case 'shift': {
      const cells = new CellRectangle(column, row, column + 1, row)
      if (random.pick(true, false)) insertCells(sheet, cells, random.pick('down', 'right'))
      else deleteCells(sheet, cells, random.pick('up', 'left'))
      break
    }
    case 'sort': {
      // These are the cells A2:E9. The first row stays in place because it has the headings on
      // Data.
      const cells = sheet.getRangeByIndexes(1, 0, size, 4)
      const isDescending = random.pick(true, false)
      workbook.history.runAction(0, () => void sortRange(cells, [{ line: column, isDescending }]))
      break
    }
    case 'format': {
      const cells = sheet.getRangeByIndexes(row, column, row + random.below(3), column)
      setNumberFormat(cells, random.pick('0.00', 'yyyy', '@'))
      break
    }
    case 'list':
      workbook.history.runAction(0, () => {
        // The cells are A1:D9. The steps `grow` and `filter` do nothing until there is a table or
        // a filter on the sheet.
        addFilterOrTable(sheet, new CellRectangle(0, 0, 3, size), random.pick('Any', undefined))
      })
      break
    case 'grow': {
      const [table] = sheet.tables
      // Without a table these are undefined and `last` is NaN. The check of `table` below then
      // skips the change.
      const { c1, r1, c2, r2 } = table?.ref ?? {}
      const last = r2! + random.pick(1, -1)
      // At least two rows stay below the headings: if `r1` is 0, `last` can be 2 but not 1.
      if (table && last > r1! + 1) resizeTable(sheet, table, new CellRectangle(c1!, r1!, c2, last))
      break
    }
    case 'filter': {
      const [owner] = sheet.autoFilters.owners
      if (!owner) break
      // Clears the earlier conditions in about one of three cases. The new one is applied either
      // way.
      if (random.below(3) === 0) clearFilterColumns(sheet, owner)
      const condition = new CustomFilter({ operator: FilterOperator.notEqual, val: random.pick('1', '20', 'text') })
      const filter = new CustomFilters({ customFilters: [condition] })
      // The column is identified by its heading cell, here the second one: B1 for a filter on
      // A1:D9. A filter outside a table has no table name.
      applyToColumn(sheet, owner.table?.name, new CellRectangle(owner.ref.c1 + 1, owner.ref.r1).toA1(), { filter })
      break
    }
    // Two sheets always remain, so at the start nothing can be deleted before a sheet has been
    // copied.
    case 'delete':
      if (workbook.sheets.length > 2) removeWorksheet(workbook, sheet.index)
  }
  return step
}

/**
 * Checks that all charts show the current content of their cells. Charts whose cells were deleted keep their last data.
 */
function expectFresh(workbook: Workbook, steps: readonly string[]): void {
  for (const chart of chartsOf(workbook)) {
    for (const { text, cache, role } of referencesOf(chart)) {
      const found = text.includes('#REF!') ? undefined : readReference(sheetOf(chart)!, text, role)
      // The steps and the reference are the same on both sides. They are included only so that a
      // failure shows which edits led to it.
      if (found) expect([steps.join(' '), text, cache]).toEqual([steps.join(' '), text, found])
    }
  }
}

test.each(Array.from({ length: 30 }, (_, seed) => seed))(
  'charts show the current content of their cells after random edits, seed %i',
  seed => {
    const random = new Random(seed)
    const workbook = openCharts(random)
    // Taken before the first edit, to compare with the state after undoing everything.
    const before = chartsOf(workbook).map(bytesOfChart)
    const steps: string[] = []
    for (let count = 0; count < 25; count++) {
      // About one step in five is an undo, and half of these are followed by a redo. The charts
      // are checked after the pair, not between the two.
      const isBack = random.below(5) === 0
      if (isBack) workbook.history.undo()
      steps.push(isBack ? 'undo' : change(workbook, random))
      if (isBack && random.pick(true, false)) {
        workbook.history.redo()
        steps.push('redo')
      }
      expectFresh(workbook, steps)
    }
    // `undo` returns a falsy value when no step is left, which ends the loop.
    while (workbook.history.undo());
    // Comparing bytes also covers what `expectFresh` skips, such as references that had lost their
    // cells, and the number and order of the charts.
    expect(chartsOf(workbook).map(bytesOfChart)).toEqual(before)
  },
)
