/** Operators of formulas, with their priorities and calculations. */
import type { CellRectangle } from '../model/cell-rectangle'
import { ArrayValue, combineArrays } from './array-value'
import { type ComparableOperand, compareValues, subtractNumbers } from './comparisons'
import { type ErrorValue, errorValue } from './error-value'
import { type Operand, type OperatorOperand, OperandType } from './operand-types'
import { type AreaOperand, type RefOperand, referenceTo } from './reference-operands'
import { valueOrArray } from './function-arguments'
import { boolOperand, NumberOperand, StringOperand, type ValueOperand } from './value-operands'

type Evaluate = OperatorOperand['evaluate']
type Combine = (left: ValueOperand, right: ValueOperand) => ValueOperand

/**
 * Combines two operands element by element. At least one of them is an array. A single row or column is repeated,
 * otherwise the result has the smaller size.
 */
function broadcastOperands(
  left: ValueOperand | ArrayValue,
  right: ValueOperand | ArrayValue,
  combine: Combine,
): ArrayValue {
  const [first, second] = [left, right].map(side => (side.type === OperandType.Array ? side : new ArrayValue([[side]])))
  const size = (one: number, other: number) => (one === 1 ? other : other === 1 ? one : Math.min(one, other))
  const rowCount = size(first!.rowCount, second!.rowCount)
  const columnCount = size(first!.columnCount, second!.columnCount)
  return combineArrays([first!, second!], { rowCount, columnCount }, ([a, b]) => combine(a!, b!))
}

function onValues(combine: Combine): Evaluate {
  return (args, place) => {
    const left = valueOrArray(args[0]!, place)
    const right = valueOrArray(args[1]!, place)
    if (left.type === OperandType.Array || right.type === OperandType.Array) {
      return broadcastOperands(left, right, combine)
    }
    return combine(left, right)
  }
}

function arithmetic(calculate: (left: number, right: number) => number | ErrorValue): Evaluate {
  return onValues((left, right) => {
    const first = left.toNumber()
    if (first.type === OperandType.Error) return first
    const second = right.toNumber()
    return second.type === OperandType.Error ? second : numberResult(calculate(first.value, second.value))
  })
}

/** Converts a result to a value. A number that is not finite becomes the error "#NUM!". */
function numberResult(result: number | ErrorValue): ValueOperand {
  if (typeof result !== 'number') return result
  // Adding 0 changes a negative zero to 0.
  return Number.isFinite(result) ? new NumberOperand(result + 0) : errorValue('num')
}

function onNumber(calculate: (value: number) => number): Evaluate {
  const convert = (value: ValueOperand): ValueOperand => {
    const number = value.toNumber()
    return number.type === OperandType.Error ? number : numberResult(calculate(number.value))
  }
  return (args, place) => {
    const value = valueOrArray(args[0]!, place)
    return value.type === OperandType.Array ? value.map(convert) : convert(value)
  }
}

const concatenate = onValues((left, right) => {
  const first = left.toText()
  if (first.type === OperandType.Error) return first
  const second = right.toText()
  return second.type === OperandType.Error ? second : new StringOperand(first.value + second.value)
})

/** Tests for each comparison operator, given the order of two values. */
const comparisonTests = {
  '=': order => order === 0,
  '<>': order => order !== 0,
  '<': order => order < 0,
  '<=': order => order <= 0,
  '>': order => order > 0,
  '>=': order => order >= 0,
} satisfies Record<string, (order: number) => boolean>
export type ComparisonName = keyof typeof comparisonTests

/** Compares two values that aren't errors. */
export function testComparison(name: ComparisonName, left: ComparableOperand, right: ComparableOperand): boolean {
  return comparisonTests[name](compareValues(left, right))
}

function comparison(name: ComparisonName): Evaluate {
  return onValues((left, right) => {
    if (left.type === OperandType.Error) return left
    return right.type === OperandType.Error ? right : boolOperand(testComparison(name, left, right))
  })
}

/** Creates an operator that combines two references on the same sheet into one. */
function onReferences(join: (left: CellRectangle, right: CellRectangle) => CellRectangle | undefined): Evaluate {
  return ([left, right]) => {
    if (!isOneSheetReference(left) || !isOneSheetReference(right) || left.sheet !== right.sheet) {
      return errorValue('value')
    }
    const range = join(left.range, right.range)
    const isNamed = left.isSheetNamed || right.isSheetNamed
    return range ? referenceTo(range, left.sheet, { isNamed }) : errorValue('nil')
  }
}

function isOneSheetReference(operand: Operand | undefined): operand is RefOperand | AreaOperand {
  return operand !== undefined && 'range' in operand && operand.sheet === operand.lastSheet
}

const joinRanges = onReferences((left, right) => left.union(right))
/**
 * Returns the range between two references. Unlike the intersection operator, returns an error among the operands
 * unchanged.
 */
const rangeBetween: Evaluate = (args, place) =>
  args.find(operand => operand.type === OperandType.Error) ?? joinRanges(args, place)
const intersect = onReferences((left, right) => left.intersection(right))

const negate = onNumber(value => -value)
/**
 * Returns the operand of a leading plus unchanged, even if it is a text or a reference, because people begin formulas
 * with a plus.
 */
const leave: Evaluate = ([operand]) => operand!
const takePercent = onNumber(value => value / 100)
const raise = arithmetic((base, exponent) => (base === 0 && exponent === 0 ? errorValue('num') : base ** exponent))
const multiply = arithmetic((left, right) => left * right)
const divide = arithmetic((left, right) => (right === 0 ? errorValue('div') : left / right))
const add = arithmetic((left, right) => subtractNumbers(left, -right))
const subtract = arithmetic(subtractNumbers)

/** Joins references in parentheses. It only occurs in formulas from files, where it is kept but not calculated. */
export const referenceUnion: OperatorOperand = {
  type: OperandType.Operator,
  name: ',',
  priority: 0,
  isRightAssociative: false,
  argumentCount: 2,
  evaluate: () => errorValue('value'),
}

const rows: readonly (readonly [name: string, priority: number, Evaluate, kind?: 'sign' | 'postfix'])[] = [
  [':', 9, rangeBetween],
  [' ', 8, intersect],
  ['un_minus', 7, negate, 'sign'],
  ['un_plus', 7, leave, 'sign'],
  ['%', 6, takePercent, 'postfix'],
  ['^', 5, raise],
  ['*', 4, multiply],
  ['/', 4, divide],
  ['+', 3, add],
  ['-', 3, subtract],
  ['&', 2, concatenate],
  ...(Object.keys(comparisonTests) as ComparisonName[]).map(name => [name, 1, comparison(name)] as const),
]

/** Operators by the names that they have in parsed formulas. Signs before an operand are "un_minus" and "un_plus". */
export const operators: ReadonlyMap<string, OperatorOperand> = new Map(
  rows.map(([name, priority, evaluate, kind]) => [
    name,
    {
      type: OperandType.Operator,
      name,
      priority,
      isRightAssociative: kind === 'sign',
      argumentCount: kind === undefined ? 2 : 1,
      evaluate,
    },
  ]),
)
