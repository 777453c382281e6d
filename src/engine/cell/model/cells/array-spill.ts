// Formulas whose result fills as many cells as it needs.

import type { ArrayValue } from '../../formula/array-value'
import { OperandType } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { ValueOperand } from '../../formula/value-operands'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { cellSeams } from './cell-seams'
import { emptyValue } from './cell-value'

/**
 * Returns the cells that the result needs, starting at the formula's cell. They can reach beyond the end of the sheet.
 */
function rangeOfResult({ r1, c1 }: CellRectangle, result: ValueOperand | ArrayValue): CellRectangle {
  if (result.type !== OperandType.Array) return new CellRectangle(c1, r1)
  return new CellRectangle(c1, r1, c1 + result.columnCount - 1, r1 + result.rowCount - 1)
}

/**
 * Returns the other formulas whose results have to make room so that the result of `formula` can fill `target`. Returns
 * undefined if something else is in the way or `target` reaches beyond the sheet. The contents of the first cell of
 * `target` don't count. If two results need the same cell, the upper formula gets it, or the left one in the same row,
 * regardless of the order of calculation.
 */
function findSpillRoom(
  formula: ParsedFormula,
  sheet: Worksheet,
  target: CellRectangle,
): ReadonlySet<ParsedFormula> | undefined {
  if (target.r2 > lastSheetRow || target.c2 > lastSheetColumn) return undefined
  if (!target.isOneCell() && sheet.merges.meeting(target).length > 0) return undefined
  const yielding = new Set<ParsedFormula>()
  const isBlocked = sheet.visitExistingCells(target, (cell, row, column) => {
    const { formula: other } = cell
    if ((row === target.r1 && column === target.c1) || other === formula || cell.isEmpty()) return undefined
    if (!other?.isCalculable || !cellSeams.isSpilled(cell) || isAbove(other, formula)) return true
    yielding.add(other)
    return undefined
  })
  return isBlocked ? undefined : yielding
}

/** Whether the cell of the first formula is above that of the second one, or on its left in the same row. */
function isAbove({ cell: one }: ParsedFormula, { cell: other }: ParsedFormula): boolean {
  return one.r1 < other.r1 || (one.r1 === other.r1 && one.c1 < other.c1)
}

/**
 * Extends the formula to the cells that its result needs. If something is in the way, the formula keeps only its own
 * cell, and `fits` is false. `resized` contains the cells that the formula gained and lost.
 */
export function fitSpill(
  formula: ParsedFormula,
  sheet: Worksheet,
  result: ValueOperand | ArrayValue,
): { readonly fits: boolean; readonly resized: readonly CellRectangle[] } {
  const { range: before, base, wantedRange: wantedBefore } = formula.array!
  const resultRange = rangeOfResult(base, result)
  const yielding = findSpillRoom(formula, sheet, resultRange)
  for (const other of yielding ?? []) withdrawSpill(other)
  const fits = yielding !== undefined
  const range = fits ? resultRange : new CellRectangle(base.c1, base.r1)
  const lost = before.difference(range)
  const gained = range.difference(before)
  for (const piece of lost) releaseSpill(formula, sheet, piece)
  if (!range.isEqual(before) || !wantedBefore?.isEqual(resultRange)) {
    // The formula depends on all cells that it needs, so that it can fill them as soon as they are free.
    sheet.workbook.dependencyGraph.changeFormula(formula, () => {
      formula.array = { range, base, wantedRange: resultRange }
    })
  }
  sheet.visitEveryCell(range, cell => {
    if (cell.formula !== formula) cell.formula = formula
  })
  return { fits, resized: [...lost, ...gained] }
}

/**
 * Reduces the formula to its own cell until it is calculated again, so that moving cells can't tear its result apart.
 */
export function withdrawSpill(formula: ParsedFormula): void {
  const { array, sheet } = formula
  if (!array?.wantedRange) return
  const { base, wantedRange } = array
  const { dependencyGraph } = sheet.workbook
  dependencyGraph.markRangeDirty(sheet.id, array.range)
  for (const piece of array.range.difference(base)) releaseSpill(formula, sheet, piece)
  dependencyGraph.changeFormula(formula, () => {
    formula.array = { range: base, base, wantedRange }
  })
}

/** Empties the cells of the range that the formula has filled. Cells without a format of their own are deleted. */
export function releaseSpill(formula: ParsedFormula, sheet: Worksheet, range: CellRectangle): void {
  sheet.visitExistingCells(range, cell => {
    if (cell.formula !== formula) return
    if (cell.formatId === cell.blankFormatId) {
      cell.remove()
    } else {
      cell.formula = undefined
      cell.value = emptyValue
    }
  })
}
