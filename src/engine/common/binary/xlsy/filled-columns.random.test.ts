/*
 * Compares two workbooks that should behave alike: one typed in directly, and one read from the
 * file that the first was saved to, where filled-down formulas are combined. Both get the same
 * random edits, each through its own history, and their descriptions must match after every edit
 * and every undo, and once more after all is redone. The seed determines the content and the
 * edits, so a failing seed can be run again.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import '../../../cell/formula/functions/mathematics'
import '../../../cell/formula/functions/sums'
import { initAfterOpen } from '../../../cell/model/book/workbook-opening'
import { CellRectangle, wholeSheet } from '../../../cell/model/cell-rectangle'
import { setTypedText } from '../../../cell/model/cells/cell-values'
import { visitFormulaCells } from '../../../cell/model/cells/formula-cells'
import { sortRange } from '../../../cell/model/range/range-sort'
import { deleteCells, insertCells, insertRows, removeRows } from '../../../cell/model/structure/insert-delete'
import { Workbook } from '../../../cell/model/workbook'
import { describeWorkbook, testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Worksheet } from '../../../cell/model/worksheet'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

const rowCount = 30

/**
 * Returns a workbook with numbers and columns of formulas that were filled down, with a gap or another formula here and
 * there.
 */
function typedWorkbook(random: Random): Workbook {
  // These fill columns B to F, beside the numbers in column A. Column D is a running total that
  // refers to the row above, so its first row needs a formula of its own.
  const formulas = [
    (row: number) => `=A${row}*2+$A$1`,
    (row: number) => `=SUM(A$1:A${row})`,
    (row: number) => (row === 1 ? '=A1' : `=D${row - 1}+A${row}`),
    (row: number) => `=IF(ROW()>5,Sheet1!A${row}:B${row + 2},"A${row % 3}")`,
    () => '=COUNT($A:$A)',
  ]
  const rows = Array.from({ length: rowCount }, (_, i) => {
    // About one cell in twelve breaks the filled column. `i` counts from 0 but addresses from 1,
    // so `i` = 0 gives `=A1*2+$A$1` in column B.
    const texts = formulas.map(text => (random.below(12) === 0 ? random.pick('', '7', '=A5') : text(i + 1)))
    return [String(random.below(50)), ...texts].join(' | ')
  })
  return testWorkbook({ Sheet1: rows })
}

/**
 * The set counts a formula object once, however many cells it is visited for. That is why combined
 * formulas give a lower number than separate ones.
 */
function countFormulas(workbook: Workbook): number {
  const found = new Set<unknown>()
  for (const sheet of workbook.sheets) visitFormulaCells(sheet, wholeSheet, formula => void found.add(formula))
  return found.size
}

/**
 * All random values are drawn before the edit is returned. The edit can therefore run on both
 * workbooks and do the same in each.
 */
function randomEdit(random: Random): (sheet: Worksheet) => unknown {
  const [row, height, column] = [random.below(rowCount), random.below(3), random.below(6)]
  const block = new CellRectangle(column, row, column + random.below(3), row + height)
  const [number, line] = [String(random.below(100)), random.below(2)]
  const direction = random.pick('down', 'right')
  return random.pick<((sheet: Worksheet) => unknown)[]>(
    sheet => insertRows(sheet, row, row + height),
    sheet => removeRows(sheet, row, row + height),
    sheet => insertCells(sheet, block, direction),
    sheet => deleteCells(sheet, block, 'up'),
    sheet => sheet.changeCell(row, 0, cell => setTypedText(cell, number)),
    sheet => sheet.changeCell(row, column, cell => setTypedText(cell, `=A${number}+1`)),
    sheet => sortRange(sheet.getRangeByAddress(`A${row + 1}:F${row + 8}`)!, [{ line }]),
  )
}

test.each([1, 2, 3, 4, 5, 6])(
  'formulas that were combined when the file was opened behave like separate ones, seed %i',
  seed => {
    const random = new Random(seed)
    const typed = typedWorkbook(random)
    const opened = new Workbook()
    new XlsyFileReader().read(new XlsyFileWriter(typed).write(), opened)
    initAfterOpen(opened)
    // Makes sure that formulas really were combined. Without this, the comparisons below would
    // also pass if each cell had kept its own formula.
    expect(countFormulas(opened)).toBeLessThan(countFormulas(typed) / 2)
    // Parts that begin with a space and `#` are cut from the descriptions, so differences in them
    // don't count.
    const look = (workbook: Workbook) => describeWorkbook(workbook).replaceAll(/ #\S+/g, '')
    const expectSame = (what: string) => expect(look(opened), what).toBe(look(typed))
    expectSame('opened')
    for (let step = 0; step < 12; step++) {
      const edit = randomEdit(random)
      for (const { history, sheets } of [typed, opened]) history.runAction(0, () => edit(sheets[0]!))
      expectSame(`step ${step}`)
    }
    // The typed workbook decides when to stop, and the opened one takes one step back for each of
    // its steps.
    while (typed.history.undo()) {
      opened.history.undo()
      expectSame(`undone to ${typed.history.currentIndex}`)
    }
    while (typed.history.redo()) opened.history.redo()
    expectSame('redone')
  },
)
