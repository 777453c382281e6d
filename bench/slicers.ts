/**
 * Measures what a tap on a slicer costs compared to the same filter in the menu, and what slicers cost while a sheet
 * scrolls or a user types.
 */
import '../src/engine/cell/model/registrations'
import '../src/engine/common/binary/xlsy/registrations'
import '../src/engine/common/binary/xlsy/slicer-forms'
import { createWorkbook } from '../src/engine/cell/model/book/workbook-opening'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { Cell } from '../src/engine/cell/model/cells/cell'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { applyToColumn } from '../src/engine/cell/model/filters/filter-apply'
import { addFilterOrTable } from '../src/engine/cell/model/filters/filter-creation'
import type { Workbook } from '../src/engine/cell/model/workbook'
import { addSlicer, tableColumnSource } from '../src/engine/cell/pivot/slicer/slicer-changes'
import { itemValues } from '../src/engine/cell/pivot/slicer/slicer-values'
import { measure } from './support/measure'

/** Creates a workbook with a table that has `items` different texts in its first column. */
function workbookWith(rows: number, items: number): Workbook {
  const workbook = createWorkbook()
  const [sheet] = workbook.sheets
  const cell = new Cell(sheet!)
  workbook.history.withoutRecording(() => {
    // Row 0 holds the headings, so the loop includes `rows` to get that many rows of data.
    for (let row = 0; row <= rows; row++) {
      for (let column = 0; column < 3; column++) {
        // 7919 has no common factor with 20 or 10,000, so the rows go through all items before one
        // repeats. With 20 items, row 1 gets 19 and row 2 gets 18.
        const value = (row * 7919) % (column === 0 ? items : 1000)
        const text = row === 0 ? `Field ${column}` : `Item ${value}`
        // One cell object serves for the whole table, so each value has to be stored before the
        // object moves on to the next place.
        cell.makeNew(row, column, 0).value = row === 0 || column === 0 ? CellValue.text(text) : CellValue.number(value)
        cell.store()
      }
    }
    // The table is added after its cells are filled, so its headings already exist. Its rectangle
    // includes the row of headings.
    addFilterOrTable(sheet!, new CellRectangle(0, 0, 2, rows), 'TableStyleMedium2', { displayName: 'Sales' })
  })
  return workbook
}

const rows = 100_000
// Each round builds its own workbook with the same cells, so the slicer is the only difference
// between the two results.
for (const hasSlicer of [false, true]) {
  const workbook = workbookWith(rows, 20)
  const [sheet] = workbook.sheets
  const { name } = sheet!.tables[0]!
  if (hasSlicer) addSlicer(sheet!, tableColumnSource(sheet!.tables[0]!, 'Field 0'))
  const offered = Array.from({ length: 20 }, (_, i) => `item ${i}`)
  let turn = 0
  measure(
    `filter ${rows} rows ${hasSlicer ? 'with' : 'without'} a slicer`,
    () => {
      turn++
      // Each pass shows another third of the items: 1, 4, 7 and so on in the first, then 2, 5, 8.
      // The filter therefore never stays the same from one pass to the next.
      applyToColumn(sheet!, name, 'A1', { values: offered.map((text, i) => ({ text, isShown: i % 3 === turn % 3 })) })
    },
    9,
  )
  measure(
    `type into a cell of the table ${hasSlicer ? 'with' : 'without'} a slicer`,
    () => sheet!.getRangeByIndexes(5, 1).setValueText(String(turn++)),
    9,
  )
  const [cache] = workbook.slicerCaches
  // Only the workbook with a slicer has a cache, so the first round ends here.
  if (!cache) continue
  const touch = (): void => void sheet!.getRangeByIndexes(5, 1).setValueText(String(turn++))
  measure(
    'read the buttons of the slicer again',
    () => {
      // A cell of the table changes before each reading, so the values can't simply be those of
      // the previous pass. The time thus includes the typing measured above.
      touch()
      itemValues(workbook, cache)
    },
    9,
  )
}

/**
 * With as many items as rows, every row has a text of its own, so the slicer gets 10,000 buttons.
 */
const workbook = workbookWith(10_000, 10_000)
addSlicer(workbook.sheets[0]!, tableColumnSource(workbook.sheets[0]!.tables[0]!, 'Field 0'))
const [cache] = workbook.slicerCaches
// The first reading happens outside the measurement. The 20 questions below then repeat it with no
// change in between.
itemValues(workbook, cache!)
measure(
  'ask 20 slicers of 10000 items what they show',
  () => {
    for (let i = 0; i < 20; i++) itemValues(workbook, cache!)
  },
  9,
)
