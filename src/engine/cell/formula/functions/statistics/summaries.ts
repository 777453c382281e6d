/** Functions for counts, averages, extremes and deviations of any number of values. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue, type FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { registerFunctions } from '../../function-registry'
import { OperandType } from '../../operand-types'
import { missingBranch, NumberOperand, type ValueOperand } from '../../value-operands'
import { visitAreaValues } from '../area-values'
import {
  listNumbers,
  manyValues,
  numberOfValue,
  onlyArguments,
  type ConvertOther,
  type ValueSource,
  visitArguments,
  visitNumbers,
} from '../argument-values'
import { isArea, isCell, isReference } from '../../function-arguments'
import { withoutNoise } from '../decimal-rounding'
import { number, numberOrError, scalarFunction } from '../scalar-function'
import { dataArray, numbersOf } from './data-arguments'
import { meanOf, momentsOf, skewnessCore } from '../../../../common/base/statistics/moments'

/**
 * Converts a value that isn't already a number. A number counts, undefined leaves the value out,
 * and an error becomes the result of the function.
 */
type Convert = (value: ValueOperand) => number | ErrorValue | undefined

const passOver: Convert = () => undefined
/**
 * A value that can't be converted is left out without an error: "7" gives 7, but "a" gives
 * undefined.
 */
const ifNumber: Convert = value => {
  const converted = value.toNumber()
  return converted.type === OperandType.Number ? converted.value : undefined
}
/** Converts an array element, unless an IF without a third argument has left it out. */
const chosenElement: Convert = value => (value === missingBranch ? undefined : ifNumber(value))

/** Returns a conversion that depends on where a value is: in a cell, in an array, or directly in the arguments. */
function bySource(cells: Convert, elements: Convert, args: Convert): ConvertOther {
  // The source "argument" means a value written directly in the call, such as TRUE in
  // `AVERAGE(1,TRUE)`.
  return (value, source) => {
    if (source === 'argument') return args(value)
    return source === 'array' ? elements(value) : cells(value)
  }
}

/**
 * Returns a conversion for arguments. Booleans count as numbers, texts are converted by `convertText`, and other values
 * give the #VALUE! error.
 */
function truthsAnd(convertText: Convert): Convert {
  // Errors written directly in the arguments also end in the last case, so `DEVSQ(1,#N/A)` gives
  // #VALUE! and not #N/A.
  return value => {
    if (value.type === OperandType.String) return convertText(value)
    return value.type === OperandType.Bool ? Number(value.value) : errorValue('value')
  }
}

/**
 * Texts in cells count as 0 even if they look like numbers. Errors and other values are passed
 * over.
 */
const truthsOrZero: Convert = value => {
  if (value.type === OperandType.Bool) return Number(value.value)
  return value.type === OperandType.String ? 0 : undefined
}
/**
 * Unlike texts in cells, texts in arrays don't count at all: `AVERAGEA({1,"7",TRUE})` is (1 + 1) /
 * 2 = 1.
 */
const filledElement: Convert = value =>
  value.type === OperandType.String || value.type === OperandType.Empty ? undefined : ifNumber(value)

const anyValues = bySource(truthsOrZero, filledElement, numberOfValue)
/**
 * Errors must be tested before the conversion, because `truthsOrZero` would pass over those in
 * cells, and MAXA and MINA would hide them.
 */
const errorsFirst: ConvertOther = (value, source) =>
  value.type === OperandType.Error ? value : anyValues(value, source)
/**
 * An error given directly is left out here before `numberOfValue` sees it.
 */
const deviations = bySource(passOver, chosenElement, value =>
  value.type === OperandType.Error ? undefined : numberOfValue(value),
)
/**
 * The next three differ in direct arguments; in cells and arrays they use nothing but numbers.
 * This one ignores direct texts, so `DEVSQ(1,2,"x")` is calculated from 1 and 2.
 */
const numbersAndTruths = bySource(passOver, passOver, truthsAnd(passOver))
const numbersAndTexts = bySource(passOver, passOver, truthsAnd(ifNumber))
/**
 * Booleans are errors here, so `MODE(TRUE,1)` gives #VALUE!, while direct texts are ignored.
 */
const onlyNumbers = bySource(passOver, passOver, value =>
  value.type === OperandType.String ? undefined : errorValue('value'),
)
/**
 * These two separate STDEV from STDEVA. The first passes over booleans and texts in cells and
 * elements that IF has left out. The second converts them wherever they are, so a left-out element
 * counts as 0.
 */
const convertedArguments = bySource(passOver, chosenElement, ifNumber)
const convertedValues = bySource(ifNumber, ifNumber, ifNumber)

/** Declares a function that is calculated from the list of all numbers in its arguments. */
function listFunction(
  name: string,
  convertOther: ConvertOther,
  compute: (numbers: readonly number[]) => number | FormulaErrorKind | ArrayValue,
  options: Partial<FunctionDeclaration> = {},
): FunctionDeclaration {
  // The options come after `manyValues` and so take precedence over it.
  return {
    name,
    ...manyValues,
    ...options,
    evaluate(args) {
      // `leavesOut` is read from the declaration itself, so `evaluate` must be called as its
      // method. A copy with other properties uses its own setting.
      const numbers = listNumbers(args, convertOther, this.leavesOut)
      // Anything but a list is an error found while reading, and it is returned unchanged.
      if (!Array.isArray(numbers)) return numbers
      const result = compute(numbers)
      return typeof result === 'object' ? result : numberOrError(result)
    },
  }
}

/**
 * Declares a function that is calculated while the numbers are read. It doesn't collect them in a list, because
 * averages and extremes of long columns are common.
 */
function runningFunction(
  name: string,
  convertOther: ConvertOther,
  start: number,
  combine: (total: number, value: number, count: number) => number,
  finish: (total: number, count: number) => number | FormulaErrorKind,
): FunctionDeclaration {
  return {
    name,
    ...manyValues,
    evaluate(args) {
      // Both variables belong to one evaluation, so calls of the same function don't influence
      // each other.
      let total = start
      let count = 0
      // A value can stand for many equal ones, such as the repeated end of an array from a whole
      // column. `times` must therefore enter both the total and the count.
      const visit = (value: number, times: number): void => {
        total = combine(total, value, times)
        count += times
      }
      // An error found while reading takes precedence. `finish` runs after all values have been
      // visited, when the total and the count are complete.
      return visitNumbers(args, visit, convertOther, this.leavesOut) ?? numberOrError(finish(total, count))
    },
  }
}

function average(name: string, convertOther: ConvertOther): FunctionDeclaration {
  // Multiplying replaces repeated additions: 3 with a count of 1000 adds 3000 in one step.
  const add = (total: number, value: number, count: number) => total + value * count
  return runningFunction(name, convertOther, 0, add, (sum, count) => (count === 0 ? 'div' : sum / count))
}

function extreme(name: string, convertOther: ConvertOther, start: number): FunctionDeclaration {
  // The sign of the start value selects the direction: a search from Infinity looks for the
  // minimum, one from -Infinity for the maximum.
  const choose = (found: number, value: number) => (start > 0 ? Math.min(found, value) : Math.max(found, value))
  // Without any number the start value would still be infinite, so the result is 0 instead.
  return runningFunction(name, convertOther, start, choose, (found, count) => (count === 0 ? 0 : found))
}

function countValues(name: string, counts: (value: ValueOperand, isArgument: boolean) => boolean): FunctionDeclaration {
  return {
    name,
    ...manyValues,
    evaluate(args) {
      let count = 0
      for (const argument of args) {
        // Numbers in references are counted without asking `counts`, so a condition passed to this
        // function must accept numbers. Other values, and arguments that aren't references, are
        // tested one by one.
        if (isReference(argument)) {
          const other = (value: ValueOperand) => void (count += Number(counts(value, false)))
          const number = (): undefined => {
            count++
          }
          visitAreaValues<never>(argument, { number, other }, this.leavesOut)
        } else {
          const visit = (value: ValueOperand, source: ValueSource, times: number): void => {
            if (counts(value, source === 'argument')) count += times
          }
          visitArguments([argument], visit, this.leavesOut)
        }
      }
      return new NumberOperand(count)
    },
  }
}

function isCounted(value: ValueOperand, isArgument: boolean): boolean {
  // In cells and arrays just real numbers count. Direct arguments count if they can be converted:
  // `COUNT(1,,"2",TRUE,"a")` is 4, because "a" alone fails.
  if (value.type === OperandType.Number || !isArgument) return value.type === OperandType.Number
  return value.toNumber().type === OperandType.Number
}

/** Returns the variance of a sample or of a whole population, or "div" if there are too few numbers. */
function varianceOf(numbers: ArrayLike<number>, isPopulation: boolean): number | 'div' {
  // `squares` is the sum of squared distances from the mean. For 1, 2, 3, 4 it is 5, which gives 5
  // / 4 = 1.25 for a population and 5 / 3 for a sample. A single number has no sample variance,
  // since the divisor is 0.
  const { count, squares } = momentsOf(numbers)
  const divisor = isPopulation ? count : count - 1
  return divisor > 0 ? squares / divisor : 'div'
}

function deviationOf(numbers: ArrayLike<number>, isPopulation: boolean): number | 'div' {
  const variance = varianceOf(numbers, isPopulation)
  return typeof variance === 'number' ? Math.sqrt(variance) : variance
}

function averageDeviation(numbers: readonly number[]): number | FormulaErrorKind {
  if (numbers.length === 0) return 'div'
  // For 4 and 6 the mean is 5 and both distances are 1, so the result is 1.
  const mean = meanOf(numbers)
  return meanOf(numbers.map(value => Math.abs(value - mean)))
}

/** Returns the geometric mean. Numbers may be negative if the product of all is positive. */
function geometricMean(numbers: readonly number[]): number | FormulaErrorKind {
  if (numbers.length === 0 || numbers.includes(0)) return 'num'
  const product = numbers.reduce((total, value) => total * value, 1)
  // The product is usable if it has neither overflowed nor shrunk to 0: -2 and -8 give 16 and the
  // root 4. Two hundred values of 100 would give Infinity, and as many of 0.01 would give 0. The
  // mean of the logarithms handles these cases.
  if (product !== 0 && Number.isFinite(product)) return product < 0 ? 'num' : product ** (1 / numbers.length)
  // A product that has shrunk to 0 no longer shows by comparison whether it is negative, so the
  // negative factors are counted.
  const isNegative = numbers.filter(value => value < 0).length % 2 === 1
  return isNegative ? 'num' : Math.exp(meanOf(numbers.map(value => Math.log(Math.abs(value)))))
}

function harmonicMean(numbers: readonly number[]): number | FormulaErrorKind {
  if (numbers.includes(0)) return 'num'
  // For 4 and 12 the sum is 1/3, and 2 divided by it is 6. An empty list has the sum 0 and ends as
  // #NUM!, like a negative sum.
  const sum = numbers.reduce((total, value) => total + 1 / value, 0)
  return sum <= 0 ? 'num' : numbers.length / sum
}

function kurtosis(numbers: readonly number[]): number | FormulaErrorKind {
  const { count: n, mean, squares } = momentsOf(numbers)
  // The factor n - 3 below needs at least four numbers, and equal numbers would cause a division
  // by a deviation of 0.
  if (n < 4 || squares === 0) return 'div'
  const deviation = Math.sqrt(squares / (n - 1))
  const fourths = numbers.reduce((total, value) => total + ((value - mean) / deviation) ** 4, 0)
  const excess = (3 * (n - 1) ** 2) / ((n - 2) * (n - 3))
  // For ten numbers, the sum of the fourth powers is multiplied by 110 / 504, and 243 / 56 is
  // subtracted.
  return ((n * (n + 1)) / ((n - 1) * (n - 2) * (n - 3))) * fourths - excess
}

/** Returns the most frequent numbers in ascending order. If no number is repeated, this is an error. */
function modesOf(numbers: readonly number[]): readonly number[] | FormulaErrorKind {
  if (numbers.length === 0) return 'value'
  const counts = new Map<number, number>()
  for (const value of numbers) counts.set(value, (counts.get(value) ?? 0) + 1)
  // Starting at 1 makes a list without repetitions recognizable: the maximum then stays 1.
  let most = 1
  for (const count of counts.values()) most = Math.max(most, count)
  if (most === 1) return 'na'
  // Several numbers can share the highest count: 1, 3, 3, 1, 2 gives 1 and 3. MODE takes the
  // first, so the ascending order decides that its result is 1.
  return [...counts].flatMap(([value, count]) => (count === most ? [value] : [])).sort((a, b) => a - b)
}

function trimmedMean(numbers: readonly number[], share: number): number | FormulaErrorKind {
  // A share of 1 could leave nothing to average: from two numbers, one would be dropped at each
  // end.
  if (share < 0 || share >= 1 || numbers.length === 0) return 'num'
  // The share covers both ends, and half numbers are rounded down. For ten numbers and 0.25, 2.5 /
  // 2 = 1.25 drops one at each end. The noise must go first: 0.58 · 100 is slightly below 58 and
  // would drop 28 at each end instead of 29.
  const dropped = Math.floor(withoutNoise(share * numbers.length) / 2)
  // `toSorted` returns a new list, so the order of the given numbers doesn't change.
  return meanOf(numbers.toSorted((a, b) => a - b).slice(dropped, numbers.length - dropped))
}

const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  average('AVERAGE', onlyArguments),
  average('AVERAGEA', anyValues),
  extreme('MAX', onlyArguments, -Infinity),
  extreme('MAXA', errorsFirst, -Infinity),
  extreme('MIN', onlyArguments, Infinity),
  extreme('MINA', errorsFirst, Infinity),
  countValues('COUNT', isCounted),
  countValues('COUNTA', value => value.type !== OperandType.Empty),
  {
    name: 'COUNTBLANK',
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['reference'],
    evaluate([argument]) {
      if (argument!.type === OperandType.Error) return argument!
      if (isCell(argument!)) return new NumberOperand(Number(argument.toText().value === ''))
      // A single cell has been handled above, so a reference that isn't an area either can't be
      // counted.
      if (!isArea(argument!)) return errorValue('value')
      const blank = argument.countEmptyCells()
      if (blank.type === OperandType.Error) return blank
      let emptyTexts = 0
      visitAreaValues(argument, {
        number: () => undefined,
        other: value => void (emptyTexts += Number(value.value === '')),
      })
      return new NumberOperand(blank.value + emptyTexts)
    },
  },
  listFunction('AVEDEV', deviations, averageDeviation),
  listFunction('DEVSQ', numbersAndTruths, numbers => momentsOf(numbers).squares),
  listFunction('GEOMEAN', numbersAndTexts, geometricMean),
  listFunction('HARMEAN', numbersAndTexts, harmonicMean),
  listFunction('KURT', numbersAndTruths, kurtosis),
  listFunction('SKEW', numbersAndTruths, numbers => skewnessCore(numbers, false)),
  listFunction('SKEW.P', numbersAndTruths, numbers => skewnessCore(numbers, true), newer),
  listFunction('MODE', onlyNumbers, numbers => {
    const modes = modesOf(numbers)
    return typeof modes === 'string' ? modes : modes[0]!
  }),
  listFunction(
    'MODE.MULT',
    onlyNumbers,
    numbers => {
      const modes = modesOf(numbers)
      // Each mode becomes a row of its own, so the result is a column such as {1;3}.
      return typeof modes === 'string' ? modes : new ArrayValue(modes.map(value => [new NumberOperand(value)]))
    },
    { ...newer, givesSeveral: 'always' },
  ),
  listFunction('STDEV', convertedArguments, numbers => deviationOf(numbers, false)),
  listFunction('STDEVP', convertedArguments, numbers => deviationOf(numbers, true)),
  listFunction('VAR', convertedArguments, numbers => varianceOf(numbers, false)),
  listFunction('VARP', convertedArguments, numbers => varianceOf(numbers, true)),
  listFunction('STDEVA', convertedValues, numbers => deviationOf(numbers, false)),
  listFunction('STDEVPA', convertedValues, numbers => deviationOf(numbers, true)),
  listFunction('VARA', convertedValues, numbers => varianceOf(numbers, false)),
  listFunction('VARPA', convertedValues, numbers => varianceOf(numbers, true)),
  scalarFunction('TRIMMEAN', [dataArray, number], (data, share) => numberOrError(trimmedMean(numbersOf(data), share))),
])
