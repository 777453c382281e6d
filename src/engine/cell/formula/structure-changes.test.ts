/*
 * Checks how formulas change when cells are shifted or moved and when sheets are added, removed or
 * reordered, and that undo brings back the old text. Cell edits run through `followAndReturn()`,
 * which puts one formula in D1 and reads it after the edit and again after taking it back. Sheet
 * edits use a sum over several sheets and compare both text and result, also after redo.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { CellRectangle } from '../model/cell-rectangle'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import { createWorksheet, moveWorksheet, removeWorksheet } from '../model/workbook-sheets'
import type { Workbook } from '../model/workbook'
import { registerMissingFunctions } from './missing-functions.test-model'
import { moveCells, shiftCells, type TakeBack } from './moving-cells.test-model'

beforeAll(registerMissingFunctions)

const range = (address: string) => CellRectangle.fromA1(address)!

/** The formula of the cell, without "=". */
function formulaIn(workbook: Workbook, address: string, sheet = workbook.sheets[0]!): string | undefined {
  const { r1, c1 } = range(address)
  return sheet.visitCell(r1, c1, cell => cell?.formula?.text)
}

/** Runs an edit, looks at the formula, and takes the edit back as undo does. */
function followAndReturn(formula: string, edit: (workbook: Workbook) => TakeBack): [after: string, undone: string] {
  const workbook = testWorkbook({ Sheet1: [`1 | 2 | 3 | ${formula}`], Other: [] })
  let takeBack: TakeBack = () => {}
  workbook.history.runAction(0, () => {
    takeBack = edit(workbook)
  })
  // Looks through a whole area instead of only D1, so a formula that was lost, moved out of the
  // area or duplicated changes the joined text.
  const find = () => {
    const sheet = workbook.sheets[0]!
    const found: string[] = []
    sheet.visitExistingCells(range('D1:M40'), cell => {
      if (cell.formula) found.push(cell.formula.text)
    })
    return found.join()
  }
  const after = find()
  // `takeBack` changes cells itself, so the history is turned off meanwhile to keep this from
  // being recorded. What the action did record is undone afterwards.
  workbook.history.turnOffCount++
  takeBack()
  workbook.history.turnOffCount--
  if (workbook.history.points.length > 0) workbook.history.undo()
  return [after, find()]
}

describe('references follow', () => {
  // Negative numbers remove lines: without rows 3 to 5, A1:A10 ends at A7. Inserting at row 5
  // extends A1:A5, but inserting at row 6, just below it, doesn't. Shifting only column B leaves
  // A2:B4 alone, because column A stays in place.
  test.each([
    // formula              lines  by  after
    ['=SUM(A1:A10)', '3:5', -3, 'SUM(A1:A7)'],
    ['=SUM(A3:A10)', '2:4', -3, 'SUM(A2:A7)'],
    ['=A:A', '2:4', -3, 'A:A'],
    ['=A5', '5:5', 1, 'A6'],
    ['=$A$5', '5:5', -1, '#REF!'],
    ['=SUM(A1:A5)', '5:5', 1, 'SUM(A1:A6)'],
    ['=SUM(A1:A5)', '6:6', 1, 'SUM(A1:A5)'],
    ['=SUM(B2:B4)', 'B3:B3', 1, 'SUM(B2:B5)'],
    ['=SUM(A2:B4)', 'B3:B3', 1, 'SUM(A2:B4)'],
  ])('%s, rows %s by %i: %s', (formula, lines, rows, wanted) => {
    const [after, undone] = followAndReturn(formula, ({ sheets }) =>
      shiftCells(sheets[0]!, range(lines), { rows, columns: 0 }),
    )
    expect([after, undone]).toEqual([wanted, formula.slice(1)])
  })

  // A range follows only if all of it moves, so A2:A5 stays when A2:A3 moves. A8 becomes an error
  // because the moved cells land on A7:A8 and replace it.
  test.each([
    // formula              source  rows  sheet  after
    ['=A2+$A$3', 'A2:A3', 5, 0, 'A7+$A$8'],
    ['=SUM(A2:A5)', 'A2:A3', 5, 0, 'SUM(A2:A5)'],
    ['=A8', 'A2:A3', 5, 0, '#REF!'],
    ['=A2', 'A2:A3', 0, 1, 'Other!A2'],
  ])('%s, %s moved by %i rows to sheet %i: %s', (formula, source, rows, target, wanted) => {
    const [after, undone] = followAndReturn(formula, ({ sheets }) =>
      moveCells(sheets[0]!, range(source), { rows, columns: 0 }, sheets[target]),
    )
    expect([after, undone]).toEqual([wanted, formula.slice(1)])
  })
})

describe('sheets', () => {
  // The values 1, 2 and 4 give a different sum for each choice of sheets, so the result shows
  // which ones were counted: 6 can only be Sheet2 and Sheet3.
  const threeSheets = () => {
    const workbook = testWorkbook({
      Sheet1: ['1'],
      Sheet2: ['2'],
      Sheet3: ['4'],
      Sum: ['=SUM(Sheet1:Sheet3!A1) | =Sheet1!A1'],
    })
    // The sheet is kept as an object because its index changes when sheets before it are removed
    // or moved.
    return { workbook, sum: workbook.sheets[3]! }
  }
  const show = (workbook: Workbook, sum: Workbook['sheets'][0]) =>
    ['A1', 'B1'].map(
      address =>
        `${formulaIn(workbook, address, sum)}: ${sum.visitCell(0, range(address).c1, cell => cell?.number ?? cell?.text)}`,
    )

  // If a sheet at an end of the reference is removed or moved past the other end, the reference
  // shrinks to the neighbour inside it. Sheets in between count by position, so an empty new one
  // leaves the sum at 7.
  test.each([
    [
      'removing the first',
      (workbook: Workbook) => removeWorksheet(workbook, 0),
      ['SUM(Sheet2:Sheet3!A1): 6', '#REF!: #REF!'],
    ],
    [
      'removing the last',
      (workbook: Workbook) => removeWorksheet(workbook, 2),
      ['SUM(Sheet1:Sheet2!A1): 3', 'Sheet1!A1: 1'],
    ],
    [
      'removing one in between',
      (workbook: Workbook) => removeWorksheet(workbook, 1),
      ['SUM(Sheet1:Sheet3!A1): 5', 'Sheet1!A1: 1'],
    ],
    [
      'moving the last to the front',
      (workbook: Workbook) => moveWorksheet(workbook, 2, 0),
      ['SUM(Sheet1:Sheet2!A1): 3', 'Sheet1!A1: 1'],
    ],
    [
      'moving the first to the end',
      (workbook: Workbook) => moveWorksheet(workbook, 0, 3),
      ['SUM(Sheet2:Sheet3!A1): 6', 'Sheet1!A1: 1'],
    ],
    [
      'adding one in between',
      (workbook: Workbook) => createWorksheet(workbook, 1, 'New'),
      ['SUM(Sheet1:Sheet3!A1): 7', 'Sheet1!A1: 1'],
    ],
  ])('%s', (_what, change, wanted) => {
    const { workbook, sum } = threeSheets()
    const before = describeWorkbook(workbook)
    change(workbook)
    expect(show(workbook, sum)).toEqual(wanted)
    // A single undo must restore everything, so each change to the sheets has to be one step in
    // the history.
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
    expect(show(workbook, sum)).toEqual(['SUM(Sheet1:Sheet3!A1): 7', 'Sheet1!A1: 1'])
    workbook.history.redo()
    expect(show(workbook, sum)).toEqual(wanted)
  })
})
