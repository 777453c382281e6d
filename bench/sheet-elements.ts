/*
 * Times work on sheets with 100,000 rows: finding the region around a cell, collecting the filter
 * menu, applying and removing filters, and looking up comments. Two sheets are used. The first has
 * one column of mixed values, and its filters are applied directly to the rows; the second is a
 * list of ten columns whose filter goes through the menu options, with undo and redo. Each round
 * removes its filter at the end, so that the next starts with all rows shown.
 */
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { commentOfCell } from '../src/engine/cell/model/comments/comment-changes'
import { CommentData } from '../src/engine/cell/model/comments/comment-data'
import { AutoFilterModel } from '../src/engine/cell/model/filters/auto-filter'
import { currentRegion } from '../src/engine/cell/model/filters/current-region'
import { applyToColumn, clearColumnFilter } from '../src/engine/cell/model/filters/filter-apply'
import { applyFilter } from '../src/engine/cell/model/filters/filter-rows'
import { FilterColumn } from '../src/engine/cell/model/filters/filter-column'
import { addFilterOrTable } from '../src/engine/cell/model/filters/filter-creation'
import { type AutoFilterDialogOptions, settingsOf } from '../src/engine/cell/model/filters/filter-dialog-values'
import { collectMenuOptions } from '../src/engine/cell/model/filters/menu-values'
import '../src/engine/cell/model/registrations'
import { createWorkbook } from '../src/engine/cell/model/book/workbook-opening'
import { measureOnce } from './support/measure'

const rows = 100_000
const sheet = createWorkbook().sheets[0]!
// Row 0 is left for the heading. Odd rows hold numbers and even rows texts, and eight neighbouring
// rows share a value: row 16 holds t2 and row 17 the number 2.
for (let row = 1; row <= rows; row++) {
  sheet.changeCell(
    row,
    0,
    cell => (cell.value = row % 2 ? CellValue.number((row >> 3) % 1000) : CellValue.text(`t${(row >> 3) % 1000}`)),
  )
}
const filter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, rows) })

/**
 * Both the texts and the numbers from 0 to 999 are listed, and those divisible by 3 are hidden.
 * That leaves 666 of each 1,000.
 */
const values = Array.from({ length: 1000 }, (_, i) => ({ text: `t${i}`, isShown: i % 3 > 0 })).concat(
  Array.from({ length: 1000 }, (_, i) => ({ text: String(i), isShown: i % 3 > 0 })),
)
const column = new FilterColumn({ colId: 0 })
column.setFilter({ values })
/**
 * The same column with its filter taken away; applying it shows the rows again.
 */
const free = column.withoutFilter()

// A list with a filter

const list = createWorkbook().sheets[0]!
const columns = 10
list.workbook.history.withoutRecording(() => {
  for (let row = 0; row <= rows; row++) {
    for (let at = 0; at < columns; at++) {
      // As 7919 shares no factor with 10,000, the texts run through all 10,000 values before they
      // repeat: row 1 gets t7919, row 2 gets t5838. Each value occurs ten times in a column.
      const text = row === 0 ? `head ${at}` : `t${(row * 7919) % 10_000}`
      // Columns with an odd index hold numbers below 5,000 under their text heading.
      const value = at % 2 && row > 0 ? CellValue.number((row * 31) % 5000) : CellValue.text(text)
      list.changeCell(row, at, cell => (cell.value = value))
    }
  }
  addFilterOrTable(list, new CellRectangle(0, 0, columns - 1, rows))
})
const { history } = list.workbook

for (let round = 0; round < 3; round++) {
  measureOnce('the region around a cell of 100,000 rows by ten columns', () => {
    // A single cell: column 3, row 500.
    currentRegion(list, new CellRectangle(3, 500))
  })
  let longest = 0
  let options: AutoFilterDialogOptions | undefined
  measureOnce('the menu of a column with 10,000 texts', () => {
    // The options are collected in pieces, one for each call of next, so that other work could run
    // in between. The finished options come as the value of the last call, the one that reports
    // done.
    const steps = collectMenuOptions(list, list.autoFilters.sheetFilter!, 0)
    for (;;) {
      const start = performance.now()
      const { value, done } = steps.next()
      // Tracks the longest time without a break: pieces of 4, 9 and 6 ms give 9.
      longest = Math.max(longest, performance.now() - start)
      if (done) {
        options = value
        break
      }
    }
  })
  console.log(`  of which the longest piece took ${longest.toFixed(0)} ms`)
  // Ticks the items at even positions on copies, so the collected options stay as they were.
  const ticked = options!.values.map((item, index) => ({ ...item, visible: index % 2 === 0 }))
  measureOnce('a filter for every second of these texts', () => {
    applyToColumn(list, undefined, 'A1', settingsOf({ ...options!, values: ticked }))
  })
  measureOnce('undo of this filter', () => void history.undo())
  measureOnce('redo of this filter', () => void history.redo())
  // Follows the redo, which has put the filter back, so there is a filter to remove.
  measureOnce('this filter is removed', () => void clearColumnFilter(list, 'A1', undefined))
}

for (let round = 0; round < 3; round++) {
  measureOnce('a filter that shows two thirds of 100,000 rows', () => applyFilter(sheet, filter, column))
  measureOnce('this filter shows all rows again', () => applyFilter(sheet, filter, free))
}

// Comment i sits in row 3 × i and column i % 20: comment 25 is in row 75, column 5, and the last
// one in row 29,997.
sheet.comments = Array.from({ length: 10_000 }, (_, i) =>
  new CommentData({ id: `${i}`, row: i * 3, column: i % 20 }).share(),
)
for (let round = 0; round < 2; round++) {
  measureOnce('100,000 times: finding the comment of a cell among 10,000', () => {
    // Goes through the 30,000 rows more than three times. A comment is met when the row is
    // divisible by 30, as in row 30, column 10, so most lookups end without a result and that case
    // is timed too.
    for (let i = 0; i < 100_000; i++) commentOfCell(sheet, { row: i % 30_000, column: i % 20 })
  })
}
