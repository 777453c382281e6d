/*
 * Changes sizes, visibility and outline marks of rows and columns on small workbooks and checks
 * what the sheet then holds. `openSheet` gives a test a new sheet with its history. The test calls
 * the setters and reads the result from the row and column records, or from `sheet.format` where a
 * change applies to the defaults. Several tests also undo the changes or look at the history,
 * since a setter has to record what it changes. Indexes start at 0, so A2 is in row 1.
 */
import { expect, onTestFinished, test } from 'vitest'
import { isArea } from '../../formula/function-arguments'
import { FunctionRegistry, registerFunctions } from '../../formula/function-registry'
import { NumberOperand } from '../../formula/value-operands'
import { registerStructureFollower } from '../structure/structure-followers'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { applyToColumn } from '../filters/filter-apply'
import { addFilterOrTable } from '../filters/filter-creation'
import { setNumberFormat } from '../range/range-format'
import { charactersOfPixels, cutWidth, pixelsOfWidth, widthOfCharacters } from '../sheet-format'
import { testWorkbook } from '../workbook.test-model'
import { changeOutlineLevels, setCollapsed, setSummaryBehind } from './sheet-outline'
import { resetRowHeights, setColumnWidth, setFittedColumnWidth, setRowHeight, setRowsHidden } from './sheet-sizes'

function openSheet(rows: readonly string[] = []) {
  const [sheet] = testWorkbook({ Data: rows }).sheets
  return { sheet: sheet!, history: sheet!.workbook.history }
}

test('Column widths are converted as in the file format', () => {
  expect(widthOfCharacters(8, 7)).toBe(8.7109375)
  expect(pixelsOfWidth(8.7109375, 7)).toBe(61)
  expect(charactersOfPixels(61, 7)).toBe(8)
  // Widths are limited to the range from 0 to 255 and cut to a multiple of 1/256: 1.999 * 256 is
  // 511.7, and 511 / 256 is 1.99609375.
  expect([cutWidth(300), cutWidth(-1), cutWidth(1.999)]).toEqual([255, 0, 1.99609375])
})

test('A size of 0 hides a row or column, and any other size shows it', () => {
  const { sheet, history } = openSheet()
  setColumnWidth(sheet, 0, 1, 2)
  setRowHeight(sheet, 0, 3)
  expect([sheet.isColumnHidden(2), sheet.countHiddenColumns(0, 9), sheet.isRowHidden(3)]).toEqual([true, 2, true])
  setColumnWidth(sheet, 20, 2)
  // The height is limited to `maxRowHeight`, so 409.5 is stored instead of 1000.
  setRowHeight(sheet, 1000, 3)
  expect([sheet.isColumnHidden(2), sheet.columns[2]?.width, sheet.rows.load(3)?.height]).toEqual([false, 20, 409.5])
  expect(sheet.countHiddenColumns(0, 9)).toBe(1)
  // Neither call below may add a point to the history: column 2 is already 20 wide and visible,
  // and NaN is rejected before an action starts.
  const { currentIndex } = history
  setColumnWidth(sheet, 20, 2)
  setColumnWidth(sheet, Number.NaN, 2)
  expect(history.currentIndex).toBe(currentIndex)
})

test('Setting the size of all rows or columns, or fitting to the default width, creates no records', () => {
  const { sheet, history } = openSheet()
  // This is set directly and not in an action, so undoing everything below leads back to a width
  // of 5 and doesn't remove the column.
  sheet.getColumn(3).width = 5
  setColumnWidth(sheet, 20, 0, lastSheetColumn)
  setRowHeight(sheet, 30, 0, lastSheetRow)
  expect([sheet.columns.length, sheet.columns[3]?.width, sheet.format.defaultColumnWidth]).toEqual([4, 20, 20])
  expect([sheet.rows.lastRow, sheet.format.defaultRowHeight]).toEqual([-1, 30])
  // The default width is 20 by now, so a best fit of 20 changes only existing columns. A width of
  // 21 differs from the default and needs a record.
  setFittedColumnWidth(sheet, true, 20, 8)
  expect(sheet.columns[8]).toBeUndefined()
  setFittedColumnWidth(sheet, true, 21, 8)
  expect(sheet.columns[8]?.bestFit).toBe(true)
  history.undo({ all: true })
  expect([sheet.columns[3]?.width, sheet.columns[8], sheet.format.defaultRowHeight]).toEqual([5, undefined, 15])
})

test('Consecutive rows with the same change are recorded as one', () => {
  const { sheet, history } = openSheet()
  setRowHeight(sheet, 20, 4, 5, true)
  setRowsHidden(sheet, true, 0, 99_999)
  // An item can cover a run of rows, so 100,000 hidden rows don't need an item each.
  expect(history.points.at(-1)!.items).toHaveLength(4)
  // The end of the range isn't counted: from 10 to 20 there are 10 hidden rows, 10 to 19.
  expect([sheet.countHiddenRows(0, 200_000), sheet.countHiddenRows(10, 20)]).toEqual([100_000, 10])
  resetRowHeights(sheet, 0, 10)
  expect(sheet.rows.load(4)).toMatchObject({ height: undefined, customHeight: false, hidden: true })
  // The first undo takes back the reset and the second the hiding. Rows 4 and 5 keep the height
  // from the first action, so row 5 is the last one with a record.
  history.undo()
  history.undo()
  expect([sheet.countHiddenRows(0, 200_000), sheet.rows.lastRow, sheet.rows.load(4)?.height]).toEqual([0, 5, 20])
})

test('Hiding or showing all rows below the used ones creates no records for them, and rows above stay as they are', () => {
  const { sheet, history } = openSheet()
  // The unused rows are hidden through the defaults for all rows. Rows 0 to 3 therefore get
  // records that keep them visible, and the last record is at row 3 instead of the end of the
  // sheet.
  setRowsHidden(sheet, true, 4, lastSheetRow)
  setRowsHidden(sheet, true, 1, 2)
  const shown = () => [0, 1, 2, 3, 4, 9, lastSheetRow].filter(row => !sheet.isRowHidden(row))
  setRowsHidden(sheet, false, 4, lastSheetRow)
  expect([shown(), sheet.rows.lastRow]).toEqual([[0, 3, 4, 9, lastSheetRow], 3])
  history.undo()
  expect([shown(), sheet.rows.lastRow]).toEqual([[0, 3], 3])
  history.redo()
  expect(shown()).toEqual([0, 3, 4, 9, lastSheetRow])
  history.undo({ all: true })
  expect([shown().length, sheet.rows.lastRow]).toEqual([7, -1])
})

/** Returns a sheet with a filtered list whose first row has the names. The filter hides the rows with `hidden`. */
function openFiltered(rows: readonly string[], hidden: string) {
  const { sheet } = openSheet(rows)
  addFilterOrTable(sheet, new CellRectangle(0, 0, 0, rows.length - 1))
  // The first row holds the name of the list and is no value to filter by. The set keeps one entry
  // for a text that occurs in several rows.
  const values = [...new Set(rows.slice(1))].map(text => ({ text, isShown: text !== hidden }))
  applyToColumn(sheet, undefined, 'A1', { values })
  return { sheet, hiddenRows: () => [1, 2, 3].filter(row => sheet.isRowHidden(row)) }
}

test("A row can't be shown or resized while a filter hides it, but rows in the list that the user has hidden can", () => {
  const { sheet, hiddenRows } = openFiltered(['Kind', 'a', 'b', 'a'], 'b')
  setRowsHidden(sheet, true, 1, 3)
  // Rows 1 and 3 were hidden only by the user and appear again. Row 2 contains "b", which the
  // filter leaves out, so it stays hidden.
  setRowsHidden(sheet, false, 0, 9)
  expect(hiddenRows()).toEqual([2])
  setRowsHidden(sheet, true, 1)
  // Resizing all rows shows row 1 again and changes the default height, but skips row 2, which
  // therefore still has no height of its own.
  setRowHeight(sheet, 30, 0, lastSheetRow)
  expect([hiddenRows(), sheet.rows.load(2)?.height, sheet.format.defaultRowHeight]).toEqual([[2], undefined, 30])
  expect(sheet.rows.lastRow).toBeLessThan(10)
})

test('Rows that the user has hidden in a filtered list can be shown after their numbers got another format', () => {
  const { sheet, hiddenRows } = openFiltered(['Price', '5', '6', '5'], '6')
  // The cells now show 5.00 while the filter was set up with the text 5. Row 1 must still count as
  // a row that the filter lets through.
  setNumberFormat(sheet.getRangeByAddress('A2:A4')!, '0.00')
  setRowsHidden(sheet, true, 1)
  setRowsHidden(sheet, false, 0, 9)
  expect(hiddenRows()).toEqual([2])
})

test('Resizing rows removes the mark of an adjacent collapsed group', () => {
  const { sheet } = openSheet()
  const marks = () => [2, 5, 8].filter(row => sheet.rows.load(row)?.collapsed)
  const close = () => [2, 5, 8].forEach(row => setCollapsed(sheet, true, row, true))
  close()
  // With the buttons below the groups, the marks at rows 3 to 5 are removed, which affects only
  // the one at row 5. With the buttons above, the range is rows 2 to 3, so the mark at row 2 goes
  // instead.
  setRowHeight(sheet, 20, 3, 4)
  expect(marks()).toEqual([2, 8])
  close()
  setSummaryBehind(sheet, true, false)
  setRowHeight(sheet, 25, 3, 4)
  expect(marks()).toEqual([5, 8])
  close()
  sheet.keepsCollapsedMarks = true
  setRowHeight(sheet, 30, 3, 4)
  expect(marks()).toEqual([2, 5, 8])
  // The level would be 0 + 9, but is limited to 7.
  changeOutlineLevels(sheet, { areRows: true, first: 2, last: 3 }, level => level + 9)
  expect(sheet.rows.load(3)?.outlineLevel).toBe(7)
})

test('Drawings are notified of changed rows, also on undo', () => {
  const heard: unknown[] = []
  registerStructureFollower({ resize: (_sheet, lines) => void heard.push(lines) })
  const { sheet, history } = openSheet()
  setRowHeight(sheet, 20, 3, 4)
  history.undo()
  // One entry comes from the resizing and one from the undo. Each covers both rows in a single
  // span.
  expect(heard).toEqual([
    { areRows: true, first: 3, last: 4 },
    { areRows: true, first: 3, last: 4 },
  ])
})

test('Hiding rows recalculates the formulas that leave them out, once per action', () => {
  let runs = 0
  const declaration = FunctionRegistry.find('AGGREGATE')!
  // Registers the original function again, which was looked up before the replacement, so that
  // later tests don't get the counting one.
  onTestFinished(() => registerFunctions('Mathematical', [declaration]))
  registerFunctions('Mathematical', [
    {
      name: 'AGGREGATE',
      minArguments: 1,
      maxArguments: 1,
      argumentKinds: ['reference'],
      evaluate([area]) {
        runs++
        const rows = area && isArea(area) ? area.getValues({ skipHiddenRows: 'all' }) : []
        return new NumberOperand(rows.length)
      },
    },
  ])
  const { sheet, history } = openSheet(['1 | =AGGREGATE(A1:A3)', '2', '3'])
  const count = () => sheet.visitCell(0, 1, cell => cell?.number)
  expect(count()).toBe(3)
  // The first calculation isn't part of what is measured.
  runs = 0
  // The outer action joins the two inner ones, so a single undo takes back both. Rows 0 and 2 are
  // hidden, the latter by its height of 0, which leaves one visible row.
  history.runAction(0, () => {
    setRowsHidden(sheet, true, 0)
    setRowHeight(sheet, 0, 2)
  })
  // `count()` is evaluated before `runs` is read, so a calculation that it triggers is included in
  // the number.
  expect([count(), runs]).toEqual([1, 1])
  history.undo()
  expect(count()).toBe(3)
})
