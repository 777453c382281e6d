/*
 * Compares two independent calculations of slicer buttons while random commands change a workbook.
 * `expectedButtons` derives them from the cells and filters alone, and `shownButtons` asks the
 * engine through `itemValues`. Both give one sorted string for each slicer cache, so the order of
 * the buttons is not compared. The commands come from a seeded `Random`, so adding or moving one
 * of its calls changes the whole sequence that a seed stands for.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { resetEngine } from '../../common/base/reset-engine'
import { copyWorksheet } from '../model/book/workbook-sheets'
import { CellRectangle } from '../model/cell-rectangle'
import { displayedText } from '../model/cells/displayed-text'
import { applyToColumn, clearColumnFilter } from '../model/filters/filter-apply'
import { addFilterOrTable } from '../model/filters/filter-creation'
import { columnWithId } from '../model/filters/auto-filter-manager'
import { insertColumns, insertRows, removeRows } from '../model/structure/insert-delete'
import { replaceTable } from '../model/tables/table-changes'
import type { Workbook } from '../model/workbook'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import { addSlicer, tableColumnSource } from '../pivot/slicer/slicer-changes'
import { findSlicedColumn } from '../pivot/slicer/slicer-registry'
import { itemValues } from '../pivot/slicer/slicer-values'
import '../pivot/slicer/copied-slicers'

beforeEach(resetEngine)

/**
 * Nine rows draw from these seven texts, so at least one text repeats in each column at the start
 * and several rows have to share a button.
 */
const texts = ['North', 'South', 'East', 'West', '', '7', '12']

/** Returns the expected buttons of each slicer, calculated only from the cells and filters. */
function expectedButtons(workbook: Workbook): string[] {
  return workbook.slicerCaches.map(cache => {
    const found = findSlicedColumn(workbook, cache)
    if (!found) return 'nothing'
    const { sheet, table, column } = found
    const { theme } = workbook
    const { r1, r2, c1 } = table.ref!
    const buttons = new Map<string, { isShown: boolean; hasData: boolean }>()
    // `colId` counts from the first column of the table, so `c1` is added to reach the cell. A
    // column without a filter lets each row pass.
    const passes = (row: number, colId: number): boolean => {
      const filter = columnWithId(table.autoFilter, colId)
      return sheet.visitCell(row, c1 + colId, cell => filter?.createTest(theme)(cell) ?? true)
    }
    for (let row = r1 + 1; row <= r2; row++) {
      const text = sheet.visitCell(row, c1 + column, cell => (cell ? displayedText(cell) : ''))
      const others = [0, 1, 2, 3].filter(colId => colId !== column && colId < table.ref!.width)
      // The slicer's own column is left out. If the Year filter hides 7 and all North rows have 7,
      // the North button has no data, although it can still be shown as chosen.
      const hasData = others.every(colId => passes(row, colId))
      const known = buttons.get(text)
      // One row that passes the other filters is enough for `hasData`, so an earlier true is kept.
      buttons.set(text, { isShown: passes(row, column), hasData: hasData || known?.hasData === true })
    }
    return Array.from(buttons, ([text, state]) => `${text} ${state.isShown} ${state.hasData}`)
      .sort()
      .join(', ')
  })
}

function shownButtons(workbook: Workbook): string[] {
  return workbook.slicerCaches.map(cache => {
    const values = itemValues(workbook, cache)
    // A slicer whose values can't be given counts as "nothing", the same word that
    // `expectedButtons` uses when the column is not found.
    if (!values || values === 'reading') return 'nothing'
    return values
      .map(({ text, visible, hasNoData }) => `${text} ${visible} ${!hasNoData}`)
      .sort()
      .join(', ')
  })
}

test.each([1, 2, 3, 4, 5, 6])('seed %i: slicer buttons match the filters, and undo restores everything', seed => {
  const random = new Random(seed)
  const rows = Array.from({ length: 9 }, () => [0, 1, 2].map(() => random.pick(...texts)).join('|'))
  const workbook = testWorkbook({ Sales: ['Region|Year|Amount', ...rows] })
  const [sheet] = workbook.sheets
  const { history } = workbook
  // The table and its slicers are created outside the history. Otherwise the undo loop at the end
  // would remove them too and go past `start`.
  history.withoutRecording(() => {
    addFilterOrTable(sheet!, new CellRectangle(0, 0, 2, 9), 'TableStyleMedium2', { displayName: 'Sales' })
    for (const column of ['Region', 'Year']) addSlicer(sheet!, tableColumnSource(sheet!.tables[0]!, column))
  })
  const start = describeWorkbook(workbook)
  const commands: (() => void)[] = [
    () => {
      // Each command reads the table again, because earlier steps may have moved, renamed or
      // replaced it.
      const { ref, name } = sheet!.tables[0]!
      const cellId = new CellRectangle(ref!.c1 + random.below(2), ref!.r1).toA1()
      // The filter gets "north" where the cells contain "North".
      const values = texts.map(text => ({ text: text.toLowerCase(), isShown: random.below(3) > 0 }))
      if (random.below(4) === 0) clearColumnFilter(sheet!, cellId, name)
      else applyToColumn(sheet!, name, cellId, { values })
    },
    () => {
      const { r1, r2, c1 } = sheet!.tables[0]!.ref!
      sheet!.getRangeByIndexes(r1 + 1 + random.below(r2 - r1), c1 + random.below(3)).setValueText(random.pick(...texts))
    },
    () => void insertRows(sheet!, 1 + random.below(6)),
    () => {
      const { r1, r2 } = sheet!.tables[0]!.ref!
      // Row `r1` is the header, so `r2 - r1` is the number of data rows: 9 at the start. With four
      // or fewer, nothing is removed.
      if (r2 - r1 > 4) removeRows(sheet!, r1 + 1 + random.below(3))
    },
    () => void insertColumns(sheet!, 0),
    () => {
      const { r1, c1 } = sheet!.tables[0]!.ref!
      sheet!.getRangeByIndexes(r1, c1 + random.below(2)).setValueText(`Column ${random.below(1000)}`)
    },
    () => {
      const table = sheet!.tables[0]!
      replaceTable(sheet!, table, Object.assign(table.copy(), { displayName: `Sold${random.below(1000)}` }))
    },
    () => {
      // Copies stop at three sheets, which limits the work of the checks after each step.
      if (workbook.sheets.length < 3) copyWorksheet(workbook, sheet!)
    },
  ]
  for (let step = 0; step < 40; step++) {
    // Undo and redo are mixed in among the commands, so the buttons also have to be right after a
    // step back or forward.
    const choice = random.below(12)
    if (choice < 2) history.undo()
    else if (choice < 3) history.redo()
    else history.runAction(ActionDescription.Unnamed, random.pick(...commands))
    expect(shownButtons(workbook), `step ${step}`).toEqual(expectedButtons(workbook))
  }
  // The loop ends when `undo` reports that nothing is left, which has to be the state described in
  // `start`.
  while (history.undo()) continue
  expect(describeWorkbook(workbook)).toBe(start)
  expect(shownButtons(workbook)).toEqual(expectedButtons(workbook))
})
