/** Calls functions element by element for areas and arrays. */
import { CellRectangle } from '../model/cell-rectangle'
import { type ArrayElement, type ArrayValue, combineArrays } from './array-value'
import { checkTime } from './calculation-budget'
import { errorValue } from './error-value'
import { argumentKind, type FormulaPlace, type FunctionDeclaration } from './formula-function'
import { isArea, isReference, singleValue } from './function-arguments'
import { type Operand, OperandType } from './operand-types'
import { type AreaOperand, RefOperand, referenceTo } from './reference-operands'
import { NumberOperand } from './value-operands'

/** Returns the values of an array or an area, or undefined for a single value. */
function arrayOf(operand: Operand): ArrayValue | undefined {
  if (operand.type === OperandType.Array) return operand
  return isArea(operand) ? operand.toArrayValue() : undefined
}

/**
 * Computes an array element by element from the arrays that `split` returns for the arguments. Arguments for which
 * `split` returns undefined stay whole. By default, all areas and arrays are split. A single row or column is repeated.
 * The result is as large as the largest array, with the error "#N/A" where others are too short. Returns undefined if
 * there is no array.
 */
export function broadcastArguments<Result extends ArrayElement>(
  args: readonly Operand[],
  compute: (args: readonly Operand[]) => Result,
  split: (operand: Operand, index: number) => ArrayValue<ArrayElement> | undefined = arrayOf,
): ArrayValue<Result> | undefined {
  const arrays = args.map(split)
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
 * References from which the values of an array were read. A function that was called for several references, such as
 * "SUMIF(INDIRECT(A1:A2),1)", gets these instead of the values.
 */
const referencesBehind = new WeakMap<ArrayValue, ArrayValue<ArrayElement>>()

/** Calls the function, once for each element if an argument is an array where the function expects a single value. */
export function callFunction(declaration: FunctionDeclaration, args: readonly Operand[], place: FormulaPlace): Operand {
  const { returnKind, arrayArguments } = declaration
  if (returnKind === 'ownRange' && args.length === 0 && place.arrayRange) {
    return evaluate(declaration, [referenceTo(place.arrayRange, place.sheet)], place)
  }
  const worksThroughArrays = returnKind === 'ownRange' || (returnKind === 'array' && !arrayArguments)
  const isArray = (index: number) => {
    const operand = args[index]
    return operand !== undefined && (isArea(operand) || operand.type === OperandType.Array)
  }
  const isSplit = (operand: Operand, index: number) =>
    (operand.type === OperandType.Array || (place.isArrayFormula && isArea(operand))) &&
    !takesArray(declaration, index, isArray)
  const referencesFor = (operand: Operand, index: number) =>
    operand.type === OperandType.Array && argumentKind(declaration, index) === 'reference'
      ? referencesBehind.get(operand)
      : undefined
  const isForReferences = args.some((operand, index) => referencesFor(operand, index) !== undefined)
  if (!isForReferences && (worksThroughArrays || !args.some(isSplit))) return evaluate(declaration, args, place)
  if (declaration.name === 'INDEX') {
    // INDEX can return a whole row or column of an array.
    const result = evaluate(declaration, args, place)
    if (result.type === OperandType.Array) return result
  }
  const results = broadcastArguments(
    args,
    elements => {
      checkTime()
      const result = evaluate(declaration, elements, place)
      return result.type === OperandType.Array ? singleValue(result, place.cell) : result
    },
    (operand, index) => referencesFor(operand, index) ?? (isSplit(operand, index) ? arrayOf(operand) : undefined),
  )
  return results ? readElements(results, place) : errorValue('value')
}

/** Returns the values of the elements, and keeps the references if there is nothing else but errors. */
function readElements(elements: ArrayValue<ArrayElement>, { cell }: FormulaPlace): ArrayValue {
  let hasReferences = false
  let hasOthers = false
  const values = elements.map(element => {
    if (isReference(element)) hasReferences = true
    else if (element.type !== OperandType.Error) hasOthers = true
    return singleValue(element, cell)
  })
  if (hasReferences && !hasOthers) referencesBehind.set(values, elements)
  return values
}

/** Calls the function. If the resulting number has no format, it gets the one of the function. */
function evaluate(declaration: FunctionDeclaration, args: readonly Operand[], place: FormulaPlace): Operand {
  const result = declaration.evaluate(args, place)
  const { resultFormat } = declaration
  if (resultFormat === undefined || result.type !== OperandType.Number || result.format !== undefined) return result
  return new NumberOperand(result.value, resultFormat)
}

/**
 * Whether the function accepts a whole area or array at this position. `isArray` tells whether there is one at another
 * position.
 */
export function takesArray(
  declaration: FunctionDeclaration,
  index: number,
  isArray: (index: number) => boolean,
): boolean {
  const kind = argumentKind(declaration, index)
  if (kind === 'array' || kind === 'reference') return true
  const rule = declaration.arrayArguments?.get(index)
  return rule === undefined || rule === 'always' ? rule === 'always' : isArray(rule)
}

/**
 * Returns a reference to each cell of the area, or only of its first row or column. An area over several sheets gives
 * none.
 */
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
