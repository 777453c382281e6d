/** Calls of functions over the elements of areas and arrays. */
import { CellRectangle } from '../model/cell-rectangle'
import { type ArrayValue, combineArrays } from './array-value'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import { argumentKind } from './formula-function'
import { isArea, singleValue } from './function-arguments'
import { type Operand, OperandType } from './operand-types'
import { type AreaOperand, RefOperand, referenceTo } from './reference-operands'
import type { ValueOperand } from './value-operands'

/**
 * Computes an array element by element over all areas and arrays among the arguments, except those that `staysWhole` names.
 * One row or one column counts for all; the largest size counts, and where an array is too short its elements are the
 * error "#N/A". Undefined when there is nothing to go through.
 */
export function broadcastArguments(
  args: readonly Operand[],
  compute: (args: readonly Operand[]) => ValueOperand,
  staysWhole: (index: number) => boolean = () => false,
): ArrayValue | undefined {
  const arrays = args.map((operand, index) => {
    if (staysWhole(index)) return undefined
    if (operand.type === OperandType.Array) return operand
    return isArea(operand) ? operand.toArrayValue() : undefined
  })
  const sources = arrays.filter(array => array !== undefined)
  if (sources.length === 0) return undefined
  const rowCount = Math.max(...sources.map(source => source.rowCount))
  const columnCount = Math.max(...sources.map(source => source.columnCount))
  return combineArrays(sources, { rowCount, columnCount }, elements => {
    let next = 0
    return compute(args.map((operand, index) => (arrays[index] ? elements[next++]! : operand)))
  })
}

/**
 * The result of a call that has to be made element by element: an array stands where the function takes a single value.
 * Undefined when the function can be called as it is.
 */
export function evaluateAsArray(
  declaration: FunctionDeclaration,
  args: readonly Operand[],
  place: FormulaPlace,
): Operand | undefined {
  const { returnKind, arrayArguments } = declaration
  if (returnKind === 'ownRange') {
    const range = args.length === 0 ? place.arrayRange : undefined
    return range && declaration.evaluate([referenceTo(range, place.sheet)], place)
  }
  if (returnKind === 'array' && !arrayArguments) return undefined
  const staysWhole = (index: number) => takesArray(declaration, args, index)
  const isSplit = (operand: Operand, index: number) =>
    (operand.type === OperandType.Array || (place.isArrayFormula && isArea(operand))) && !staysWhole(index)
  if (!args.some(isSplit)) return undefined
  if (declaration.name === 'INDEX') {
    // It takes a whole row or column out of an array.
    const result = declaration.evaluate(args, place)
    if (result.type === OperandType.Array) return result
  }
  return broadcastArguments(
    args,
    elements => singleValue(declaration.evaluate(elements, place), place.cell),
    index => !isSplit(args[index]!, index),
  )
}

/** Whether the function wants the whole area or array at this position. */
function takesArray(declaration: FunctionDeclaration, args: readonly Operand[], index: number): boolean {
  const kind = argumentKind(declaration, index)
  if (kind === 'array' || kind === 'reference') return true
  const rule = declaration.arrayArguments?.get(index)
  if (rule === undefined || rule === 'always') return rule === 'always'
  const other = args[rule]
  return other !== undefined && (isArea(other) || other.type === OperandType.Array)
}

/** A reference to each cell of the area, or of its first row or column; none for an area over several sheets. */
export function areaToCellRefs(
  { range, sheet, lastSheet, isSheetNamed }: AreaOperand,
  part: 'all' | 'firstRow' | 'firstColumn' = 'all',
): readonly (readonly RefOperand[])[] {
  if (sheet !== lastSheet) return []
  const height = part === 'firstRow' ? 1 : range.height
  const width = part === 'firstColumn' ? 1 : range.width
  return Array.from({ length: height }, (_row, row) =>
    Array.from(
      { length: width },
      (_column, column) => new RefOperand(new CellRectangle(range.c1 + column, range.r1 + row), sheet, isSheetNamed),
    ),
  )
}
