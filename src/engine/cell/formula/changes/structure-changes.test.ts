/*
 * Checks that formulas keep reading the right cells when cells, rows, columns or sheets are
 * inserted, deleted, moved or removed, and that undo and redo bring back the matching formulas and
 * results. Small workbooks are built from text rows, edited through the same functions that record
 * history, and then compared by formula text or by a full description of the workbook. Simple
 * cases run through one helper that edits, undoes and redoes. Later tests build their own
 * workbooks for filled columns, array-like reads, names and formulas without a cell.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { describeWorkbook, testWorkbook } from '../../model/workbook.test-model'
import { attachFormula } from '../../model/cells/cell-formula'
import { changeWithHistory } from '../../model/cells/cell-values'
import { formulaAt } from '../../model/cells/formula-cells'
import { createWorksheet, moveWorksheet, removeWorksheet } from '../../model/book/workbook-sheets'
import { deleteCells, insertCells, removeColumns, removeRows } from '../../model/structure/insert-delete'
import { promote } from '../../model/fill/promote'
import { moveBlock } from '../../model/structure/move-block'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { FormulaOwner } from '../formula-owner'
import { registerMissingFunctions } from '../missing-functions.test-model'
import { ParsedFormula } from '../parsed-formula'
import { fillFormula } from '../range-formulas.test-model'

beforeAll(registerMissingFunctions)

/**
 * The assertion means that an address must be valid. Rows and columns in the result count from 0,
 * so D1 gives r1 = 0 and c1 = 3, while whole rows are written like "5:5".
 */
const range = (address: string) => CellRectangle.fromA1(address)!

/** Returns the formula of the cell, without "=". */
function formulaIn(workbook: Workbook, address: string, sheet = workbook.sheets[0]!): string | undefined {
  const { r1, c1 } = range(address)
  return sheet.visitCell(r1, c1, cell => cell?.formula?.text)
}

/** Returns the formula after the edit, after its undo and after its redo. */
function follow(formula: string, edit: (sheet: Worksheet, other: Worksheet) => void): (string | undefined)[] {
  // The formula is in D1 because none of the edits passed to this helper moves that cell: they
  // change rows below the first, or move blocks within column A. The formula can therefore be read
  // at the same address after each step.
  const workbook = testWorkbook({ Sheet1: [`1 | 2 | 3 | ${formula}`], Other: [] })
  const [sheet, other] = workbook.sheets as [Worksheet, Worksheet]
  const show = () => formulaIn(workbook, 'D1')
  edit(sheet, other)
  const texts = [show()]
  workbook.history.undo()
  texts.push(show())
  workbook.history.redo()
  return [...texts, show()]
}

describe('references after a change of the sheet', () => {
  test.each([
    // formula       inserted   after
    ['=A5', '5:5', 'A6'],
    ['=SUM(A1:A5)', '5:5', 'SUM(A1:A6)'],
    ['=SUM(A1:A5)', '6:6', 'SUM(A1:A5)'],
    ['=SUM(B2:B4)', 'B3:B3', 'SUM(B2:B5)'],
    ['=SUM(A2:B4)', 'B3:B3', 'SUM(A2:B4)'],
    ['=SUM(A2:A1048576)', '5:7', 'SUM(A2:A1048576)'],
  ])('%s, with %s inserted, becomes %s', (formula, block, expected) => {
    // Inserting only in column B extends B2:B4, but not A2:B4, because just a part of the latter's
    // width would shift. The range that ends at row 1048576 can't grow, and the reverse movement
    // alone would shorten it to 1048573, so undo has to restore the recorded formula.
    const texts = follow(formula, sheet => insertCells(sheet, range(block), 'down'))
    expect(texts).toEqual([expected, formula.slice(1), expected])
  })

  test.each([
    // formula        deleted  after
    ['=SUM(A1:A10)', '3:5', 'SUM(A1:A7)'],
    ['=SUM(A3:A10)', '2:4', 'SUM(A2:A7)'],
    ['=SUM(A:A)', '2:4', 'SUM(A:A)'],
    ['=$A$5', '5:5', '#REF!'],
  ])('%s, with %s deleted, becomes %s', (formula, block, expected) => {
    // Example: deleting rows 2 to 4 takes two cells from A3:A10. The remaining six, rows 5 to 10,
    // move up by three and become A2:A7. A reference whose only cell is deleted has no address
    // left to shift back, so undo depends on the recorded formula.
    const texts = follow(formula, sheet => deleteCells(sheet, range(block), 'up'))
    expect(texts).toEqual([expected, formula.slice(1), expected])
  })

  test.each([
    // formula       source   row  after
    ['=A2+$A$3', 'A2:A3', 7, 'A7+$A$8'],
    ['=SUM(A2:A5)', 'A2:A3', 7, 'SUM(A2:A5)'],
    ['=A8', 'A2:A3', 7, '#REF!'],
    // The last cell is overwritten, and the others only move.
    ['=SUM($A2:$A6)', 'A1:A5', 2, 'SUM($A3:$A6)'],
    ['=SUM(A5:A7)', 'A1:A5', 3, 'SUM(#REF!)'],
  ])('%s, with %s moved to row %i, becomes %s', (formula, source, row, expected) => {
    // The table gives the row as in an address, but the target counts from 0, so 7 becomes 6.
    // A2:A3 then lands on A7:A8, which is why a reference to A8 is lost. A2:A5 stays because only
    // a part of it moves.
    const texts = follow(formula, sheet => moveBlock(sheet, range(source), { row: row - 1, column: 0 }))
    expect(texts).toEqual([expected, formula.slice(1), expected])
  })

  test('References to cells that move to another sheet name that sheet', () => {
    // The block keeps its address on the other sheet, so only the sheet name shows that A2 has
    // moved. A4 is outside the block and stays without a name.
    const texts = follow('=A2+A4', (sheet, targetSheet) =>
      moveBlock(sheet, range('A2:A3'), { row: 1, column: 0 }, { targetSheet }),
    )
    expect(texts).toEqual(['Other!A2+A4', 'A2+A4', 'Other!A2+A4'])
  })
})

test('After its first row is deleted, a shared formula keeps its references to several sheets and to other workbooks', () => {
  const workbook = testWorkbook({ Sheet1: [], Other: [] })
  const [sheet] = workbook.sheets as [Worksheet]
  // The text applies to C3, and relative references shift for the cells below, so C4 has A4 and
  // B$2:B4. After row 3 is deleted, that cell is in C3 and must still show A4, since these two
  // kinds of references don't follow the deleted row. The space at the end of the expected texts
  // keeps a longer address from matching.
  workbook.history.runAction(0, () => fillFormula(sheet, range('C3:C6'), 'SUM(Sheet1:Other!A3)+[1]Data!B$2:B3'))
  deleteCells(sheet, range('3:3'), 'up')
  const state = describeWorkbook(workbook)
  expect(state).toContain('C3 =SUM(Sheet1:Other!A4)+[1]Data!B$2:B4 ')
  expect(state).toContain('C5 =SUM(Sheet1:Other!A6)+[1]Data!B$2:B6 ')
})

test.each([true, false])(
  'Results that depend on positions are updated when cells move (shared formula: %s)',
  isShared => {
    const workbook = testWorkbook({ Sheet1: ['1', '2', '3'], Other: [] })
    const [sheet, other] = workbook.sheets as [Worksheet, Worksheet]
    workbook.history.runAction(0, () => {
      fillFormula(sheet, range('B1:B2'), 'ROW($A$9)', { isShared })
      // Each cell reads the value in its own row.
      fillFormula(other, range('B1:B2'), 'Sheet1!$A$1:$A$3*2', { isShared })
    })
    // Cell A9 is empty before and after the move, so no value changes. Only the position does, and
    // ROW must still go from 9 to 10.
    insertCells(sheet, range('5:5'), 'down')
    // This moves the formulas but not the cells they read. The formula from B1 is now in row 2 and
    // reads 2 instead of 1, which gives 4.
    insertCells(other, range('1:1'), 'down')
    const state = describeWorkbook(workbook)
    expect(state).toContain('B2 =ROW($A$10) Number 10')
    expect(state).toContain('B2 =Sheet1!$A$1:$A$3*2 Number 4')
    expect(state).toContain('B3 =Sheet1!$A$1:$A$3*2 Number 6')
  },
)

describe('references over several sheets', () => {
  const threeSheets = () => {
    // The values 1, 2 and 4 give a different sum for each combination of sheets, so the result
    // reveals which ones were read: 5 means the first and third, 6 the second and third.
    const workbook = testWorkbook({
      Sheet1: ['1'],
      Sheet2: ['2'],
      Sheet3: ['4'],
      Sum: ['=SUM(Sheet1:Sheet3!A1) | =Sheet1!A1'],
    })
    // The sheet object is kept because its index changes when sheets are removed, added or moved.
    return { workbook, sum: workbook.sheets[3]! }
  }
  const show = (workbook: Workbook, sum: Workbook['sheets'][0]) =>
    ['A1', 'B1'].map(
      address =>
        `${formulaIn(workbook, address, sum)}: ${sum.visitCell(0, range(address).c1, cell => cell?.number ?? cell?.text)}`,
    )

  // When a sheet at an end of the reference leaves its place, the reference shrinks to the
  // neighbour inside it. Moving Sheet3 to the front thus leaves Sheet1:Sheet2 with the sum 3. The
  // added sheet is empty, so the sum stays 7.
  test.each([
    [
      'removing the first sheet',
      (workbook: Workbook) => removeWorksheet(workbook, 0),
      ['SUM(Sheet2:Sheet3!A1): 6', '#REF!: #REF!'],
    ],
    [
      'removing the last sheet',
      (workbook: Workbook) => removeWorksheet(workbook, 2),
      ['SUM(Sheet1:Sheet2!A1): 3', 'Sheet1!A1: 1'],
    ],
    [
      'removing a sheet in between',
      (workbook: Workbook) => removeWorksheet(workbook, 1),
      ['SUM(Sheet1:Sheet3!A1): 5', 'Sheet1!A1: 1'],
    ],
    [
      'moving the last sheet to the front',
      (workbook: Workbook) => moveWorksheet(workbook, 2, 0),
      ['SUM(Sheet1:Sheet2!A1): 3', 'Sheet1!A1: 1'],
    ],
    [
      'moving the first sheet to the end',
      (workbook: Workbook) => moveWorksheet(workbook, 0, 3),
      ['SUM(Sheet2:Sheet3!A1): 6', 'Sheet1!A1: 1'],
    ],
    [
      'adding a sheet in between',
      (workbook: Workbook) => createWorksheet(workbook, 1, 'New'),
      ['SUM(Sheet1:Sheet3!A1): 7', 'Sheet1!A1: 1'],
    ],
  ])('have the right sheets and results after %s, and after undo and redo', (_what, change, expected) => {
    const { workbook, sum } = threeSheets()
    const before = describeWorkbook(workbook)
    change(workbook)
    expect(show(workbook, sum)).toEqual(expected)
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
    expect(show(workbook, sum)).toEqual(['SUM(Sheet1:Sheet3!A1): 7', 'Sheet1!A1: 1'])
    workbook.history.redo()
    expect(show(workbook, sum)).toEqual(expected)
  })
})

test.each<[string, readonly ((sheet: Worksheet) => unknown)[]]>([
  [
    'refilled with the same formula',
    [sheet => promote(sheet.getRangeByAddress('B2:B3')!, true, 2), sheet => removeColumns(sheet, 0)],
  ],
  [
    'split by a shift and partly overwritten',
    [
      sheet => insertCells(sheet, range('A5:A6'), 'down'),
      sheet => moveBlock(sheet, range('H1'), { row: 4, column: 1 }, { isCopy: false, targetSheet: sheet }),
    ],
  ],
  [
    'partly copied, then one copied row is removed',
    [
      sheet => moveBlock(sheet, range('B5:B6'), { row: 7, column: 3 }, { isCopy: true, targetSheet: sheet }),
      sheet => removeRows(sheet, 7),
    ],
  ],
  ['split twice at the same place', [sheet => deleteCells(sheet, range('A3:A4'), 'up'), sheet => removeRows(sheet, 0)]],
])('Undo restores a filled column, even after a redo: %s', (_what, steps) => {
  // The 9 is in H1, from where the second case moves it onto B5, in the middle of the filled
  // column.
  const workbook = testWorkbook({ Sheet1: ['1|||||||9', '2', '3', '4', '5', '6'] })
  const [sheet] = workbook.sheets as [Worksheet]
  const { history } = workbook
  // Each cell adds the value on its left to the cell above, giving 2, 5, 9, 14 and 20. A wrong
  // formula in one row therefore also shows in the results below it.
  history.runAction(0, () => fillFormula(sheet, range('B2:B6'), 'B1+A2'))
  const states = [describeWorkbook(workbook)]
  for (const step of steps) {
    // One action per step lets a single undo take back the whole step, which the loop below relies
    // on.
    history.runAction(0, () => step(sheet))
    states.push(describeWorkbook(workbook))
  }
  for (let round = 0; round < 2; round++) {
    // With two steps there are three states, and the undos must show the second and then the
    // first. The reversed list is a copy, so the second round finds the states in their original
    // order.
    for (const state of states.toReversed().slice(1)) {
      history.undo()
      expect(describeWorkbook(workbook)).toBe(state)
    }
    // Repeats the steps until nothing is left to redo, so that the next round starts from the
    // final state again.
    while (history.redo()) continue
  }
})

test('A formula that takes the value of its own row from another sheet follows the rows that move there', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '2', '3', '4', '5'], Other: [] })
  const [sheet, other] = workbook.sheets as [Worksheet, Worksheet]
  const reference = 'Sheet1!$A$2:$A$5'
  workbook.dependencyGraph.editName(undefined, { name: 'Sizes', sheetId: undefined, reference, isTable: false })
  fillFormula(other, range('A3'), reference)
  fillFormula(other, range('B2:B3'), reference)
  fillFormula(other, range('C3'), 'Sizes')
  workbook.dependencyGraph.recalculate()
  // Reads A3, B3 and C3, which reach the same cells directly, through a filled range and through a
  // name. In row 3 they take Sheet1!A3, which is 3. After the first row is removed, the value 4 is
  // in that row.
  const results = () => [0, 1, 2].map(column => other.visitCell(2, column, cell => cell?.number))
  expect(results()).toEqual([3, 3, 3])
  removeRows(sheet, 0)
  expect(results()).toEqual([4, 4, 4])
  workbook.history.undo()
  expect(results()).toEqual([3, 3, 3])
})

test('Undo gives a lost formula back only to its own cells, even if another shared formula has the same range', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
  const sheet = workbook.sheets[0]!
  const cells = range('E2:E3')
  fillFormula(sheet, cells, 'SUM(B$2:B7)')
  // Must be read before the second fill replaces it in E2.
  const first = formulaAt(sheet, 1, 4)!
  fillFormula(sheet, cells, 'SUM(B$2:B9)+B$20')
  // E2 has the first formula again, while E3 keeps the second one, although both were filled into
  // E2:E3.
  sheet.changeCell(1, 4, cell => changeWithHistory(cell, () => attachFormula(cell, first)))
  workbook.dependencyGraph.recalculate()
  const before = describeWorkbook(workbook)
  // Affects only the second formula, which reads B$2:B10 and B$20 in E3. Undo must not write it to
  // E2 as well.
  deleteCells(sheet, range('B10'), 'up')
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('The owner of a formula is notified of its new text when cells move, also in undo', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '2'] })
  const [sheet] = workbook.sheets as [Worksheet]
  const heard: string[] = []
  const formula = new ParsedFormula('$A$1:$A$2', textListener(heard), sheet)
  formula.parse()
  workbook.dependencyGraph.register(formula)
  insertCells(sheet, range('1:1'), 'down')
  moveBlock(sheet, range('A2:A3'), { row: 1, column: 2 })
  workbook.history.undo()
  // Row 9 is below the range, so no fourth text may be reported.
  insertCells(sheet, range('9:9'), 'down')
  expect(heard).toEqual(['Sheet1!$A$2:$A$3', 'Sheet1!$C$2:$C$3', 'Sheet1!$A$2:$A$3'])
})

/**
 * Without a cell there is no own sheet, so rewritten references name theirs, even though the
 * formula was entered without a sheet name. As there is no `handleNotice`, the formula is updated
 * in the general way and the owner only hears the new text.
 */
const textListener = (heard: string[]): FormulaOwner => ({
  getCell: () => undefined,
  onFormulaDirty() {},
  onFormulaTextChanged: text => void heard.push(text),
})
