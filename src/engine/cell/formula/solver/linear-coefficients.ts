/** Finds out how cells depend on others by trying values, whatever formulas are between them. */
import { CellValue } from '../../model/cells/cell-value'
import type { Workbook } from '../../model/workbook'
import { OperandType } from '../operand-types'
import { type TrialCell, type TrialValues, tryValues } from './trial-values'

/** A linear function: constant + the sum of coefficient × variable. */
export interface LinearFunction {
  readonly coefficients: Float64Array
  constant: number
}

/**
 * Returns the cells as linear functions of the variables. Returns undefined if a cell is not a number or doesn't depend
 * on the variables in a linear way.
 */
export function linearCoefficients(
  workbook: Workbook,
  variables: readonly TrialCell[],
  cells: readonly TrialCell[],
): LinearFunction[] | undefined {
  return tryValues(workbook, trial => {
    for (const variable of variables) trial.set(variable, CellValue.number(0))
    const constants = readNumbers(trial, cells)
    if (!constants) return undefined
    const functions = constants.map(constant => ({ coefficients: new Float64Array(variables.length), constant }))
    for (const [k, variable] of variables.entries()) {
      trial.set(variable, CellValue.number(1))
      const values = readNumbers(trial, cells)
      if (!values) return undefined
      for (const [i, value] of values.entries()) functions[i]!.coefficients[k] = value - constants[i]!
      trial.set(variable, CellValue.number(0))
    }
    const mixed = variables.map((_variable, k) => 1.25 + (k % 5) / 2)
    for (const [k, variable] of variables.entries()) trial.set(variable, CellValue.number(mixed[k]!))
    const values = readNumbers(trial, cells)
    return values && functions.every((each, i) => isExpected(each, mixed, values[i]!)) ? functions : undefined
  })
}

/** Whether the value is that of the function, except for rounding errors. */
export function isExpected(linear: LinearFunction, values: readonly number[], value: number): boolean {
  return Math.abs(value - valueOf(linear, values)) <= 1e-6 * Math.max(1, Math.abs(value))
}

/** Returns the values of the cells if the variables have the given values, or undefined if one is not a number. */
export function valuesAt(
  workbook: Workbook,
  variables: readonly TrialCell[],
  values: readonly number[],
  cells: readonly TrialCell[],
): number[] | undefined {
  return tryValues(workbook, trial => {
    for (const [k, variable] of variables.entries()) trial.set(variable, CellValue.number(values[k]!))
    return readNumbers(trial, cells)
  })
}

export function valueOf({ coefficients, constant }: LinearFunction, values: readonly number[]): number {
  return values.reduce((sum, value, k) => sum + coefficients[k]! * value, constant)
}

function readNumbers(trial: TrialValues, cells: readonly TrialCell[]): number[] | undefined {
  const numbers: number[] = []
  for (const cell of cells) {
    const value = trial.read(cell)
    const isNumber = value.type === OperandType.Number || value.type === OperandType.Empty
    if (!isNumber) return undefined
    numbers.push(value.value ?? 0)
  }
  return numbers
}
