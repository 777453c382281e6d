// Finds the value of a cell for which a formula gives a wanted result.

import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue, CellValueData } from '../../model/cells/cell-value'
import { setValueData } from '../../model/cells/cell-values'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { IterationSettings } from '../calculation/recalculation'
import { OperandType } from '../operand-types'
import { tryValues } from './trial-values'

export interface GoalSeekResult {
  readonly found: boolean
  /** Value found for the changing cell, or undefined if there is none. */
  readonly value: number | undefined
}

export const notFound: GoalSeekResult = { found: false, value: undefined }

/**
 * Sets the changing cell to the value for which the formula returns the target, as one change of the current action. If
 * no value is found, nothing changes. Both references name a cell in A1 style.
 */
export function goalSeek(
  workbook: Workbook,
  formulaReference: string,
  target: number,
  changingReference: string,
  formulaSheet: Worksheet,
  changingSheet: Worksheet,
): GoalSeekResult {
  const formulaCell = cellOf(formulaSheet, formulaReference)
  const changingCell = cellOf(changingSheet, changingReference)
  const refuse = (error: ErrorId): GoalSeekResult => {
    workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
    return notFound
  }
  const hasFormula = formulaCell?.sheet.visitCell(
    formulaCell.row,
    formulaCell.column,
    cell => cell?.formula !== undefined,
  )
  if (!formulaCell || !hasFormula) return refuse(c_oZylError.ID.GoalSeekFormulaError)
  const start = changingCell && numberIn(changingCell)
  if (!changingCell || start === undefined) return refuse(c_oZylError.ID.GoalSeekValueError)

  const value = tryValues(workbook, trial => {
    const calculate = (input: number): number | undefined => {
      trial.set(changingCell, CellValue.number(input))
      const result = trial.read(formulaCell).toNumber()
      return result.type === OperandType.Number ? result.value : undefined
    }
    return seekInput(calculate, start, target, workbook.dependencyGraph.iteration)
  })
  if (value === undefined) return notFound
  const { sheet, row, column } = changingCell
  sheet.changeCell(row, column, cell => setValueData(cell, new CellValueData(CellValue.number(value))))
  return { found: true, value }
}

function cellOf(sheet: Worksheet, reference: string) {
  const range = CellRectangle.fromA1(reference)
  return range && { sheet, row: range.r1, column: range.c1 }
}

/** Returns the number in the cell, 0 if the cell is empty, or undefined if it contains anything else. */
function numberIn({ sheet, row, column }: { sheet: Worksheet; row: number; column: number }): number | undefined {
  return sheet.visitCell(row, column, cell => {
    if (!cell || cell.isEmpty()) return 0
    return cell.formula || cell.valueType !== CellValueType.Number ? undefined : cell.number
  })
}

/**
 * Returns an input for which `calculate` returns the target, or undefined if none is found. `calculate` returns
 * undefined if it has no result. The search follows the line through the last two results until the target is between
 * two results, and then halves the interval. The settings limit the number of inputs that are tried, and the distance
 * of the result from the target.
 */
export function seekInput(
  calculate: (input: number) => number | undefined,
  start: number,
  target: number,
  { maximumIterations, maximumChange }: Pick<IterationSettings, 'maximumIterations' | 'maximumChange'>,
): number | undefined {
  let last: { readonly input: number; readonly distance: number } | undefined
  /** Last result on the opposite side of the target from `last`. */
  let opposite: typeof last
  let step = Math.max(Math.abs(start) / 100, 0.01)
  let input = start
  for (let i = 0; i < maximumIterations; i++) {
    const result = calculate(input)
    if (result === undefined) {
      // The next input is closer to the last one with a result. Without such an input, it is further away from the
      // start.
      input = last ? (input + last.input) / 2 : input + step
      step *= -2
      continue
    }
    const distance = result - target
    if (Math.abs(distance) <= maximumChange) return input
    const current = { input, distance }
    if (last && Math.sign(last.distance) !== Math.sign(distance)) opposite = last
    const slope = last && (distance - last.distance) / (input - last.input)
    last = current
    if (opposite) {
      input = (input + opposite.input) / 2
      if (input === last.input || input === opposite.input) return undefined
    } else if (slope === undefined) {
      input += Math.abs(step)
    } else if (slope !== 0 && Number.isFinite(input - distance / slope)) {
      input -= distance / slope
    } else {
      // If the result doesn't change, inputs further away are tried on both sides.
      input = start + step
      step *= -2
    }
  }
  return undefined
}
