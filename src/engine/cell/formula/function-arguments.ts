/** The values that functions and operators take out of their arguments. */
import { type CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import type { ArrayValue } from './array-value'
import { type ErrorValue, errorValue, type FormulaErrorKind } from './error-value'
import type { FormulaPlace } from './formula-function'
import { type Matrix, type MatrixOptions, type Operand, OperandType } from './operand-types'
import type { AreaOperand, RefOperand } from './reference-operands'
import type { ValueOperand } from './value-operands'

export function isArea(operand: Operand): operand is AreaOperand {
  return operand.type === OperandType.Area || operand.type === OperandType.Area3D
}

export function isCell(operand: Operand): operand is RefOperand {
  return operand.type === OperandType.Cell || operand.type === OperandType.Cell3D
}

export type Reference = RefOperand | AreaOperand

export function isReference(operand: Operand | undefined): operand is Reference {
  return operand !== undefined && (isArea(operand) || isCell(operand))
}

/** The value that counts in the formula's cell: of an area the one in its row or column, of an array the first. */
export function singleValue(operand: Operand, cell: CellRectangle): ValueOperand {
  if (isCell(operand)) return operand.getValue()
  if (isArea(operand)) return operand.cross(cell)
  return operand.type === OperandType.Array ? (operand.getElement(0, 0) ?? errorValue('value')) : operand
}

/** Like `singleValue`, but an array stays whole, and so do the values of an area in an array formula. */
export function valueOrArray(operand: Operand, { cell, isArrayFormula }: FormulaPlace): ValueOperand | ArrayValue {
  if (operand.type === OperandType.Array) return operand
  return isArrayFormula && isArea(operand) ? operand.toArrayValue() : singleValue(operand, cell)
}

/** The values of any operand by rows; a single value is one row with one element. */
export function toMatrix(operand: Operand, leavesOut?: MatrixOptions): Matrix {
  if (isArea(operand)) return operand.getMatrix(leavesOut)
  if (operand.type === OperandType.Array) return operand.getMatrix()
  return [[isCell(operand) ? operand.getValue() : operand]]
}

/**
 * The values by rows, converted; with `stopsAtError` the first error, before or after the conversion, is the result.
 */
export function toArray(
  operand: Operand,
  { convert, stopsAtError = false }: { convert?: (value: ValueOperand) => ValueOperand; stopsAtError?: boolean } = {},
): Matrix | ErrorValue {
  const rows: ValueOperand[][] = []
  for (const row of toMatrix(operand)) {
    const values: ValueOperand[] = []
    for (const element of row) {
      const value = stopsAtError && element.type === OperandType.Error ? element : (convert?.(element) ?? element)
      if (stopsAtError && value.type === OperandType.Error) return value
      values.push(value)
    }
    rows.push(values)
  }
  return rows
}

/** Truth values are 1 and 0 unless they are kept, empty values 0, and errors their texts. */
export function toPlainRows(matrix: Matrix, { keepsBools = false } = {}): PlainValue[][] {
  return matrix.map(row =>
    row.map(({ value = 0 }) => (typeof value === 'boolean' && !keepsBools ? Number(value) : value)),
  )
}

/** The values of an argument that has to be an area or an array; of several sheets, the first. */
export function matrixArgument(
  operand: Operand,
  { leavesOut, errorKind = 'div' }: { readonly leavesOut?: MatrixOptions; readonly errorKind?: FormulaErrorKind } = {},
): Matrix | ErrorValue {
  if (isArea(operand) || operand.type === OperandType.Array) return toMatrix(operand, leavesOut)
  return operand.type === OperandType.Error ? operand : errorValue(errorKind)
}

interface PreparedArguments {
  readonly values: readonly (ValueOperand | ArrayValue)[]
  /** The position of the last array, which the function is applied to element by element. */
  readonly arrayIndex: number | undefined
}

interface PrepareOptions {
  /** An array counts with its first element instead of staying whole. */
  readonly takesFirstOfArray?: boolean
  /** An area counts with its first cell instead of the one in the formula's row or column. */
  readonly takesFirstOfArea?: boolean
}

/** The value of each argument as it counts in the formula's cell. */
export function prepareArguments(
  args: readonly Operand[],
  cell: CellRectangle,
  { takesFirstOfArray = false, takesFirstOfArea = false }: PrepareOptions = {},
): PreparedArguments {
  let arrayIndex: number | undefined
  const values = args.map((operand, index) => {
    if (operand.type === OperandType.Array && !takesFirstOfArray) {
      arrayIndex = index
      return operand
    }
    return takesFirstOfArea && isArea(operand) ? operand.getElement(0, 0)! : singleValue(operand, cell)
  })
  return { values, arrayIndex }
}

export function firstError(values: readonly Operand[]): ErrorValue | undefined {
  return values.find(value => value.type === OperandType.Error)
}

type PlainValue = number | string | boolean

/** Computes a result out of plain values; an empty one is 0. */
type Compute = (values: readonly PlainValue[]) => ValueOperand

/**
 * Applies the computation to the arguments, or to each element when one of them is an array. A text gives the value error; in
 * an array everything does that is no number, in its own place only. `allowsTexts` lets all values through but errors.
 */
export function applyElementwise(
  { values, arrayIndex }: PreparedArguments,
  compute: Compute,
  { allowsTexts = false }: { readonly allowsTexts?: boolean } = {},
): ValueOperand | ArrayValue {
  const array = arrayIndex === undefined ? undefined : values[arrayIndex]
  if (array?.type !== OperandType.Array) {
    return computeUnlessText(
      values.filter(value => value.type !== OperandType.Array),
      compute,
      allowsTexts,
    )
  }
  return array.map((_element, row, column) => {
    const elements = values.map(value => (value.type === OperandType.Array ? value.getElement(row, column) : value))
    const isUsable = (element: ValueOperand | undefined): element is ValueOperand =>
      element !== undefined && (allowsTexts || element.type === OperandType.Number)
    return elements.every(isUsable) ? computeUnlessText(elements, compute, allowsTexts) : errorValue('value')
  })
}

function computeUnlessText(values: readonly ValueOperand[], compute: Compute, allowsTexts: boolean): ValueOperand {
  const error = firstError(values)
  if (error) return error
  if (!allowsTexts && values.some(({ type }) => type === OperandType.String)) return errorValue('value')
  return compute(values.map(value => value.value ?? 0))
}

/** The texts of all values of an argument, row by row, or its first error. Whole rows and columns end with their last value. */
export function flattenToTexts(operand: Operand): readonly string[] | ErrorValue {
  const array = isArea(operand) ? operand.toArrayValue() : operand
  const texts = (array.type === OperandType.Array ? withoutEndlessRest(array) : toMatrix(operand).flat()).map(element =>
    element.toText(),
  )
  return firstError(texts) ?? texts.map(({ value }) => value)
}

function withoutEndlessRest(array: ArrayValue): readonly ValueOperand[] {
  const stored = array.getMatrix()
  const height = array.rowCount > lastSheetRow ? stored.length : array.rowCount
  const width = array.columnCount > lastSheetColumn ? stored[0]!.length : array.columnCount
  return Array.from({ length: height * width }, (_element, i) => array.getElement(Math.floor(i / width), i % width)!)
}
