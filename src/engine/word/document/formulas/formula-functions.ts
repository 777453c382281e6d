import { maxDigits, splitNumber } from '../../../cell/format/numbers/decimal-digits'
import { roundDecimal } from '../../../cell/formula/functions/decimal-rounding'
import { translate } from '../../../common/base/translate'

/** Reason why a formula has no result. */
export class FormulaError {
  readonly message: string

  constructor(message: string) {
    this.message = message
  }
}

/** Value of a part of a formula. For several cells it is the list of the numbers in them. */
export type FormulaValue = number | readonly number[] | FormulaError

export type Expression = () => FormulaValue

export const syntaxError = () => new FormulaError(translate('Error! The formula cannot be read.'))
const divisionByZero = () => new FormulaError(translate('Error! Division by zero.'))

/** Returns the value as a single number. Cells without numbers count as 0, and several numbers are an error. */
export function numberOf(value: FormulaValue): number | FormulaError {
  if (typeof value === 'number' || value instanceof FormulaError) return value
  return value.length > 1 ? syntaxError() : (value[0] ?? 0)
}

/**
 * Adds two numbers without the rounding error of binary fractions, so that 10.10 + 20.20 - 30.30 is 0. Digits that are
 * too small beside the largest number are removed.
 */
function add(a: number, b: number): number {
  const total = a + b
  if (!Number.isFinite(total) || (Number.isInteger(a) && Number.isInteger(b))) return total
  const greatest = Math.max(Math.abs(a), Math.abs(b), Math.abs(total))
  return roundDecimal(total, maxDigits - splitNumber(greatest).point)
}

/** Operators by precedence, from the weakest to the strongest. */
export const operatorLevels: readonly ReadonlyMap<string, (a: number, b: number) => number | FormulaError>[] = [
  new Map([
    ['=', (a, b) => Number(a === b)],
    ['<>', (a, b) => Number(a !== b)],
    ['<', (a, b) => Number(a < b)],
    ['<=', (a, b) => Number(a <= b)],
    ['>', (a, b) => Number(a > b)],
    ['>=', (a, b) => Number(a >= b)],
  ]),
  new Map([
    ['+', add],
    ['-', (a, b) => add(a, -b)],
  ]),
  new Map([
    ['*', (a, b) => a * b],
    ['/', (a, b) => (b === 0 ? divisionByZero() : a / b)],
  ]),
  new Map([['^', (a, b) => (a === 0 && b < 0 ? divisionByZero() : a ** b)]]),
]

interface FormulaFunction {
  readonly fewest: number
  readonly most: number
  readonly compute: (args: readonly Expression[]) => FormulaValue
}

/** Creates a function with a fixed number of arguments, each of which is a single number. */
function ofNumbers(count: number, compute: (...numbers: number[]) => number | FormulaError): FormulaFunction {
  return {
    fewest: count,
    most: count,
    compute(args) {
      const numbers: number[] = []
      for (const arg of args) {
        const number = numberOf(arg())
        if (number instanceof FormulaError) return number
        numbers.push(number)
      }
      return compute(...numbers)
    },
  }
}

/** Creates a function of all numbers in its arguments, including those of several cells. */
function ofAll(compute: (numbers: readonly number[]) => number | FormulaError): FormulaFunction {
  return {
    fewest: 1,
    most: Infinity,
    compute(args) {
      const numbers: number[] = []
      for (const arg of args) {
        const value = arg()
        if (value instanceof FormulaError) return value
        if (typeof value === 'number') numbers.push(value)
        else for (const number of value) numbers.push(number)
      }
      return compute(numbers)
    },
  }
}

const sum = (numbers: readonly number[]): number => numbers.reduce(add, 0)
const least = (numbers: readonly number[], sign: 1 | -1): number =>
  sign * numbers.reduce((found, number) => Math.min(found, sign * number), numbers.length > 0 ? Infinity : 0)

export const formulaFunctions: ReadonlyMap<string, FormulaFunction> = new Map([
  ['ABS', ofNumbers(1, Math.abs)],
  ['AND', ofAll(numbers => Number(numbers.every(number => number !== 0)))],
  ['AVERAGE', ofAll(numbers => (numbers.length > 0 ? sum(numbers) / numbers.length : divisionByZero()))],
  ['COUNT', ofAll(numbers => numbers.length)],
  ['DEFINED', { fewest: 1, most: 1, compute: ([arg]) => Number(!(arg?.() instanceof FormulaError)) }],
  ['FALSE', ofNumbers(0, () => 0)],
  [
    'IF',
    {
      fewest: 2,
      most: 3,
      // Only the chosen argument is evaluated, so the other one can contain an error.
      compute([condition, whenTrue, whenFalse]) {
        const chosen = condition ? numberOf(condition()) : 0
        if (chosen instanceof FormulaError) return chosen
        return (chosen === 0 ? whenFalse : whenTrue)?.() ?? 0
      },
    },
  ],
  ['INT', ofNumbers(1, Math.floor)],
  ['MAX', ofAll(numbers => least(numbers, -1))],
  ['MIN', ofAll(numbers => least(numbers, 1))],
  ['MOD', ofNumbers(2, (a, b) => (b === 0 ? divisionByZero() : a - b * Math.floor(a / b)))],
  ['NOT', ofNumbers(1, a => Number(a === 0))],
  ['OR', ofAll(numbers => Number(numbers.some(number => number !== 0)))],
  ['PRODUCT', ofAll(numbers => (numbers.length > 0 ? numbers.reduce((total, number) => total * number, 1) : 0))],
  ['ROUND', ofNumbers(2, (a, decimalPlaces) => roundDecimal(a, Math.trunc(decimalPlaces)))],
  ['SIGN', ofNumbers(1, Math.sign)],
  ['SUM', ofAll(sum)],
  ['TRUE', ofNumbers(0, () => 1)],
])
