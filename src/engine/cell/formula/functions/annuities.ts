/** Financial functions for loans and savings with equal payments, and for conversions of interest rates. */
import { errorValue, type FormulaErrorKind } from '../error-value'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { visitArguments } from './argument-values'
import { findRate } from './rate-search'
import {
  integer,
  number,
  numberOrError,
  operand,
  optional,
  orEmpty,
  type PlainResult,
  scalarFunction,
} from './scalar-function'

/** Options of functions whose results have the built-in currency format. */
const currency = { resultFormat: 7 } as const
/** Options of functions whose results have the built-in percentage format. */
const percent = { resultFormat: 9 } as const

/**
 * Returns the final value of paying 1 in every period. `type` is 1 for payments at the beginning of the periods, else
 * 0.
 */
function paymentGrowth(rate: number, periods: number, type: number): number {
  // The formula below divides by the rate, so a rate of 0 would give NaN. Without interest the
  // payments just add up: 12 periods give 12.
  if (rate === 0) return periods
  // The logarithm keeps small rates exact, but doesn't exist for rates of -100 % or less.
  const growth = rate > -1 ? Math.expm1(periods * Math.log1p(rate)) : (1 + rate) ** periods - 1
  // Payments at the beginning earn interest for one more period, which the last factor adds. With
  // a rate of 0.1 and 2 periods, `growth` is 0.21 and the result 2.1, or 2.31 if `type` is 1.
  return (growth / rate) * (1 + rate * type)
}

/**
 * Money received is positive and money paid is negative, so the result has the opposite sign of
 * what was put in. Two payments of -100 at a rate of 0.1 give 210.
 */
function futureValue(rate: number, periods: number, payment: number, present: number, type: number): number {
  return -(present * (1 + rate) ** periods + payment * paymentGrowth(rate, periods, type))
}

/**
 * Solves the equation of `futureValue` for the payment: 1000 over 2 periods at 0.1 gives -1210 /
 * 2.1, about -576.19. The divisor is 0 if there are no periods, so callers must exclude that case.
 */
function payment(rate: number, periods: number, present: number, future: number, type: number): number {
  return -(present * (1 + rate) ** periods + future) / paymentGrowth(rate, periods, type)
}

/** Returns the part of a payment that is interest. */
function interest(
  rate: number,
  period: number,
  periods: number,
  present: number,
  future: number,
  type: number,
): number {
  // The first payment at the beginning of a loan comes before any interest has accrued.
  if (type === 1 && period === 1) return 0
  const each = payment(rate, periods, present, future, type)
  // The balance after the earlier payments, with the sign of a payment. For 1000 over 2 periods at
  // 0.1 it is -1000, then about -523.81, so the interest is -100, then about -52.38.
  const owed = futureValue(rate, period - 1, each, present, type)
  // With payments at the beginning, `owed` already contains the interest of the period before this
  // payment. Dividing by `1 + rate` goes back to the balance on which that interest was charged.
  return type === 1 ? (owed * rate) / (1 + rate) : owed * rate
}

/** Returns the total interest of the periods from `first` to `last`. */
function interestOver(
  rate: number,
  periods: number,
  present: number,
  first: number,
  last: number,
  type: number,
): number {
  const each = payment(rate, periods, present, 0, type)
  // Period 1 has no interest if payments come at the beginning, as in `interest`, so the sum
  // starts at period 2.
  const start = type === 1 ? Math.max(first, 2) : first
  if (last < start) return 0
  const growth = (count: number) => (1 + rate) ** count
  // The sum of the growth of the single periods is a geometric series, which replaces a loop over
  // `interest`. It divides by the rate, so the rate must not be 0. For 1000 over 2 periods at 0.1,
  // `paid` is 0.1 and the result -210 + 57.62, about -152.38.
  const paid = (growth(last) - growth(start - 1)) / rate - (last - start + 1)
  return -present * (growth(last - type) - growth(start - 1 - type)) - each * paid
}

/**
 * `paymentGrowth` multiplies by the type, so other numbers would give a result without meaning
 * instead of an error.
 */
function isPaymentType(type: number): boolean {
  return type === 0 || type === 1
}

function cumulative(isInterest: boolean) {
  return (rate: number, periods: number, present: number, start: number, end: number, type: number): PlainResult => {
    // A rate above 0 keeps `interestOver` from dividing by 0, and the periods must lie within the
    // term of the loan.
    const isUsable = rate > 0 && periods > 0 && present > 0 && start >= 1 && end >= start && end <= periods
    if (!isUsable || !isPaymentType(type)) return errorValue('num')
    const interestSum = interestOver(rate, periods, present, start, end, type)
    // The repaid principal is the sum of the payments less their interest. Over the whole term of
    // the example in `interestOver` it is -1152.38 + 152.38 = -1000.
    return isInterest ? interestSum : payment(rate, periods, present, 0, type) * (end - start + 1) - interestSum
  }
}

function countPeriods(
  rate: number,
  each: number,
  present: number,
  future: number,
  type: number,
): number | FormulaErrorKind {
  if (!isPaymentType(type)) return 'num'
  // Without interest each payment reduces the amount by its full size: 1000 with payments of -100
  // takes 10 periods. Without payments no number of periods fits.
  if (rate === 0) return each === 0 ? 'num' : -(present + future) / each
  const perPeriod = each * (1 + rate * type)
  // Solves the equation of `futureValue` for the periods. Payments of -576.19 on 1000 at 0.1 give
  // log(1.21) / log(1.1) = 2. If a payment of -50 doesn't cover the interest of 100, the logarithm
  // of -1 gives NaN.
  return Math.log((perPeriod - future * rate) / (perPeriod + present * rate)) / Math.log1p(rate)
}

function rateOf(
  periods: number,
  each: number,
  present: number,
  future: number,
  type: number,
  guess: number,
): number | FormulaErrorKind {
  if (periods <= 0 || !isPaymentType(type)) return 'num'
  // The rate can't be isolated in this equation, so it is searched for, starting from `guess`. At
  // the wanted rate the three terms add up to 0. The largest term shows the scale of the sum.
  return findRate(rate => {
    const terms = [present * (1 + rate) ** periods, each * paymentGrowth(rate, periods, type), future]
    return { value: terms[0]! + terms[1]! + terms[2]!, largest: Math.max(...terms.map(Math.abs)) }
  }, guess)
}

/** Converts a price between a decimal number and a fraction notation: with `fraction` 16, 1.02 means 1 and 2/16. */
function convertFraction(
  dollar: number,
  fraction: number,
  convert: (rest: number, parts: number, shift: number) => number,
) {
  if (fraction < 0) return errorValue('num')
  // A `fraction` between 0 and 1 becomes 0 here and gives the #DIV/0! error.
  const parts = Math.floor(fraction)
  if (parts === 0) return errorValue('div')
  const whole = Math.trunc(dollar)
  // The power of ten has as many zeros as the numerator has digits: 16 parts give 100. So 1.02
  // becomes 1 + 0.02 / 16 * 100 = 1.125, and the other direction turns 1.125 back into 1.02.
  return whole + convert(dollar - whole, parts, 10 ** Math.ceil(Math.log10(parts)))
}

function growBySchedule(principal: number, schedule: Operand): PlainResult {
  let result = principal
  const error = visitArguments([schedule], value => {
    const rate = value.toNumber()
    // Any value that can't be read as a number gives #VALUE!, even if it is a different error. The
    // returned error also ends the visit.
    if (rate.type === OperandType.Error) return errorValue('value')
    // Rates are compounded in the order of the visit: 100 with 0.1 and 0.2 becomes 132. Empty
    // cells are skipped and change nothing.
    result *= 1 + rate.value
    return undefined
  })
  return error ?? result
}

/**
 * 0 means no starting or final amount, and as a payment type it means payments at the end of the
 * periods.
 */
const none = optional(number, 0)

registerFunctions('Financial', [
  scalarFunction('FV', [number, number, number, none, none], (rate, periods, each, present, type) =>
    isPaymentType(type) ? futureValue(rate, periods, each, present, type) : errorValue('num'),
  ),
  scalarFunction('PV', [number, number, number, none, none], (rate, periods, each, future, type) => {
    if (!isPaymentType(type)) return errorValue('num')
    // Solves the equation of `futureValue` for the present value: payments of -576.19 over 2
    // periods at 0.1 give 1210 / 1.21 = 1000.
    return -(future + each * paymentGrowth(rate, periods, type)) / (1 + rate) ** periods
  }),
  scalarFunction(
    'PMT',
    [number, number, number, none, none],
    (rate, periods, present, future, type) =>
      periods === 0 || !isPaymentType(type) ? errorValue('num') : payment(rate, periods, present, future, type),
    currency,
  ),
  scalarFunction(
    'IPMT',
    [number, number, number, number, none, none],
    (rate, period, periods, present, future, type) =>
      period < 1 || period > periods || !isPaymentType(type)
        ? errorValue('num')
        : interest(rate, period, periods, present, future, type),
    currency,
  ),
  scalarFunction(
    'PPMT',
    [number, number, number, number, none, none],
    (rate, period, periods, present, future, type) =>
      period < 1 || period > periods || !isPaymentType(type)
        ? errorValue('num')
        : payment(rate, periods, present, future, type) - interest(rate, period, periods, present, future, type),
    currency,
  ),
  scalarFunction('CUMIPMT', [number, number, number, integer, integer, number], cumulative(true)),
  scalarFunction('CUMPRINC', [number, number, number, integer, integer, number], cumulative(false)),
  scalarFunction('NPER', [number, number, number, none, none], (rate, each, present, future, type) =>
    numberOrError(countPeriods(rate, each, present, future, type)),
  ),
  scalarFunction(
    'RATE',
    [number, number, number, none, none, orEmpty(number, 0.1)],
    (periods, each, present, future, type, guess) => numberOrError(rateOf(periods, each, present, future, type, guess)),
    percent,
  ),
  scalarFunction('ISPMT', [number, number, number, number], (rate, period, periods, present) =>
    periods === 0 ? errorValue('div') : present * rate * (period / periods - 1),
  ),
  scalarFunction('EFFECT', [number, number], (nominal, count) => {
    const periods = Math.floor(count)
    // Compounds the nominal rate in equal parts: 0.12 in 12 periods gives 1.01 ** 12 - 1, about
    // 0.1268. NOMINAL below does the reverse.
    return nominal <= 0 || periods < 1 ? errorValue('num') : (1 + nominal / periods) ** periods - 1
  }),
  scalarFunction('NOMINAL', [number, number], (effective, count) => {
    const periods = Math.floor(count)
    return effective <= 0 || periods < 1 ? errorValue('num') : ((effective + 1) ** (1 / periods) - 1) * periods
  }),
  scalarFunction(
    'PDURATION',
    [number, number, number],
    (rate, present, future) =>
      rate <= 0 || present <= 0 || future <= 0
        ? errorValue('num')
        : (Math.log(future) - Math.log(present)) / Math.log1p(rate),
    { isNewer: true },
  ),
  scalarFunction(
    'RRI',
    [number, number, number],
    (periods, present, future) =>
      periods <= 0 || present === 0 ? errorValue('num') : (future / present) ** (1 / periods) - 1,
    { isNewer: true },
  ),
  scalarFunction('FVSCHEDULE', [number, operand], growBySchedule),
  scalarFunction('DOLLARDE', [number, number], (dollar, fraction) =>
    convertFraction(dollar, fraction, (rest, parts, shift) => (rest / parts) * shift),
  ),
  scalarFunction('DOLLARFR', [number, number], (dollar, fraction) =>
    convertFraction(dollar, fraction, (rest, parts, shift) => (rest * parts) / shift),
  ),
])
