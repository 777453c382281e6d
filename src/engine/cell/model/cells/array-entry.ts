// How a typed formula is calculated: as one value, or as an array that takes the cells it needs.

import { arrayWork } from '../../formula/array-value'
import { evaluateStack } from '../../formula/evaluate-formula'
import { type Operand, OperandType, type StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { canGiveSeveral } from '../../formula/several-values'
import type { Worksheet } from '../worksheet'

/** An array formula while its cells are entered one after the other, from the first to the last. */
export const pendingArrays = new WeakMap<Worksheet, ParsedFormula>()

/**
 * A formula that can give several values takes as many cells, whatever it gives now: its result may grow. One that only works
 * through several values on its way to a single one becomes an array formula of one cell: so a saved file calculates the same
 * everywhere. Answers the first result.
 */
export function chooseArrayForm(formula: ParsedFormula): Operand | undefined {
  const { cell, sheet, stack } = formula
  const calculate = (isArrayFormula: boolean) => {
    const before = arrayWork.count
    const result = evaluateStack(stack, { cell, sheet, isArrayFormula })
    return { result, work: arrayWork.count - before }
  }
  const wanted = { range: cell, base: cell, wanted: cell }
  if (canGiveSeveral(stack)) formula.array = wanted
  try {
    if (formula.array) return calculate(true).result
    const plain = calculate(false)
    if (!stack.some(isReadWhole)) return plain.result
    const whole = calculate(true)
    if (isSeveral(whole.result)) formula.array = wanted
    else if (whole.work > plain.work) formula.array = { range: cell, base: cell }
    return whole.result
  } catch {
    return undefined
  }
}

/** An array formula can read more out of the entry than others do. */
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
