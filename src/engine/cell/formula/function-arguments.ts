/** Reads values from the arguments of functions and operators. */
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

/**
 * Returns the single value that a formula in `cell` uses: for an area the one in the same row or column, for an array
 * the first.
 */
export function singleValue(operand: Operand, cell: CellRectangle): ValueOperand {
  if (isCell(operand)) return operand.getValue()
  if (isArea(operand)) return operand.cross(cell)
  return operand.type === OperandType.Array ? (operand.getElement(0, 0) ?? errorValue('value')) : operand
}

/** Returns a single value for an element of an array that IF or CHOOSE chooses. A blank cell is 0 there. */
export function chosenValue(operand: Operand, cell: CellRectangle): ValueOperand {
  const value = singleValue(operand, cell)
  return value.type === OperandType.Empty ? value.toNumber() : value
}

/** Returns the same as `singleValue`, except that arrays stay whole, and in an array formula areas too. */
export function valueOrArray(operand: Operand, { cell, isArrayFormula }: FormulaPlace): ValueOperand | ArrayValue {
  if (operand.type === OperandType.Array) return operand
  return isArrayFormula && isArea(operand) ? operand.toArrayValue() : singleValue(operand, cell)
}

/** Returns the values of an operand by rows. A single value is one row with one element. */
export function toMatrix(operand: Operand, leavesOut?: MatrixOptions): Matrix {
  if (isArea(operand)) return operand.getMatrix(leavesOut)
  if (operand.type === OperandType.Array) return operand.getMatrix()
  return [[isCell(operand) ? operand.getValue() : operand]]
}

/**
 * Returns the values of an operand by rows after conversion. With `stopsAtError`, the first error before or after the
 * conversion is returned instead.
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

/**
 * Returns plain values by rows. Booleans become 1 or 0 unless `keepsBools` is set, empty values become 0, and errors
 * their texts.
 */
export function toPlainRows(matrix: Matrix, { keepsBools = false } = {}): PlainValue[][] {
  return matrix.map(row =>
    row.map(({ value = 0 }) => (typeof value === 'boolean' && !keepsBools ? Number(value) : value)),
  )
}

/**
 * Returns the values of an argument that must be an area or an array, otherwise an error. Only the first sheet of an
 * area over several sheets is read.
 */
export function matrixArgument(
  operand: Operand,
  { leavesOut, errorKind = 'div' }: { readonly leavesOut?: MatrixOptions; readonly errorKind?: FormulaErrorKind } = {},
): Matrix | ErrorValue {
  if (isArea(operand) || operand.type === OperandType.Array) return toMatrix(operand, leavesOut)
  return operand.type === OperandType.Error ? operand : errorValue(errorKind)
}

/** Arguments of a function after reading references. */
interface PreparedArguments {
  readonly values: readonly (ValueOperand | ArrayValue)[]
  /** Index of the last array. The function is applied to each of its elements. */
  readonly arrayIndex: number | undefined
}

interface PrepareOptions {
  /** Whether the first element of an array is used instead of the whole array. */
  readonly takesFirstOfArray?: boolean
  /** Whether the first cell of an area is used instead of the one in the row or column of the formula. */
  readonly takesFirstOfArea?: boolean
}

/** Returns the values of the arguments that a formula in `cell` uses. */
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

/** Computes a result from plain values. Empty values are 0. */
type Compute = (values: readonly PlainValue[]) => ValueOperand

/**
 * Applies the computation to the arguments, or to each element if one of them is an array. A text gives the error
 * "#VALUE!". In an array every element that is not a number does so, but only at its own position. With `allowsTexts`
 * all values except errors are accepted.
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

/**
 * Returns the texts of all values, row by row, or the first error. Whole rows and columns end with their last value.
 */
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
