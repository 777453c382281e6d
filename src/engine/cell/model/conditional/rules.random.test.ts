/*
 * Applies random edits to a sheet and checks that conditional formats, validations and a protected
 * range stay with the cells they covered. Every cell in the filled square starts with a different
 * text, which identifies it after it has moved, even to the other sheet. The effects of the rules
 * are collected by that text before the first edit and compared again after each one. A
 * description of the workbook is also stored for each history position, and the undo and redo
 * passes are checked against these descriptions.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CondFormatType } from '../../format/format-names'
import { CellRectangle, wholeSheet } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { UserProtectedRange } from '../protection/user-protected-range'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { ValidationFormula } from '../validation/validation-formula'
import { validationAt } from '../validation/validation-list'
import { ValidationRule, ValidationType } from '../validation/validation-rule'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { cellRules } from './cell-rules'
import { CondFormatRule } from './cond-format-rule'
import { condFormats } from './cond-format-store'
import { CondFormulaElement } from './cond-formula'
import { baseOf, cutOut } from './range-list'
import { validationRules } from '../validation/validation-store'

/**
 * Number of rows and columns that are filled. Ranges and blocks start inside this square but can
 * reach beyond it, so rules also cover empty cells.
 */
const size = 9

/**
 * Opens a sheet with a square of cells that have different texts. The formulas of the rules read the text of the cell
 * to which they apply.
 */
function openSheet(random: Random): Worksheet {
  const workbook = testWorkbook({ Data: [], Other: [] })
  const sheet = workbook.sheets[0]!
  const dxf = new CellFormat({ num: new CellNumberFormat({ code: '0%' }) })
  workbook.history.withoutRecording(() => {
    for (let row = 0; row < size; row++) {
      for (let column = 0; column < size; column++) {
        // The cell in row 2 and column 5 gets "t2/5". The texts must differ, because `rulesByText`
        // uses them as keys.
        sheet.changeCell(row, column, cell => setTypedText(cell, `t${row}/${column}`))
      }
    }
    const anyRange = (): CellRectangle => {
      const [row, column] = [random.below(size), random.below(size)]
      return new CellRectangle(column, row, column + random.below(4), row + random.below(4))
    }
    for (let i = 0; i < 4; i++) {
      const ranges = [anyRange()]
      // The second range loses its overlap with the first, so the ranges of one rule never share a
      // cell.
      ranges.push(...cutOut([anyRange()], ranges))
      // LEFT without a count takes one character, so the formula is true on a filled cell. It
      // turns false if an edit makes it read an empty cell.
      const formula = `LEFT(${baseOf(ranges).toA1()})="t"`
      const ruleElements = [new CondFormulaElement({ Text: formula })]
      condFormats.add(
        sheet,
        new CondFormatRule({ type: CondFormatType.expression, dxf, ruleElements, ranges, text: `${i}` }),
      )
      // `validationAt` gives one validation for a cell, so cells that already have one are left
      // out here.
      const free = cutOut(
        ranges,
        sheet.validations.flatMap(rule => rule.ranges ?? []),
      )
      if (free.length === 0) continue
      const formula1 = new ValidationFormula({ text: `LEFT(${baseOf(free).toA1()})="t"` })
      const settings = { type: ValidationType.custom, formula1, ranges: free, prompt: `${i}` }
      validationRules.add(sheet, new ValidationRule(settings))
    }
    sheet.passwordRanges = [new UserProtectedRange({ ranges: [anyRange()], name: 'P' }).share()]
  })
  // With an empty history, undoing everything leads back to exactly this sheet.
  workbook.history.clear()
  return sheet
}

/** Returns the effects of all rules on each cell, by the cell's text. */
function rulesByText(workbook: Workbook): Map<string, string> {
  const found = new Map<string, string>()
  for (const sheet of workbook.sheets) {
    sheet.visitExistingCells(wholeSheet, ({ text = '' }, row, column) => {
      const covering = sheet.conditionalFormats.filter(rule => rule.ranges?.some(one => one.containsCell(row, column)))
      const validation = validationAt(sheet, { row, column })
      const { text: formula = '' } = validation?.formula1 ?? {}
      // Stays undefined for a cell without validation, which keeps it distinct from a rejected
      // value.
      const accepted = validation && validationRules.formulaOf(sheet, validation, formula)?.valueAt(row, column).value
      const isProtected = sheet.passwordRanges.some(({ ranges }) => ranges?.some(one => one.containsCell(row, column)))
      const matching = cellRules(sheet, row, column).formats.size
      // Sorted so that the order of the rules in the sheet does not count.
      const names = covering.map(rule => rule.text ?? '').sort()
      // A cell under formats 0 and 2, without validation or protection, gets a text that begins
      // with "0,2" and ends with "undefined undefined false".
      found.set(text, `${names.join()} ${matching} ${validation?.prompt} ${accepted} ${isProtected}`)
    })
  }
  return found
}

function editOnce(sheet: Worksheet, random: Random): void {
  const [row, column] = [random.below(size), random.below(size)]
  const block = new CellRectangle(column, row, column + random.below(3), row + random.below(3))
  const target = { row: random.below(size), column: random.below(size) }
  // Each edit is wrapped in a function, so only the picked one runs, through the call at the end.
  random.pick(
    () => insertRows(sheet, row, row + 1),
    () => removeRows(sheet, row, row + random.below(2)),
    () => insertColumns(sheet, column, column),
    () => removeColumns(sheet, column, column),
    () => insertCells(sheet, block, 'down'),
    () => insertCells(sheet, block, 'right'),
    () => deleteCells(sheet, block, 'up'),
    () => deleteCells(sheet, block, 'left'),
    () => moveBlock(sheet, block, target),
    () => moveBlock(sheet, block, target, { targetSheet: sheet.workbook.sheets[1]! }),
  )()
}

const describeState = (workbook: Workbook) => describeWorkbook(workbook).replace(' active', '')

test.each(Array.from({ length: 10 }, (_, seed) => seed))(
  'seed %i: cells keep their rules when they move, and undo and redo restore everything',
  seed => {
    const random = new Random(seed)
    const sheet = openSheet(random)
    const { workbook } = sheet
    const { history } = workbook
    const before = rulesByText(workbook)
    const states = [describeState(workbook)]
    for (let step = 0; step < 12; step++) {
      editOnce(sheet, random)
      // Goes through the texts that still exist, so cells that were deleted or overwritten are not
      // compared.
      for (const [text, rules] of rulesByText(workbook))
        expect(`${text}: ${rules}`).toBe(`${text}: ${before.get(text)}`)
      // The opening state is entry 0 and belongs to index -1. An edit that records nothing leaves
      // the index as it is and writes to the same entry again.
      states[history.currentIndex + 1] = describeState(workbook)
    }
    while (history.undo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
    // Here the whole maps must be equal, because undo also has to bring back the deleted cells.
    expect(rulesByText(workbook)).toEqual(before)
    while (history.redo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
  },
)
