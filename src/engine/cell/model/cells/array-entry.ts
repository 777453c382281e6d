// How a typed formula is calculated: as one value, or as an array that takes the cells it needs.

import { arrayWork } from '../../formula/array-value'
import { evaluateStack } from '../../formula/evaluate-formula'
import { type Operand, OperandType } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** An array formula while its cells are entered one after the other, from the first to the last. */
export const pendingArrays = new WeakMap<Worksheet, ParsedFormula>()

/**
 * A formula that gives several values takes as many cells. One that only works through several values on its way to a single
 * one becomes an array formula of one cell: so a saved file calculates the same everywhere. Answers the first result.
 */
export function chooseArrayForm(formula: ParsedFormula): Operand | undefined {
  const { cell, sheet } = formula
  const calculate = (isArrayFormula: boolean) => {
    const before = arrayWork.count
    const result = evaluateStack(formula.stack, { cell, sheet, isArrayFormula })
    return { result, work: arrayWork.count - before }
  }
  try {
    const plain = calculate(false)
    if (!formula.stack.some(canGiveSeveral)) return plain.result
    const whole = calculate(true)
    // Nobody wants a million cells: whole columns and rows give the value beside the formula.
    if (isEndless(whole.result)) return plain.result
    if (hasSeveralValues(whole.result)) formula.array = { range: cell, base: cell, wanted: cell }
    else if (whole.work > plain.work) formula.array = { range: cell, base: cell }
    return whole.result
  } catch {
    return undefined
  }
}

function canGiveSeveral(entry: ParsedFormula['stack'][number]): boolean {
  if (typeof entry === 'number') return false
  const { type } = entry
  return (
    type !== OperandType.Cell &&
    type !== OperandType.Cell3D &&
    type !== OperandType.Operator &&
    type > OperandType.Empty
  )
}

function isEndless(result: Operand): boolean {
  const { height, width } = 'range' in result ? result.range : { height: 1, width: 1 }
  const [rows, columns] = result.type === OperandType.Array ? [result.rowCount, result.columnCount] : [height, width]
  return rows > lastSheetRow || columns > lastSheetColumn
}

function hasSeveralValues(result: Operand): boolean {
  if (result.type === OperandType.Array) return result.rowCount * result.columnCount > 1
  return (result.type === OperandType.Area || result.type === OperandType.Area3D) && !result.range.isOneCell()
}
