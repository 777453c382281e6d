/** Functions for prices, yields and accrued interest of securities. */
import { isOnCalendar, SerialDate } from '../../format/numbers/serial-date'
import { days360Count } from '../day-count-360'
import { errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import {
  type CouponFrequency,
  couponCount,
  couponDaysBeforeSettlement,
  couponDaysInPeriod,
  isCouponFrequency,
  nextCouponDate,
  periodsBetween,
  previousCouponDate,
} from './coupon-schedule'
import { findRate } from './rate-search'
import {
  bool,
  number,
  numberOrError,
  only,
  optional,
  orEmpty,
  type PlainResult,
  scalarFunction,
  type ArgumentReader,
} from './scalar-function'
import { calendarDayOf, dayCountByBasis, DayCountBasis, yearFraction } from './year-fraction'

/**
 * Rounds a number down, so 2.9 becomes 2 and -0.5 becomes -1. A result of `number` that is not a
 * number passes through unchanged, so the readers built on this one keep its errors.
 */
const floored: ArgumentReader<number> = {
  kind: 'number',
  read(operand, place) {
    const value = number.read(operand, place)
    return typeof value === 'number' ? Math.floor(value) : value
  },
}

/**
 * The range test sees the rounded serial: 1.9 counts as day 1, but 0.9 is rounded to 0 and
 * refused.
 */
const serialDay = only(floored, (serial): serial is number => serial >= 1 && isOnCalendar(serial))
/**
 * Turns a checked serial into a date. `SerialDate.fromSerial` gets only whole serials from 1
 * upwards that are on the calendar, because `serialDay` has run before.
 */
const day: ArgumentReader<SerialDate> = {
  kind: 'number',
  read(operand, place) {
    const serial = serialDay.read(operand, place)
    return typeof serial === 'number' ? SerialDate.fromSerial(serial) : serial
  },
}
/** Reads a date that may also be day 0. */
const dayOrZero: ArgumentReader<SerialDate> = {
  kind: 'number',
  // The comparison uses the number before rounding. Exactly 0 gives day 0, while 0.5 goes on to
  // `day`, is rounded down to 0 there and fails the test.
  read: (operand, place) => (number.read(operand, place) === 0 ? SerialDate.fromSerial(0) : day.read(operand, place)),
}
/**
 * The fraction is dropped before the check, so 2.7 is checked as 2.
 */
const frequency = only(floored, isCouponFrequency)
/**
 * Rounding comes first here too: 4.9 is basis 4, but -0.1 becomes -1 and is out of range. An empty
 * argument stands for the American 360-day basis.
 */
const basis = orEmpty(
  only(floored, (value): value is DayCountBasis => value >= 0 && value <= 4),
  DayCountBasis.American360,
)
/**
 * Used for amounts that the calculations divide by. Rates and yields that may be 0 use
 * `notNegative` instead. Neither of them rounds.
 */
const positive = only(number, (value): value is number => value > 0)
const notNegative = only(number, (value): value is number => value >= 0)

/**
 * Tells whether the dates are strictly ascending, so two equal dates fail. Comparing neighbours is
 * enough, because a date after its predecessor is also after all the earlier ones.
 */
function isBefore(...dates: readonly SerialDate[]): boolean {
  return dates.every((date, i) => i === 0 || dates[i - 1]!.toSerial() < date.toSerial())
}

/** Wraps a calculation that needs settlement before maturity. Otherwise the result is the #NUM! error. */
function ordered<Args extends readonly unknown[]>(
  compute: (settlement: SerialDate, maturity: SerialDate, ...args: Args) => PlainResult,
) {
  // Equal dates give the error too, so `compute` never runs for a settlement on the day of
  // maturity. The remaining arguments are handed on in the order of the readers.
  return (settlement: SerialDate, maturity: SerialDate, ...args: Args): PlainResult =>
    isBefore(settlement, maturity) ? compute(settlement, maturity, ...args) : errorValue('num')
}

/**
 * The common shape of the schedule calculations. Those that don't depend on the basis, such as
 * `couponCount`, still fit, because a function may take fewer parameters than its type lists.
 */
type CouponFunction = (
  settlement: SerialDate,
  maturity: SerialDate,
  frequency: CouponFrequency,
  basis: DayCountBasis,
) => number

/**
 * `settlement` is the reader for the first argument, not a date. Maturity is read with `day` in
 * any case, so it is at least day 1 even where settlement may be day 0.
 */
function couponFunction(name: string, compute: CouponFunction, settlement = day): FunctionDeclaration {
  return scalarFunction(name, [settlement, day, frequency, basis], ordered(compute))
}

/**
 * Kept apart from the registration below, which spreads this declaration and puts a test for empty
 * arguments in front of its `evaluate`.
 */
const nextCoupon = couponFunction(
  'COUPNCD',
  (settlement, maturity, count) => nextCouponDate(settlement, maturity, count).toSerial(),
  dayOrZero,
)

/** Returns the price for a face value of 100. */
function bondPrice(
  settlement: SerialDate,
  maturity: SerialDate,
  rate: number,
  yieldRate: number,
  redemption: number,
  count: CouponFrequency,
  dayBasis: number,
): number {
  const period = couponDaysInPeriod(settlement, maturity, count, dayBasis)
  const coupons = couponCount(settlement, maturity, count)
  // The share of the current coupon period that is over at settlement. With 45 of 180 days gone it
  // is 0.25, and `rest` is 0.75.
  const passed = couponDaysBeforeSettlement(settlement, maturity, count, dayBasis) / period
  const rest = 1 - passed
  // The amount of one coupon for a face value of 100: a rate of 0.06 with two coupons a year gives
  // 3.
  const coupon = (100 * rate) / count
  const growth = 1 + yieldRate / count
  // With a single coupon left, the discount is linear in time and not a power. With redemption
  // 100, coupon 3, half a period left and a yield of 0.06 paid twice a year, this is 103 / 1.015 -
  // 1.5, about 99.98.
  if (coupons === 1) return (redemption + coupon) / (1 + rest * (growth - 1)) - coupon * passed
  // The redemption is due together with the last coupon, `coupons - 1 + rest` periods after
  // settlement. The part of the current coupon earned before settlement is deducted, as the price
  // excludes it.
  let price = redemption / growth ** (coupons - 1 + rest) - coupon * passed
  // `k` starts at 0 because the next coupon is only `rest` periods away. The last pass has the
  // same exponent as the redemption above.
  for (let k = 0; k < coupons; k++) price += coupon / growth ** (k + rest)
  return price
}

/** Returns the Macaulay duration in years. */
function bondDuration(
  settlement: SerialDate,
  maturity: SerialDate,
  rate: number,
  yieldRate: number,
  count: CouponFrequency,
  dayBasis: number,
): number {
  const period = couponDaysInPeriod(settlement, maturity, count, dayBasis)
  const coupons = couponCount(settlement, maturity, count)
  // Negative, so that coupon `k` is due `k + offset` periods after settlement. With a quarter of
  // the period gone the offset is -0.25 and the first coupon is due after 0.75 periods.
  const offset = -couponDaysBeforeSettlement(settlement, maturity, count, dayBasis) / period
  const growth = 1 + yieldRate / count
  const coupon = (100 * rate) / count
  // Periods from settlement to maturity, which is also when the last coupon of the loop is due.
  const end = offset + coupons
  // `weighted` sums present values times their due times, and `total` sums the present values
  // alone. Both start with the redemption of 100, so at a rate of 0 the loop adds nothing and the
  // result is `end / count`.
  let weighted = (100 * end) / growth ** end
  let total = 100 / growth ** end
  for (let k = 1; k <= coupons; k++) {
    const value = coupon / growth ** (k + offset)
    weighted += (k + offset) * value
    total += value
  }
  // The quotient is a mean time in coupon periods. Dividing by the frequency makes it years: 7
  // periods at two coupons a year are 3.5 years.
  return weighted / total / count
}

/** Returns the price of a security whose first coupon period is longer or shorter than the others. */
function oddFirstPrice(
  [settlement, maturity, issue, first]: readonly [SerialDate, SerialDate, SerialDate, SerialDate],
  rate: number,
  yieldRate: number,
  redemption: number,
  count: CouponFrequency,
  dayBasis: number,
): number {
  // Every length in this function is measured with the same first coupon date, frequency and
  // basis, so the results can be combined as exponents and as shares of a coupon.
  const between = (from: SerialDate, to: SerialDate) => periodsBetween(from, to, first, count, dayBasis)
  const coupon = (100 * rate) / count
  const growth = 1 + yieldRate / count
  const wait = between(settlement, first)
  // Counts the coupons after the first one. The first is left out because its amount differs.
  const later = couponCount(first, maturity, count)
  // The first coupon is in proportion to the length of its period: if issue to first coupon is 1.5
  // periods, a regular coupon of 3 becomes 4.5. It is discounted over `wait` only, the redemption
  // over all periods up to maturity.
  let price = redemption / growth ** (wait + later) + (coupon * between(issue, first)) / growth ** wait
  // Starts at 1, since the coupon at `wait` itself has been added above.
  for (let k = 1; k <= later; k++) price += coupon / growth ** (wait + k)
  // Deducts the interest earned from issue to settlement, which may cover more than one period if
  // the first period is long.
  return price - coupon * between(issue, settlement)
}

/** Returns the yield at which `priceAt` returns `price`. */
function yieldFor(price: number, priceAt: (yieldRate: number) => number, count: CouponFrequency): PlainResult {
  // The search varies the rate of one period, because the growth in a period can't be negative.
  const found = findRate(rate => {
    // `priceAt` expects a yearly yield and divides it by the frequency itself, so the periodic
    // rate is scaled up first: 0.02 a quarter is passed as 0.08.
    const reached = priceAt(rate * count)
    // `value` is 0 at the yield looked for. `price` needs no `Math.abs`, because both callers read
    // it with `positive`.
    return { value: reached - price, largest: Math.max(Math.abs(reached), price) }
  }, 0.05 / count)
  // Only a number is converted back to a yearly yield. Any other outcome of the search goes to
  // `numberOrError` as it is.
  return numberOrError(typeof found === 'number' ? found * count : found)
}

/**
 * How settlement divides the time between the last interest date and maturity. ODDLPRICE and
 * ODDLYIELD both calculate from these three lengths, which keeps them inverse to each other.
 */
interface LastPeriod {
  /** Length of the last period, in coupon periods. */
  readonly whole: number
  /** Coupon periods from the last interest date to settlement. */
  readonly passed: number
  /** Coupon periods from settlement to maturity. */
  readonly rest: number
}

function lastPeriod(
  settlement: SerialDate,
  maturity: SerialDate,
  last: SerialDate,
  count: CouponFrequency,
  dayBasis: number,
): LastPeriod {
  const between = (from: SerialDate, to: SerialDate) => periodsBetween(from, to, last, count, dayBasis)
  return { whole: between(last, maturity), passed: between(last, settlement), rest: between(settlement, maturity) }
}

/**
 * An error becomes NaN, which spreads through the arithmetic of the callers, so their formulas can
 * use the time as a plain number.
 */
function years(from: SerialDate, to: SerialDate, dayBasis: number): number {
  const fraction = yearFraction(from, to, dayBasis)
  return fraction.type === OperandType.Error ? NaN : fraction.value
}

/**
 * Declares a function for securities that pay once, at maturity. Its arguments are two dates, two amounts or rates, and
 * the day count basis.
 */
function simpleSecurity(
  name: string,
  compute: (first: number, second: number, time: number) => number,
): FunctionDeclaration {
  // Both amounts are read with `positive`, so the formulas may divide by either one. A discount or
  // rate of 0 is refused as well.
  return scalarFunction(
    name,
    [day, day, positive, positive, basis],
    ordered((settlement: SerialDate, maturity: SerialDate, first: number, second: number, dayBasis: number) =>
      compute(first, second, years(settlement, maturity, dayBasis)),
    ),
  )
}

/** Declares a function for securities that pay all their interest at maturity. Amounts are for a face value of 100. */
function atMaturity(
  name: string,
  compute: (rate: number, other: number, total: number, passed: number, rest: number) => number,
): FunctionDeclaration {
  return scalarFunction(
    name,
    [day, day, day, notNegative, notNegative, basis],
    (settlement, maturity, issue, rate, other, dayBasis) => {
      // The arguments arrive as settlement, maturity, issue, but in time the issue comes first.
      // `ordered` compares only two dates, so the test is made here.
      if (!isBefore(issue, settlement, maturity)) return errorValue('num')
      // Measured by a call of its own and not as the sum of the two parts, because year fractions
      // need not add up in every day count basis.
      const total = years(issue, maturity, dayBasis)
      return compute(rate, other, total, years(issue, settlement, dayBasis), years(settlement, maturity, dayBasis))
    },
  )
}

function accruedInterest(
  issue: SerialDate,
  first: SerialDate,
  settlement: SerialDate,
  rate: number,
  par: number,
  count: CouponFrequency,
  dayBasis: number,
  fromIssue: boolean,
): PlainResult {
  if (!isBefore(issue, settlement)) return errorValue('num')
  // Interest runs from the issue if that is asked for, or if settlement is not after the first
  // interest date. Otherwise only the time since the first interest date counts.
  const start = fromIssue || !isBefore(first, settlement) ? issue : first
  // A par of 1000 at 0.06 with two coupons a year earns 30 a period, so 1.5 periods give 45.
  return ((par * rate) / count) * periodsBetween(start, settlement, first, count, dayBasis)
}

/** Declares a function for treasury bills, which run for one year at most. */
function bill(
  name: string,
  compute: (rate: number, days: number, settlement: SerialDate, maturity: SerialDate) => PlainResult,
  options = {},
): FunctionDeclaration {
  return scalarFunction(
    name,
    [day, day, positive],
    ordered((settlement: SerialDate, maturity: SerialDate, rate: number) => {
      // The bill functions have no basis argument, so the basis is fixed here.
      const days = dayCountByBasis(settlement, maturity, DayCountBasis.ActualActual)
      // A maturity exactly one year after settlement is still accepted. One day later gives the
      // error.
      return isBefore(settlement.addYears(1), maturity)
        ? errorValue('num')
        : compute(rate, Number(days.value), settlement, maturity)
    }),
    options,
  )
}

// The readers stand in argument order and their results reach the calculation in that order, so a
// change to one list needs the same change in the other.
registerFunctions('Financial', [
  couponFunction('COUPDAYBS', couponDaysBeforeSettlement),
  couponFunction('COUPDAYS', couponDaysInPeriod),
  couponFunction('COUPDAYSNC', (settlement, maturity, count, dayBasis) => {
    // In the 360-day bases the days to the next coupon are what is left of the period, for example
    // 180 - 45 = 135. This makes COUPDAYBS and COUPDAYSNC add up to COUPDAYS.
    if (dayBasis === DayCountBasis.American360 || dayBasis === DayCountBasis.European360) {
      return (
        couponDaysInPeriod(settlement, maturity, count, dayBasis) -
        couponDaysBeforeSettlement(settlement, maturity, count, dayBasis)
      )
    }
    return nextCouponDate(settlement, maturity, count).toSerial() - settlement.toSerial()
  }),
  {
    ...nextCoupon,
    // Tests the raw operands before they are read. An empty settlement, maturity or frequency
    // gives #N/A, while an empty basis is let through because it has a default. The property must
    // follow the spread to replace the original `evaluate`.
    evaluate: (args, place) =>
      args.slice(0, 3).some(({ type }) => type === OperandType.Empty)
        ? errorValue('na')
        : nextCoupon.evaluate(args, place),
  },
  couponFunction('COUPNUM', couponCount),
  couponFunction('COUPPCD', (settlement, maturity, count) =>
    previousCouponDate(settlement, maturity, count).toSerial(),
  ),
  scalarFunction('PRICE', [day, day, notNegative, notNegative, positive, frequency, basis], ordered(bondPrice)),
  scalarFunction(
    'YIELD',
    [day, day, notNegative, positive, positive, frequency, basis],
    ordered(
      (
        settlement: SerialDate,
        maturity: SerialDate,
        rate: number,
        price: number,
        redemption: number,
        count: CouponFrequency,
        dayBasis: number,
      ) => yieldFor(price, rateAt => bondPrice(settlement, maturity, rate, rateAt, redemption, count, dayBasis), count),
    ),
  ),
  scalarFunction('DURATION', [day, day, notNegative, notNegative, frequency, basis], ordered(bondDuration)),
  scalarFunction(
    'MDURATION',
    [day, day, notNegative, notNegative, frequency, basis],
    ordered(
      (
        settlement: SerialDate,
        maturity: SerialDate,
        rate: number,
        yieldRate: number,
        count: CouponFrequency,
        dayBasis: number,
      ) => bondDuration(settlement, maturity, rate, yieldRate, count, dayBasis) / (1 + yieldRate / count),
    ),
  ),
  scalarFunction(
    'ODDFPRICE',
    [day, day, day, day, notNegative, notNegative, positive, frequency, basis],
    (settlement, maturity, issue, first, ...terms) =>
      isBefore(issue, settlement, first, maturity)
        ? oddFirstPrice([settlement, maturity, issue, first], ...terms)
        : errorValue('num'),
  ),
  scalarFunction(
    'ODDFYIELD',
    [day, day, day, day, notNegative, positive, positive, frequency, basis],
    (settlement, maturity, issue, first, rate, price, redemption, count, dayBasis) => {
      if (!isBefore(issue, settlement, first, maturity)) return errorValue('num')
      // The order is the one `oddFirstPrice` takes apart, not the order in time. `as const` keeps
      // the four dates a tuple.
      const dates = [settlement, maturity, issue, first] as const
      return yieldFor(price, rateAt => oddFirstPrice(dates, rate, rateAt, redemption, count, dayBasis), count)
    },
  ),
  scalarFunction(
    'ODDLPRICE',
    [day, day, day, notNegative, notNegative, positive, frequency, basis],
    (settlement, maturity, last, rate, yieldRate, redemption, count, dayBasis) => {
      // Settlement must lie inside the last period, so no regular coupon remains and the formula
      // below needs no loop.
      if (!isBefore(last, settlement, maturity)) return errorValue('num')
      const { whole, passed, rest } = lastPeriod(settlement, maturity, last, count, dayBasis)
      const coupon = (100 * rate) / count
      // Discounts linearly over the rest of the period. With lengths 1, 0.4 and 0.6, a rate of
      // 0.06, a yield of 0.05, two coupons a year and redemption 100, it is 103 / 1.015 - 1.2,
      // about 100.28.
      return (redemption + whole * coupon) / (1 + (rest * yieldRate) / count) - passed * coupon
    },
  ),
  scalarFunction(
    'ODDLYIELD',
    [day, day, day, notNegative, positive, positive, frequency, basis],
    (settlement, maturity, last, rate, price, redemption, count, dayBasis) => {
      if (!isBefore(last, settlement, maturity)) return errorValue('num')
      const { whole, passed, rest } = lastPeriod(settlement, maturity, last, count, dayBasis)
      const coupon = (100 * rate) / count
      const paid = price + passed * coupon
      // Solves the ODDLPRICE formula for the yield, which works without a search because the yield
      // occurs there only once. A price of 100.28 with the values of that example leads back to
      // about 0.05.
      return ((redemption + whole * coupon - paid) / paid) * (count / rest)
    },
  ),
  scalarFunction(
    'ACCRINT',
    [day, day, day, positive, orEmpty(positive, 1000), frequency, basis, optional(bool, true)],
    accruedInterest,
    { minArguments: 6 },
  ),
  scalarFunction(
    'ACCRINTM',
    [day, day, positive, orEmpty(positive, 1000), basis],
    (issue, settlement, rate, par, dayBasis) =>
      isBefore(issue, settlement) ? par * rate * years(issue, settlement, dayBasis) : errorValue('num'),
  ),
  simpleSecurity('DISC', (price, redemption, time) => (redemption - price) / redemption / time),
  simpleSecurity('INTRATE', (investment, redemption, time) => (redemption - investment) / investment / time),
  simpleSecurity('RECEIVED', (investment, discount, time) => investment / (1 - discount * time)),
  simpleSecurity('PRICEDISC', (discount, redemption, time) => redemption * (1 - discount * time)),
  simpleSecurity('YIELDDISC', (price, redemption, time) => (redemption / price - 1) / time),
  atMaturity(
    'PRICEMAT',
    (rate, yieldRate, total, passed, rest) => (100 + 100 * rate * total) / (1 + yieldRate * rest) - 100 * rate * passed,
  ),
  atMaturity('YIELDMAT', (rate, price, total, passed, rest) => {
    // Works with a face value of 1, hence the division by 100. The interest earned before
    // settlement is added, because the buyer pays it on top of the price.
    const paid = price / 100 + passed * rate
    // The PRICEMAT formula solved for the yield, so both must change together.
    return (1 + total * rate - paid) / paid / rest
  }),
  bill(
    'TBILLEQ',
    (discount, _days, settlement, maturity) => {
      // This function ignores the day count that `bill` supplies and makes its own 360-day count
      // up to the day after maturity.
      const days = days360Count(calendarDayOf(settlement), calendarDayOf(maturity.addDays(1)), true)
      // A discount of 0.05 over 180 days gives 18.25 / 351, about 0.052.
      return days > 360 ? errorValue('num') : (365 * discount) / (360 - discount * days)
    },
    { resultFormat: 9 },
  ),
  bill('TBILLPRICE', (discount, days) => 100 * (1 - (discount * days) / 360)),
  bill('TBILLYIELD', (price, days) => ((100 - price) / price) * (360 / days)),
])
