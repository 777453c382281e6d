/** Functions for the depreciation of assets. */
import { SerialDate } from '../../format/numbers/serial-date'
import { errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import { calendarDate } from './date-texts'
import { roundDecimal } from './decimal-rounding'
import { bool, integer, number, optional, orEmpty, type PlainResult, scalarFunction } from './scalar-function'
import { DayCountBasis, yearFraction } from './year-fraction'

const currency = { resultFormat: 7 } as const

/** Returns the depreciation in one period: a fixed share of the remaining value, down to the salvage value. */
function doubleDecliningDepreciation(
  cost: number,
  salvage: number,
  life: number,
  period: number,
  factor: number,
): number {
  const keptShare = Math.max(0, 1 - factor / life)
  const valueAfter = (periods: number) => (periods <= 0 ? cost : cost * keptShare ** periods)
  return Math.max(0, valueAfter(period - 1) - Math.max(salvage, valueAfter(period)))
}

function fixedDeclining(cost: number, salvage: number, life: number, period: number, months: number): PlainResult {
  const isUsable = cost >= 0 && salvage >= 0 && life > 0 && period >= 1 && months >= 1 && months <= 12
  if (!isUsable || period > life + (months < 12 ? 1 : 0)) return errorValue('num')
  if (cost === 0) return 0
  const rate = roundDecimal(1 - (salvage / cost) ** (1 / life), 3)
  const first = (cost * rate * months) / 12
  if (period === 1) return first
  const each = (cost - first) * (1 - rate) ** (period - 2) * rate
  return period > life ? (each * (12 - months)) / 12 : each
}

/** Largest number of periods that are calculated. More of them would block the page for too long. */
const mostPeriods = 100_000

/**
 * Returns the depreciation from `start` to `end`, which may be in the middle of periods. Unless `neverEqual` is true,
 * equal amounts for the remaining periods replace the declining ones as soon as they are larger.
 */
function variableDeclining(
  cost: number,
  salvage: number,
  life: number,
  start: number,
  end: number,
  factor: number,
  neverEqual: boolean,
): PlainResult {
  const isUsable = cost >= 0 && salvage >= 0 && life > 0 && start >= 0 && end >= start && end <= life && factor >= 0
  if (!isUsable || end > mostPeriods) return errorValue('num')
  let rest = cost
  let equal: number | undefined
  let sum = 0
  for (let period = 0; period < end; period++) {
    const declining = Math.min((rest * factor) / life, Math.max(0, rest - salvage))
    const straight = Math.max(0, rest - salvage) / Math.max(life - period, 1)
    if (!neverEqual && equal === undefined && straight > declining) equal = straight
    const lost = equal ?? declining
    rest -= lost
    sum += lost * Math.max(0, Math.min(end, period + 1) - Math.max(start, period))
  }
  return sum
}

/**
 * Returns the length of the incomplete first year as a fraction of a year, or undefined if the arguments are not valid.
 */
function firstYear(purchased: number, firstEnd: number, basis: number): number | undefined {
  if (basis === DayCountBasis.Actual360 || purchased > firstEnd) return undefined
  const share = yearFraction(SerialDate.fromSerial(purchased), SerialDate.fromSerial(firstEnd), basis)
  return share.type === OperandType.Error ? undefined : share.value
}

function linearByYears(
  cost: number,
  purchased: number,
  firstEnd: number,
  salvage: number,
  period: number,
  rate: number,
  basis: number,
): PlainResult {
  const share = firstYear(purchased, firstEnd, basis)
  if (share === undefined || cost <= 0 || salvage < 0 || salvage > cost || period < 0 || rate <= 0)
    return errorValue('num')
  const each = cost * rate
  const first = each * share
  const rest = cost - salvage - first
  const fullPeriods = Math.floor(rest / each)
  if (period === 0) return Math.min(first, cost - salvage)
  if (period <= fullPeriods) return each
  return period === fullPeriods + 1 ? Math.max(0, rest - each * fullPeriods) : 0
}

/**
 * Coefficients of AMORDEGRC by the years of life. A life in none of the rows, such as 4.5 years, gives the #NUM! error.
 */
const lifeCoefficients = [
  { from: 3, to: 4, coefficient: 1.5 },
  { from: 5, to: 6, coefficient: 2 },
  { from: 6, to: Infinity, coefficient: 2.5 },
] as const

function decliningByYears(
  cost: number,
  purchased: number,
  firstEnd: number,
  salvage: number,
  period: number,
  rate: number,
  basis: number,
): PlainResult {
  const share = firstYear(purchased, firstEnd, basis)
  const life = 1 / rate
  const row = lifeCoefficients.find(({ from, to }) => life >= from && life <= to)
  if (share === undefined || !row || cost <= 0 || salvage < 0 || salvage > cost || period < 0) return errorValue('num')
  const raised = rate * row.coefficient
  let value = cost
  let lost = Math.round(share * raised * value)
  let rest = value - lost - salvage
  for (let year = 0; year < period; year++) {
    value -= lost
    lost = Math.round(raised * value)
    rest -= lost
    if (rest < 0) return period - year <= 2 ? Math.round(value * 0.5) : 0
    if (lost === 0 || year > mostPeriods) return 0
  }
  return lost
}

const frenchArguments = [
  ...([number, calendarDate, calendarDate, number, integer, number] as const),
  orEmpty(integer, 0),
] as const

registerFunctions('Financial', [
  scalarFunction('SLN', [number, number, number], (cost, salvage, life) =>
    life === 0 ? errorValue('div') : (cost - salvage) / life,
  ),
  scalarFunction('SYD', [number, number, number, number], (cost, salvage, life, period) =>
    life === 1 || life <= 0 || salvage < 0 || period < 0
      ? errorValue('num')
      : (2 * (cost - salvage) * (life + 1 - period)) / ((life + 1) * life),
  ),
  scalarFunction(
    'DDB',
    [number, number, number, number, orEmpty(number, 2)],
    (cost, salvage, life, period, factor) =>
      cost <= 0 || salvage < 0 || factor <= 0 || life <= 0 || period <= 0 || life < period
        ? errorValue('num')
        : doubleDecliningDepreciation(cost, salvage, life, period, factor),
    currency,
  ),
  scalarFunction('DB', [number, number, number, integer, orEmpty(integer, 12)], fixedDeclining, currency),
  scalarFunction(
    'VDB',
    [number, number, number, number, number, orEmpty(number, 2), optional(bool, false)],
    variableDeclining,
    currency,
  ),
  scalarFunction('AMORLINC', frenchArguments, linearByYears),
  scalarFunction('AMORDEGRC', frenchArguments, decliningByYears),
])
