/** Functions for the present value and the interest rate of payments of different sizes. */
import { checkTime } from '../calculation-budget'
import { type ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace } from '../formula-function'
import { isArea } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'
import { visitArguments } from './argument-values'
import { findRate } from './rate-search'
import { number, numberOrError, operand, orEmpty, type PlainResult, scalarFunction } from './scalar-function'

/** Returns the net present value of the payments. Ignored values don't count as a period. */
function presentValue([rateArgument, ...args]: readonly Operand[], place: FormulaPlace): ValueOperand {
  const rate = number.read(rateArgument!, place)
  if (typeof rate !== 'number') return rate
  // A rate of -1 would make each divisor 0.
  if (rate === -1) return errorValue('div')
  let sum = 0
  let period = 0
  // The period is raised before it is used, so even the first payment is discounted once. With a
  // rate of 0.1, payments of 110 and 121 give 110 / 1.1 + 121 / 1.21 = 200. The count runs on
  // across all arguments.
  const use = (value: number): undefined => {
    sum += value / (1 + rate) ** ++period
  }
  for (const argument of args) {
    if (isArea(argument)) visitAreaValues(argument, { number: use })
    else if (argument.type === OperandType.Array) {
      argument.visitElements(element => (element.type === OperandType.Number ? use(element.value) : undefined))
    } else {
      // A value given directly is converted, so a text that reads as a number counts here, whereas
      // elements of an array must already be numbers.
      const value = argument.toNumber()
      if (value.type === OperandType.Number) use(value.value)
    }
  }
  return numberOrError(sum)
}

/** Returns the numbers of the argument, or its first error. Texts, booleans and empty cells are ignored. */
function flowsOf(argument: Operand): readonly number[] | ErrorValue {
  const flows: number[] = []
  // An error handed back by the callback becomes the result of the whole function and replaces the
  // numbers collected so far.
  const error = visitArguments([argument], value => {
    if (value.type === OperandType.Error) return value
    if (value.type === OperandType.Number) flows.push(value.value)
    return undefined
  })
  return error ?? flows
}

/**
 * Zeros count for neither sign, and an empty list has none.
 */
function hasBothSigns(flows: readonly number[]): boolean {
  return flows.some(flow => flow > 0) && flows.some(flow => flow < 0)
}

/**
 * Returns the interest rate at which the present values of all payments add up to 0. `periods` tells when each payment
 * is made.
 */
function innerRate(flows: readonly number[], periods: readonly number[], guess: number): PlainResult {
  // Above a rate of -1, payments of a single sign have present values of that sign too, so their
  // sum can't reach 0 and a search would be pointless.
  if (!hasBothSigns(flows)) return errorValue('num')
  return numberOrError(
    findRate(rate => {
      // Each trial rate goes through all payments, so the time is checked once per trial.
      checkTime()
      let value = 0
      let largest = 0
      for (const [i, flow] of flows.entries()) {
        // Needs a period for each payment. IRR derives the periods from the payments, and
        // `datedFlows` compares the lengths.
        const term = flow / (1 + rate) ** periods[i]!
        value += term
        largest = Math.max(largest, Math.abs(term))
      }
      // For payments of -100 and 110 in periods 0 and 1, a rate of 0.1 gives the sum 0 and the
      // largest term 100. The largest term shows the size of the amounts that cancel out.
      return { value, largest }
    }, guess),
  )
}

/**
 * Moves all income to the last period at one rate and all expenses to the first period at the
 * other, then finds the constant growth between the two totals. For -100, 0 and 121 with both
 * rates 0.1, the totals are 121 and -100, and 1.21 ** (1 / 2) - 1 is 0.1.
 */
function modifiedRate(argument: Operand, financeRate: number, reinvestRate: number): PlainResult {
  const flows = flowsOf(argument)
  // Only an error has the property `kind`; a list of numbers doesn't.
  if ('kind' in flows) return flows
  // Both signs imply at least two payments, so `last` is at least 1 and the root below is defined.
  if (!hasBothSigns(flows) || financeRate === -1 || reinvestRate === -1) return errorValue('div')
  const last = flows.length - 1
  let [earned, spent] = [0, 0]
  for (const [i, flow] of flows.entries()) {
    if (flow > 0) earned += flow * (1 + reinvestRate) ** (last - i)
    else spent += flow / (1 + financeRate) ** i
  }
  return (earned / -spent) ** (1 / last) - 1
}

/**
 * A fixed length, so a span that includes a leap day is slightly longer than a year.
 */
const daysInYear = 365

/**
 * Both lists have the same length, and equal indexes belong to the same payment.
 */
interface DatedFlows {
  readonly flows: readonly number[]
  /** Years between the first payment and each payment. */
  readonly years: readonly number[]
}

function datedFlows(values: Operand, dates: Operand): DatedFlows | ErrorValue {
  const flows = flowsOf(values)
  if ('kind' in flows) return flows
  const days = flowsOf(dates)
  if ('kind' in days) return days
  // The fallback only keeps the calculation defined for an empty list, which the next check
  // rejects.
  const first = Math.floor(days[0] ?? 0)
  // The first date is the origin of time, so no other date may precede it. The later ones can be
  // in any order.
  if (flows.length === 0 || flows.length !== days.length || days.some(day => day < 0 || Math.floor(day) < first)) {
    return errorValue('num')
  }
  // Times of day are dropped. The days 45000 and 45365.5 give 0 and 1 years.
  return { flows, years: days.map(day => (Math.floor(day) - first) / daysInYear) }
}

const percent = { resultFormat: 9 } as const

registerFunctions('Financial', [
  { name: 'NPV', minArguments: 2, maxArguments: 255, argumentKinds: ['any', 'array'], evaluate: presentValue },
  scalarFunction(
    'IRR',
    [operand, orEmpty(number, 0.1)],
    (values, guess) => {
      // Periods are numbered after ignored values are dropped, and they start at 0, so the first
      // payment isn't discounted here, unlike in NPV.
      const flows = flowsOf(values)
      return 'kind' in flows
        ? flows
        : innerRate(
            flows,
            flows.map((_flow, i) => i),
            guess,
          )
    },
    percent,
  ),
  scalarFunction('MIRR', [operand, number, number], modifiedRate, percent),
  scalarFunction('XNPV', [number, operand, operand], (rate, values, dates) => {
    const dated = datedFlows(values, dates)
    if ('kind' in dated) return dated
    // The years are usually fractions, and a negative base with a fractional exponent would give
    // NaN. At -1 the divisor of later payments would be 0.
    if (rate <= -1) return errorValue('num')
    return dated.flows.reduce((sum, flow, i) => sum + flow / (1 + rate) ** dated.years[i]!, 0)
  }),
  scalarFunction('XIRR', [operand, operand, orEmpty(number, 0.1)], (values, dates, guess) => {
    const dated = datedFlows(values, dates)
    return 'kind' in dated ? dated : innerRate(dated.flows, dated.years, guess)
  }),
])
