/** Functions for sums and products of many values, or of the cells that meet criteria. */
import { CellRectangle } from '../../model/cell-rectangle'
import { ArrayValue } from '../array-value'
import { subtractNumbers } from '../comparisons'
import { ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { isArea, isCell, type Reference, singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { AreaOperand } from '../reference-operands'
import type { ValueOperand } from '../value-operands'
import { manyValues, onlyArguments, type ConvertOther, visitNumbers } from './argument-values'
import {
  type CriteriaSelection,
  isOneSheetReference,
  mergePositions,
  pairKinds,
  readCriteriaPairs,
  selectByCriteria,
  visitSelectedNumbers,
} from './criteria-selection'
import { numberOrError } from './scalar-function'
import { valueIndexOf } from './value-index'

/** Adds two numbers in the same way as the operator "+". */
function add(left: number, right: number): number {
  const sum = left + right
  // The rest can only be a rounding error if the numbers almost cancel each other out.
  return Math.abs(sum) > 1e-15 * Math.abs(left) ? sum : subtractNumbers(left, -right)
}

function accumulate(
  name: string,
  start: number,
  combine: (total: number, value: number, count: number) => number,
  convertOther: ConvertOther,
): FunctionDeclaration {
  return {
    name,
    ...manyValues,
    evaluate(args) {
      let total = start
      const error = visitNumbers(
        args,
        (value, count) => void (total = combine(total, value, count)),
        convertOther,
        this.leavesOut,
      )
      return error ?? numberOrError(total)
    },
  }
}

/** Works like `onlyArguments`, but also uses booleans in cells. */
const argumentsAndTruths: ConvertOther = (value, source) =>
  source !== 'array' && value.type === OperandType.Bool ? Number(value.value) : onlyArguments(value, source)

/** Returns both areas, cut to the width and height that they have in common. */
function commonPart(first: Reference, second: Reference): [Reference, Reference] {
  const width = Math.min(first.range.width, second.range.width)
  const height = Math.min(first.range.height, second.range.height)
  const cut = ({ range: { c1, r1 }, sheet }: Reference) =>
    new AreaOperand(new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1), sheet)
  return [cut(first), cut(second)]
}

/** Returns the sum of the selected numbers, or the first error among the selected cells. */
function sumSelected(area: Reference, selection: CriteriaSelection): ValueOperand {
  let sum = 0
  const error = visitSelectedNumbers(area, selection, value => (sum = add(sum, value)))
  return error ?? numberOrError(sum)
}

function sumIf([range, criterion, sumRange = range]: readonly Operand[], { cell }: FormulaPlace): ValueOperand {
  if (range!.type === OperandType.Error) return range!
  if (!isOneSheetReference(range) || !isOneSheetReference(sumRange)) return errorValue('value')
  const criterionValue = singleValue(criterion!, cell)
  // An empty cell counts as the number 0. As an empty text, it would match all empty cells.
  const comparedValue = criterionValue.type === OperandType.Empty ? criterionValue.toNumber() : criterionValue
  if (comparedValue.type === OperandType.Error) return errorValue('value')
  const [tested, added] = commonPart(range, sumRange)
  const pair = {
    range: tested,
    criterion: comparedValue.type === OperandType.Number ? comparedValue : comparedValue.toText(),
  }
  let selection = selectByCriteria([pair])
  if (comparedValue.type === OperandType.Number) {
    // In SUMIF, a number also matches texts that look like it.
    const texts = valueIndexOf(tested).findText(comparedValue.toText().value)
    selection = { ...selection, positions: mergePositions(selection.positions, texts) }
  }
  return sumSelected(added, selection)
}

function sumIfs([sumRange, ...criteria]: readonly Operand[], place: FormulaPlace): ValueOperand {
  if (sumRange!.type === OperandType.Error) return sumRange!
  if (!isOneSheetReference(sumRange) || criteria.length % 2 > 0) return errorValue('value')
  const pairs = readCriteriaPairs(criteria, place, sumRange)
  if (pairs instanceof ErrorValue) return pairs
  return sumSelected(sumRange, selectByCriteria(pairs))
}

/** Returns an argument of SUMPRODUCT as an array. */
function factorOf(argument: Operand): ArrayValue | ErrorValue {
  if (argument.type === OperandType.Array || argument.type === OperandType.Error) return argument
  if (isArea(argument)) return argument.sheet === argument.lastSheet ? argument.toArrayValue() : errorValue('ref')
  const value = isCell(argument) ? argument.getValue() : argument
  return isCell(argument) && value.type === OperandType.Empty ? errorValue('value') : new ArrayValue([[value]])
}

/** Returns the value as a factor. Booleans and texts that are not numbers count as 0. */
function factorValue(value: ValueOperand | undefined): number | ErrorValue {
  if (value === undefined || value.type === OperandType.Empty || value.type === OperandType.Bool) return 0
  if (value.type === OperandType.Number) return value.value
  if (value.type === OperandType.Error) return value
  const number = value.toNumber()
  return number.type === OperandType.Error ? 0 : number.value
}

function sumProduct(args: readonly Operand[]): ValueOperand {
  const factors: ArrayValue[] = []
  for (const argument of args) {
    const factor = factorOf(argument)
    if (factor.type === OperandType.Error) return factor
    factors.push(factor)
  }
  const { rowCount, columnCount } = factors[0]!
  if (factors.some(factor => factor.rowCount !== rowCount || factor.columnCount !== columnCount)) {
    return errorValue('num')
  }
  // The last stored row and column of an array represent all rows and columns after them.
  const storedRows = Math.max(...factors.map(factor => factor.storedRowCount))
  const storedColumns = Math.max(...factors.map(factor => factor.storedColumnCount))
  let sum = 0
  for (let row = 0; row < storedRows; row++) {
    const rowsLike = row === storedRows - 1 ? rowCount - row : 1
    for (let column = 0; column < storedColumns; column++) {
      let product = column === storedColumns - 1 ? rowsLike * (columnCount - column) : rowsLike
      for (const factor of factors) {
        const value = factorValue(factor.getElement(row, column))
        if (typeof value !== 'number') return value
        product *= value
      }
      sum = add(sum, product)
    }
  }
  return numberOrError(sum)
}

/**
 * Declares a function that adds up the results of `compute` for all pairs of numbers. An error in a pair is returned,
 * and pairs with other values are ignored.
 */
function sumPairs(name: string, compute: (x: number, y: number) => number): FunctionDeclaration {
  return {
    name,
    minArguments: 2,
    maxArguments: 2,
    argumentKinds: ['array'],
    evaluate(args) {
      const [first, second] = args.map(factorOf)
      if (first!.type === OperandType.Error) return first!
      if (second!.type === OperandType.Error) return second!
      if (first!.rowCount * first!.columnCount !== second!.rowCount * second!.columnCount) return errorValue('na')
      let sum = 0
      const isSameShape = first!.columnCount === second!.columnCount
      const error = first!.visitElements((x, count, row, column) => {
        const index = row * first!.columnCount + column
        const y = isSameShape
          ? second!.getElement(row, column)!
          : second!.getElement(Math.floor(index / second!.columnCount), index % second!.columnCount)!
        if (x.type === OperandType.Error) return x
        if (y.type === OperandType.Error) return y
        if (x.type === OperandType.Number && y.type === OperandType.Number) sum += count * compute(x.value, y.value)
        return undefined
      })
      return error ?? numberOrError(sum)
    },
  }
}

registerFunctions('Mathematical', [
  accumulate('SUM', 0, (total, value, count) => add(total, value * count), onlyArguments),
  accumulate('PRODUCT', 1, (total, value, count) => total * (count === 1 ? value : value ** count), argumentsAndTruths),
  accumulate('SUMSQ', 0, (total, value, count) => add(total, value * value * count), onlyArguments),
  {
    name: 'SUMIF',
    minArguments: 2,
    maxArguments: 3,
    argumentKinds: ['reference', 'any', 'reference'],
    evaluate: sumIf,
  },
  {
    name: 'SUMIFS',
    minArguments: 3,
    maxArguments: 255,
    argumentKinds: ['reference', ...pairKinds],
    evaluate: sumIfs,
  },
  { name: 'SUMPRODUCT', ...manyValues, evaluate: sumProduct },
  sumPairs('SUMX2MY2', (x, y) => x * x - y * y),
  sumPairs('SUMX2PY2', (x, y) => x * x + y * y),
  sumPairs('SUMXMY2', (x, y) => (x - y) ** 2),
])
