// Decides whether a typed formula is calculated as a single value or as an array that fills several cells.

import { arrayWork } from '../../formula/array-value'
import { withBudget } from '../../formula/calculation-budget'
import { evaluateStack } from '../../formula/evaluate-formula'
import { type Operand, OperandType, type StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { canGiveSeveral } from '../../formula/several-values'
import type { Worksheet } from '../worksheet'

/** Array formula of a sheet whose cells are currently being entered one by one. */
export const pendingArrays = new WeakMap<Worksheet, ParsedFormula>()

/**
 * Decides whether the formula becomes an array formula, and returns its first result, or undefined if the calculation
 * fails. A formula that can give several values fills as many cells as it needs, even if it gives only one now. A
 * formula that gives one value but calculates with arrays on the way becomes an array formula of one cell, so that a
 * saved file gives the same result everywhere.
 */
export function chooseArrayForm(formula: ParsedFormula): Operand | undefined {
  return withBudget(() => tryArrayForms(formula), undefined)
}

function tryArrayForms(formula: ParsedFormula): Operand | undefined {
  const { cell, sheet, stack } = formula
  const calculate = (isArrayFormula: boolean) => {
    const before = arrayWork.count
    const result = evaluateStack(stack, { cell, sheet, isArrayFormula })
    return { result, work: arrayWork.count - before }
  }
  const spillingArray = { range: cell, base: cell, wantedRange: cell }
  if (canGiveSeveral(stack)) formula.array = spillingArray
  try {
    if (formula.array) return calculate(true).result
    const plain = calculate(false)
    if (!stack.some(isReadWhole)) return plain.result
    const whole = calculate(true)
    if (isSeveral(whole.result)) formula.array = spillingArray
    else if (whole.work > plain.work) formula.array = { range: cell, base: cell }
    return whole.result
  } catch {
    return undefined
  }
}

/** Whether an array formula can read more from this entry than an ordinary formula does. */
function isReadWhole(entry: StackEntry): boolean {
  if (typeof entry === 'number') return false
  const { type } = entry
  return (
    type !== OperandType.Cell &&
    type !== OperandType.Cell3D &&
    type !== OperandType.Operator &&
    type > OperandType.Empty
  )
}

function isSeveral(result: Operand): boolean {
  if (result.type === OperandType.Array) return result.rowCount * result.columnCount > 1
  return (result.type === OperandType.Area || result.type === OperandType.Area3D) && !result.range.isOneCell()
}
