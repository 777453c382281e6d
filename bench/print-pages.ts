/**
 * Measures the layout of a million rows on pages, and how long it takes to collapse a group of rows. The user waits for
 * both.
 */
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { Cell } from '../src/engine/cell/model/cells/cell'
import { changeOutlineLevels } from '../src/engine/cell/model/lines/sheet-outline'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import type { Worksheet } from '../src/engine/cell/model/worksheet'
import { toggleGroup } from '../src/engine/cell/view/outline/outline-changes'
import { layOutPages, scaleOf } from '../src/engine/cell/view/print/print-layout'
import { PaperSheet } from '../src/engine/cell/view/print/print-measure'
import { calcPrintPages, drawPagePicture, printLimit } from '../src/engine/cell/view/print/print-pages'
import { printRangesOf } from '../src/engine/cell/view/print/print-ranges'
import { testView } from '../src/engine/cell/view/sheet/sheet-view.test-model'
import { measure } from './support/measure'

/**
 * Fills a sheet with numbers from 0 to 999 that look irregular but are the same each time: row 1,
 * column 2 gives 7,921 % 1000 = 921. The cell object is reused, so each value is stored before the
 * next position.
 */
function sheetWith(rows: number, columns: number): Worksheet {
  const sheet = testWorkbook().sheets[0]!
  const cell = new Cell(sheet)
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      cell.makeNew(row, column, 0).value = CellValue.number((row * 7919 + column) % 1000)
      cell.store()
    }
  }
  return sheet
}

const long = sheetWith(1_000_000, 3)
testView(long.workbook)
measure(
  `1,000,000 rows laid out on ${printLimit} pages`,
  () => layOutPages(new PaperSheet(long), { limit: printLimit }),
  9,
)
measure(
  'the scale that fits 1,000,000 rows into 40 pages',
  () => {
    // A new paper sheet for each run keeps anything that an earlier run worked out in it from
    // shortening this one. The target is one page across and 40 down.
    const paper = new PaperSheet(long)
    scaleOf(paper, printRangesOf(paper), { width: 1, height: 40 })
  },
  9,
)

const small = sheetWith(50, 10)
/**
 * The pages are calculated once here, so the figure below covers only the drawing of the first
 * one.
 */
const pages = calcPrintPages(small.workbook)
measure('a page with 500 cells drawn', () => drawPagePicture(pages, 0, 4), 15)

const view = testView(long.workbook)
// Both ends count, so rows 10 to 100,009 are exactly 100,000 rows, and each gets outline level 1.
long.workbook.history.withoutRecording(() =>
  changeOutlineLevels(long, { areRows: true, first: 10, last: 100_009 }, () => 1),
)
// The levels were changed in the sheet, past the view, so the view has to be told that its groups
// are out of date before they are looked up.
view.outline.outdate()
// Each run toggles the first group of level 1, so folding and unfolding take turns. Looking up the
// group is part of the step.
measure(
  'a group of 100,000 rows folded or unfolded',
  () => toggleGroup(view, true, 1, view.outline.levels(true)[1]![0]!),
  9,
)

long.workbook.history.withoutRecording(() => {
  for (let group = 0; group < 10_000; group++) {
    // Each group has six rows, followed by four without a level: 200,000 to 200,005, then 200,010
    // to 200,015. Without the gap, neighbouring rows of the same level would form one large group.
    changeOutlineLevels(long, { areRows: true, first: 200_000 + group * 10, last: 200_005 + group * 10 }, () => 1)
  }
})
measure(
  '10,000 groups found',
  () => {
    // Discards the groups before each search. Otherwise later runs could get the result of the
    // first one without searching.
    view.outline.outdate()
    view.outline.levels(true)
  },
  9,
)
