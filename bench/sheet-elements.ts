import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { commentOfCell } from '../src/engine/cell/model/comments/comment-changes'
import { CommentData } from '../src/engine/cell/model/comments/comment-data'
import { AutoFilterModel } from '../src/engine/cell/model/filters/auto-filter'
import { applyFilter } from '../src/engine/cell/model/filters/filter-apply'
import { FilterColumn } from '../src/engine/cell/model/filters/filter-column'
import '../src/engine/cell/model/registrations'
import { createWorkbook } from '../src/engine/cell/model/workbook-opening'

const rows = 100_000
const sheet = createWorkbook().sheets[0]!
for (let row = 1; row <= rows; row++) {
  sheet.changeCell(
    row,
    0,
    cell => (cell.value = row % 2 ? CellValue.number((row >> 3) % 1000) : CellValue.text(`t${(row >> 3) % 1000}`)),
  )
}
const filter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, rows) })

const values = Array.from({ length: 1000 }, (_, i) => ({ text: `t${i}`, isShown: i % 3 > 0 })).concat(
  Array.from({ length: 1000 }, (_, i) => ({ text: String(i), isShown: i % 3 > 0 })),
)
const column = new FilterColumn({ colId: 0 })
column.setFilter({ values })
const free = column.withoutFilter()

function measure(what: string, step: () => void): void {
  const start = performance.now()
  step()
  console.log(`${what.padEnd(60)} ${(performance.now() - start).toFixed(0).padStart(5)} ms`)
}

for (let round = 0; round < 3; round++) {
  measure('two thirds of 100,000 rows stay', () => applyFilter(sheet, filter, column))
  measure('all are shown again', () => applyFilter(sheet, filter, free))
}

sheet.comments = Array.from({ length: 10_000 }, (_, i) =>
  new CommentData({ id: `${i}`, row: i * 3, column: i % 20 }).share(),
)
for (let round = 0; round < 2; round++) {
  measure('100,000 times: the comment of a cell, among 10,000', () => {
    for (let i = 0; i < 100_000; i++) commentOfCell(sheet, { row: i % 30_000, column: i % 20 })
  })
}
