// Formulas whose result takes as many cells as it needs.

import type { ArrayValue } from '../../formula/array-value'
import { OperandType } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { ValueOperand } from '../../formula/value-operands'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { emptyValue } from './cell-value'

/** The cells that the result takes, from the formula's cell on; they may reach over the end of the sheet. */
function wantedRange({ r1, c1 }: CellRectangle, result: ValueOperand | ArrayValue): CellRectangle {
  if (result.type !== OperandType.Array) return new CellRectangle(c1, r1)
  return new CellRectangle(c1, r1, c1 + result.columnCount - 1, r1 + result.rowCount - 1)
}

/** Whether the target is free: apart from its first cell nothing stands there, unless the formula itself put it there. */
function hasSpillRoom(sheet: Worksheet, target: CellRectangle, formula?: ParsedFormula): boolean {
  if (target.r2 > lastSheetRow || target.c2 > lastSheetColumn) return false
  const isBlocked = sheet.visitExistingCells(target, (cell, row, column) => {
    const isFirst = row === target.r1 && column === target.c1
    return isFirst || cell.isEmpty() || (formula && cell.formula === formula) ? undefined : true
  })
  return !isBlocked
}

/**
 * The formula takes the cells that its result needs, or only its own where others are in the way. Answers which cells it
 * has gained and lost.
 */
export function fitSpill(
  formula: ParsedFormula,
  sheet: Worksheet,
  result: ValueOperand | ArrayValue,
): { readonly fits: boolean; readonly resized: readonly CellRectangle[] } {
  const { range: before, base, wanted: wantedBefore } = formula.array!
  const wanted = wantedRange(base, result)
  const fits = hasSpillRoom(sheet, wanted, formula)
  const range = fits ? wanted : new CellRectangle(base.c1, base.r1)
  const lost = before.difference(range)
  const gained = range.difference(before)
  for (const piece of lost) releaseSpill(formula, sheet, piece)
  if (!range.isEqual(before) || !wantedBefore?.isEqual(wanted)) {
    // It listens to all cells that it wants, to take them as soon as they are free.
    sheet.workbook.dependencyGraph.changeFormula(formula, () => {
      formula.array = { range, base, wanted }
    })
  }
  sheet.visitEveryCell(range, cell => {
    if (cell.formula !== formula) cell.formula = formula
  })
  return { fits, resized: [...lost, ...gained] }
}

/** The formula withdraws to its own cell until it is calculated again: so nothing that moves cells can tear its result. */
export function withdrawSpill(formula: ParsedFormula): void {
  const { array, sheet } = formula
  if (!array?.wanted) return
  const { base, wanted } = array
  const { dependencyGraph } = sheet.workbook
  dependencyGraph.markRangeDirty(sheet.id, array.range)
  for (const piece of array.range.difference(base)) releaseSpill(formula, sheet, piece)
  dependencyGraph.changeFormula(formula, () => {
    formula.array = { range: base, base, wanted }
  })
}

/** Empties the cells that the formula had filled. Those that only exist because of it go. */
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
