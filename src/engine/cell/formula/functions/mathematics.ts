/** Functions for powers, logarithms, factors, combinations and random numbers. */
import { ArrayValue } from '../array-value'
import { subtractNumbers } from '../comparisons'
import { type ErrorValue, errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { isCell, isReference, valueOrArray } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { manyValues, visitArguments } from './argument-values'
import { binomialCoefficient, factorial, logFactorial } from './combinatorics'
import { withoutNoise } from './decimal-rounding'
import { integer, number, numberFunction, numberOrError, optional, scalarFunction } from './scalar-function'

/**
 * Bases 10 and 2 have their own functions because a quotient of logarithms is rounded:
 * Math.log(1000) / Math.log(10) gives 2.9999999999999996 instead of 3. Base 1 is refused before,
 * since its logarithm of 0 would be the divisor.
 */
function logarithm(value: number, base: number): number | ErrorValue {
  if (value <= 0 || base <= 0) return errorValue('num')
  if (base === 1) return errorValue('div')
  if (base === 10) return Math.log10(value)
  return base === 2 ? Math.log2(value) : Math.log(value) / Math.log(base)
}

/**
 * Wraps a function that is undefined for 0 and negative numbers. Without the check, Math.log would
 * return -Infinity or NaN.
 */
function positiveOnly(compute: (value: number) => number) {
  return (value: number): number | ErrorValue => (value <= 0 ? errorValue('num') : compute(value))
}

function doubleFactorial(value: number): number | ErrorValue {
  // 300 is the last integer whose double factorial, about 8.2e307, fits into a number. The range
  // is checked before rounding down, so 300.5 is refused too.
  if (value < 0 || value > 300) return errorValue('num')
  const whole = Math.floor(value)
  if (whole === 0) return 0
  let result = 1
  // Steps down by 2, so 7 gives 7 * 5 * 3 = 105 and 6 gives 6 * 4 * 2 = 48. The factor 1 changes
  // nothing and is skipped.
  for (let factor = whole; factor > 1; factor -= 2) result *= factor
  return result
}

function greatestDivisor(a: number, b: number): number {
  let [first, second] = [a, b]
  // Euclid's algorithm: 12 and 18 become 18 and 12, then 12 and 6, then 6 and 0, which gives 6. If
  // one number is 0, the result is the other one, so GCD can start its total at 0.
  while (second > 0) [first, second] = [second, first % second]
  return first
}

function leastMultiple(a: number, b: number): number {
  // Dividing before multiplying keeps the intermediate value small: 4 and 6 give 4 / 2 * 6 = 12.
  // The test for 0 also avoids 0 / 0 when both numbers are 0.
  return b === 0 ? 0 : (a / greatestDivisor(a, b)) * b
}

/** Declares a function that combines integers. Texts in areas and arrays are ignored. */
function combineWhole(
  name: string,
  start: number,
  isAllowed: (value: number) => boolean,
  combine: (total: number, value: number) => number,
): FunctionDeclaration {
  return {
    name,
    ...manyValues,
    evaluate(args) {
      // The start value must not influence the result: the greatest divisor of 0 and a number, and
      // the least multiple of 1 and a number, are that number.
      let total = start
      const error = visitArguments(args, (value, source) => {
        // A text written directly as an argument is not skipped. It is converted below, and the
        // conversion error is returned if it is not a number.
        if (value.type === OperandType.String && source !== 'argument') return undefined
        const converted = value.toNumber()
        if (converted.type === OperandType.Error) return converted
        // The number is tested before its fraction is cut off. GCD therefore refuses -0.5,
        // although it would become 0, and LCM accepts 0.5, which makes its total 0.
        if (!isAllowed(converted.value)) return errorValue('num')
        total = combine(total, Math.trunc(converted.value))
        return undefined
      })
      return error ?? numberOrError(total)
    },
  }
}

/** Whether both numbers are integers. Integers are divided exactly, even long ones. */
function areWhole(dividend: number, divisor: number): boolean {
  return Number.isInteger(dividend) && Number.isInteger(divisor)
}

/** Declares a function of two numbers or arrays. Two arrays must have the same size. */
function pairFunction(name: string, compute: (dividend: number, divisor: number) => number): FunctionDeclaration {
  // An error in the dividend wins over one in the divisor. Zero divisors end here with #DIV/0!, so
  // `compute` can divide without a test of its own.
  const divide = (dividend: ValueOperand, divisor: ValueOperand): ValueOperand => {
    const first = dividend.toNumber()
    if (first.type === OperandType.Error) return first
    const second = divisor.toNumber()
    if (second.type === OperandType.Error) return second
    return second.value === 0 ? errorValue('div') : numberOrError(compute(first.value, second.value))
  }
  // Inside arrays, an error or a text that is not a number becomes #VALUE! instead of keeping its
  // own error. A divisor of 0 still gives #DIV/0!.
  const divideElements = (dividend: ValueOperand, divisor: ValueOperand): ValueOperand =>
    [dividend, divisor].some(value => value.toNumber().type === OperandType.Error)
      ? errorValue('value')
      : divide(dividend, divisor)
  return {
    name,
    minArguments: 2,
    maxArguments: 2,
    argumentKinds: ['number'],
    returnKind: 'array',
    evaluate(args, place) {
      const [dividend, divisor] = args.map(argument => valueOrArray(argument, place)) as [
        ValueOperand | ArrayValue,
        ValueOperand | ArrayValue,
      ]
      if (dividend.type !== OperandType.Array) {
        if (divisor.type !== OperandType.Array) return divide(dividend, divisor)
        // An error that stands alone is returned as a single value, not repeated for each element
        // of the array.
        return dividend.type === OperandType.Error ? dividend : divisor.map(each => divideElements(dividend, each))
      }
      if (divisor.type === OperandType.Error) return divisor
      if (divisor.type !== OperandType.Array) return dividend.map(each => divideElements(each, divisor))
      const isSameSize = dividend.rowCount === divisor.rowCount && dividend.columnCount === divisor.columnCount
      if (!isSameSize) return errorValue('na')
      // The array that stores more elements determines the result, because its last elements would be lost otherwise.
      if (
        dividend.storedRowCount >= divisor.storedRowCount &&
        dividend.storedColumnCount >= divisor.storedColumnCount
      ) {
        return dividend.map((each, row, column) => divideElements(each, divisor.getElement(row, column)!))
      }
      // Here the loop runs over the divisors, so the arguments are put back in order: the dividend
      // must come first.
      return divisor.map((each, row, column) => divideElements(dividend.getElement(row, column)!, each))
    },
  }
}

/** Returns the number of an operand that is a number or a single cell. */
function oneNumber(operand: Operand): number | ErrorValue {
  if (operand.type === OperandType.Error) return operand
  // Texts and booleans written as arguments, areas and arrays are refused. The content of a single
  // cell is still converted.
  const isUsable = isCell(operand) || operand.type === OperandType.Number
  const value = isUsable ? operand.toNumber() : errorValue('value')
  if (value.type === OperandType.Error) return value
  return value.type === OperandType.Number ? value.value : errorValue('value')
}

function seriesSum(args: readonly Operand[]): ValueOperand {
  const [x, first, step] = args.slice(0, 3).map(oneNumber) as [number, number, number]
  // The cast above hides possible errors, so this loop must come before the calculation. It
  // returns the first error in the order of the arguments.
  for (const value of [x, first, step] as readonly (number | ErrorValue)[]) if (typeof value !== 'number') return value
  const coefficients = args[3]!
  const isUsable = isReference(coefficients) || coefficients.type === OperandType.Number
  if (!isUsable) return coefficients.type === OperandType.Error ? coefficients : errorValue('value')
  let index = 0
  let sum = 0
  const error = visitArguments([coefficients], value => {
    if (value.type !== OperandType.Number) return value.type === OperandType.Error ? value : errorValue('value')
    // The exponent grows by `step` with each coefficient. With x = 2, first = 1, step = 2 and the
    // coefficients 3 and 5, the sum is 3 * 2 ** 1 + 5 * 2 ** 3 = 46.
    sum += value.value * x ** (first + index++ * step)
    return undefined
  })
  return error ?? numberOrError(sum)
}

function multinomial(args: readonly Operand[]): ValueOperand {
  let total = 0
  let result = 1
  let logarithmOfAll = 0
  const error = visitArguments(args, (value, source) => {
    // Unlike in `combineWhole`, a text in an area or array is an error here and is not ignored.
    if (value.type === OperandType.String && source !== 'argument') return errorValue('value')
    const converted = value.toNumber()
    if (converted.type === OperandType.Error) return converted
    const count = Math.trunc(converted.value)
    if (count < 0) return errorValue('num')
    total += count
    // Multiplying binomial coefficients avoids large factorials. The total must already include
    // the count: 2, 3 and 4 give 1 * 10 * 126 = 1260, which equals 9! / (2! * 3! * 4!).
    result *= binomialCoefficient(total, count)
    logarithmOfAll -= logFactorial(count)
    return undefined
  })
  if (error) return error
  // If the product is no longer finite, the result is calculated from the sum of logarithms that
  // was kept beside it.
  return numberOrError(Number.isFinite(result) ? result : Math.exp(logFactorial(total) + logarithmOfAll))
}

registerFunctions('Mathematical', [
  numberFunction('ABS', Math.abs),
  numberFunction('SIGN', Math.sign),
  numberFunction('EXP', Math.exp),
  numberFunction('LN', positiveOnly(Math.log)),
  numberFunction('LOG10', positiveOnly(Math.log10)),
  scalarFunction('LOG', [number, optional(number, 10)], logarithm),
  scalarFunction('POWER', [number, number], (base, exponent) => {
    // Both cases of base 0 need a test, because JavaScript returns 1 for 0 ** 0 and Infinity for a
    // negative exponent.
    if (base === 0 && exponent === 0) return errorValue('num')
    return base === 0 && exponent < 0 ? errorValue('div') : base ** exponent
  }),
  numberFunction('SQRT', Math.sqrt),
  numberFunction('SQRTPI', value => Math.sqrt(value * Math.PI)),
  scalarFunction('PI', [], () => Math.PI),
  numberFunction('FACT', factorial),
  numberFunction('FACTDOUBLE', doubleFactorial),
  scalarFunction('COMBIN', [integer, integer], (n, k) =>
    n < 0 || k < 0 || k > n ? errorValue('num') : binomialCoefficient(n, k),
  ),
  scalarFunction(
    'COMBINA',
    [integer, integer],
    (n, k) => {
      if (n < 0 || k < 0 || (n === 0 && k > 0)) return errorValue('num')
      // Choosing k of n with repetition equals choosing k of n + k - 1 without: 4 and 3 give 20,
      // from 6 over 3. The case k = 0 is handled first because n = 0 would lead to a negative
      // number.
      return k === 0 ? 1 : binomialCoefficient(n + k - 1, k)
    },
    { isNewer: true },
  ),
  { name: 'MULTINOMIAL', ...manyValues, evaluate: multinomial },
  combineWhole('GCD', 0, value => value >= 0, greatestDivisor),
  combineWhole('LCM', 1, value => value > 0, leastMultiple),
  pairFunction('MOD', (dividend, divisor) => {
    if (!areWhole(dividend, divisor)) {
      // The quotient is cleaned before it is rounded down. 0.3 / 0.1 is 2.9999999999999996 in
      // binary arithmetic, and its plain floor would be 2 instead of 3.
      return subtractNumbers(dividend, divisor * Math.floor(withoutNoise(dividend / divisor)))
    }
    const rest = dividend % divisor
    // The % operator takes the sign of the dividend, but MOD takes that of the divisor. -7 and 3
    // leave -1, which becomes 2, and 7 and -3 leave 1, which becomes -2. A rest of 0 stays 0.
    const hasOtherSign = rest !== 0 && rest < 0 !== divisor < 0
    return rest + (hasOtherSign ? divisor : 0)
  }),
  pairFunction('QUOTIENT', (dividend, divisor) =>
    areWhole(dividend, divisor)
      ? (dividend - (dividend % divisor)) / divisor
      : Math.trunc(withoutNoise(dividend / divisor)),
  ),
  { name: 'SERIESSUM', minArguments: 4, maxArguments: 4, argumentKinds: ['reference'], evaluate: seriesSum },
  scalarFunction('RAND', [], () => Math.random()),
  scalarFunction('RANDBETWEEN', [number, number], (from, to) => {
    // The limits are rounded inwards, so 1.2 and 4.8 allow 2, 3 and 4. Between 1.2 and 1.8 there
    // is no integer, the count is 0, and the result is #NUM!.
    const lowest = Math.ceil(from)
    const count = Math.floor(to) - lowest + 1
    return count < 1 ? errorValue('num') : lowest + Math.floor(Math.random() * count)
  }),
])
