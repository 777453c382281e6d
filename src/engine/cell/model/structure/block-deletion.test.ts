/*
 * Checks `deleteBlocks` against the simpler path of calling `deleteCells` for one block after
 * another. A seeded generator builds the same workbook and draws the same blocks for both paths,
 * and the text from `describeWorkbook` is compared after each deletion, undo and redo. This works
 * only while both paths draw random values in the same order, so a deletion must not use the
 * generator itself. Two smaller tests cover formulas that have no result yet and an error halfway
 * through the deletions.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { resetEngine } from '../../../common/base/reset-engine'
import { CondFormatType } from '../../format/format-names'
import { registerMissingFunctions } from '../../formula/missing-functions.test-model'
import { CellRectangle, lastSheetColumn } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { CondFormatRule } from '../conditional/cond-format-rule'
import { condFormats } from '../conditional/cond-format-store'
import { CondFormulaElement } from '../conditional/cond-formula'
import { promote } from '../fill/promote'
import { addFilterOrTable } from '../filters/filter-creation'
import { mergeCells } from '../range/range-merge'
import type { Workbook } from '../workbook'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { deleteBlocks } from './block-deletion'
import { deleteCells } from './insert-delete'
import { registerStructureFollower } from './structure-followers'

const rowCount = 24

/**
 * Opens a workbook with formulas that refer to each other's rows, and with a table or filter, a name, merged cells and
 * a conditional format.
 */
function openWorkbook(random: Random): Workbook {
  // Both runs of a seed have to start from the same engine state, or their descriptions could
  // differ for reasons other than the deletion.
  resetEngine()
  registerMissingFunctions()
  // Gives rows 2 to 25, which are the rows of numbers below the header in row 1.
  const row = () => 2 + random.below(rowCount)
  const cell = () => `${random.pick('', '$')}${random.pick('A', 'B', 'D')}${random.pick('', '$')}${row()}`
  const formula = () =>
    random.pick(
      `=${cell()}+1`,
      `=SUM(${cell()}:${cell()})`,
      `=SUM(B:B)+ROW(${cell()})`,
      `=Other!A${row()}&Total`,
      '=SUM(List[Size])',
      '=SEQUENCE(2,1)',
    )
  const numbers = Array.from({ length: rowCount }, (_, i) => `${i} | ${i * 3}`)
  const workbook = testWorkbook({
    Sheet1: ['Name | Size', ...numbers],
    Other: numbers.map(() => `${row()} | =Sheet1!${cell()}`),
  })
  const { dependencyGraph, history } = workbook
  const sheet = workbook.sheets[0]!
  const range = (address: string) => sheet.getRangeByAddress(address)!
  // The list ends either at row 12, with numbers left below it, or at row 25 with the last number.
  const list = range(`A1:B${random.pick(12, rowCount + 1)}`).rectangle
  addFilterOrTable(sheet, list, random.pick('TableStyleMedium2', undefined), { displayName: 'List' })
  const reference = `Sheet1!$B$${row()}`
  dependencyGraph.editName(undefined, { name: 'Total', sheetId: undefined, reference, isTable: false })
  for (let i = 1; i <= rowCount; i++) range(`D${i}`).setValueText(formula())
  for (const column of ['F', 'G']) {
    const first = range(`${column}${1 + (row() % 8)}`)
    first.setValueText(random.pick(`=A${row()}*2`, `=A${row()}+$B$${row()}`, `=SUM(A$2:A${row()})`, '=F9'))
    promote(first, true, 12, { isCopy: true })
  }
  // The merged area can span many rows, so blocks of whole rows may remove its top cell, which
  // holds the formula, while other rows of it remain.
  if (random.below(2) === 0) {
    const merged = range(`I${1 + (row() % 8)}:J${row()}`)
    mergeCells(merged, 'all')
    merged.setValueText(formula())
  }
  const ruleElements = [new CondFormulaElement({ Text: `A${row()}>$B$${row()}` })]
  const ranges = [range(`A3:A${row()}`).rectangle]
  condFormats.add(sheet, new CondFormatRule({ type: CondFormatType.expression, ranges, ruleElements }))
  // Without this, undo would go on past the deletions and take back the setup too, and the last
  // state could not equal the first.
  history.clear()
  return workbook
}

/** Returns random blocks with rows between them. Either all are whole rows, or all cover only the first two columns. */
function chooseBlocks(random: Random): CellRectangle[] {
  const lastColumn = random.pick(lastSheetColumn, lastSheetColumn, 1)
  const blocks: CellRectangle[] = []
  // The blocks come out sorted and apart, as `deleteBlocks` requires. For example, a block of rows
  // 3 to 5 is followed by one that starts at row 7 or later, so at least row 6 stays. A block that
  // starts at row 0 takes the list's header with it, which makes `deleteBlocks` delete one by one
  // as well.
  for (let row = random.below(5); row < rowCount;) {
    const last = row + random.below(3)
    blocks.push(new CellRectangle(0, row, lastColumn, last))
    row = last + 2 + random.below(5)
  }
  return blocks
}

function deleteOneByOne(sheet: Worksheet, blocks: readonly CellRectangle[]): ErrorId {
  // Going from the bottom up keeps the positions of the remaining blocks valid, since a deletion
  // moves only the cells below it.
  for (const block of blocks.toReversed()) {
    const error = deleteCells(sheet, block, 'up')
    if (error) return error
  }
  return c_oZylError.ID.No
}

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'seed %i: deleting several blocks at once has the same result as deleting them one by one, also after undo and redo',
  seed => {
    const [states, expected] = [deleteBlocks, deleteOneByOne].map(deletion => {
      const random = new Random(seed)
      const workbook = openWorkbook(random)
      const { history } = workbook
      const found = [describeWorkbook(workbook)]
      for (let step = 0; step < 3; step++) {
        const error = history.runAction(0, () => {
          const refusal = deletion(workbook.sheets[0]!, chooseBlocks(random))
          // Blocks further down may already be gone when an error is returned, so the action has
          // to be reverted as a whole. The error is also part of the recorded state, so both paths
          // must refuse the same deletions.
          if (refusal) history.refuseAction()
          return refusal
        })
        found.push(`${error} ${describeWorkbook(workbook)}`)
      }
      for (const direction of ['undo', 'redo', 'undo'] as const)
        while (history[direction]()) found.push(describeWorkbook(workbook))
      return found
    })
    expected!.forEach((state, i) => expect(states![i], `state ${i}`).toBe(state))
    expect(states!.at(-1)).toBe(states![0])
  },
)

test('formulas that are deleted before they were calculated have their results after undo', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '2', '3', '4', '5'] })
  const { history, sheets } = workbook
  const sheet = sheets[0]!
  // The formulas are entered outside the history, so that the single undo below takes back the
  // deletion and not the input.
  history.withoutRecording(() => {
    for (let row = 0; row < 5; row++) sheet.changeCell(row, 1, cell => setTypedText(cell, `=A${row + 1}*2`))
  })
  // Two blocks are needed here, because a single one would not take the path that adjusts formulas
  // once for all deletions.
  deleteBlocks(
    sheet,
    [1, 3].map(row => new CellRectangle(0, row, lastSheetColumn, row)),
  )
  history.undo()
  const results = [0, 1, 2, 3, 4].map(row => sheet.visitCell(row, 1, cell => cell?.number))
  expect(results).toEqual([2, 4, 6, 8, 10])
})

test('after an error in one of the deletions, the workbook is as before', () => {
  let deletionsLeft = 2
  registerStructureFollower({
    hasRecords: true,
    shift() {
      // The lowest block is deleted first and the error comes at the second one, so one deletion
      // is complete and one never starts. Later calls take the count below zero and pass,
      // including those made while the change is reverted.
      if (--deletionsLeft === 0) throw new Error('broken')
    },
  })
  const workbook = testWorkbook({ Sheet1: ['1 | =A4', '2 | =SUM(A1:A5)', '3 | =A2', '4 | =A3', '5 | =B2'] })
  const before = describeWorkbook(workbook)
  const blocks = [1, 2, 4].map(row => new CellRectangle(0, row, lastSheetColumn, row))
  // Nothing here calls undo, so the cells and formulas must be restored by the time the error
  // leaves `deleteBlocks`.
  expect(() => deleteBlocks(workbook.sheets[0]!, blocks)).toThrow('broken')
  expect(describeWorkbook(workbook)).toBe(before)
})
