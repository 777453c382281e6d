/**
 * Dates on which a security pays interest. Each date is counted back from the last one, independently of the others.
 */
import { SerialDate } from '../../format/numbers/serial-date'
import { days360Count } from '../day-count-360'
import { isMonthEnd, monthEnd, shiftMonths } from './month-steps'
import { calendarDayOf, DayCountBasis } from './year-fraction'

/** Number of interest payments in a year. */
export type CouponFrequency = 1 | 2 | 4

export function isCouponFrequency(value: number): value is CouponFrequency {
  return value === 1 || value === 2 || value === 4
}

/** Returns the date that is `periods` coupon periods before `last`. The end of a month stays the end of a month. */
function couponDate(last: SerialDate, periods: number, frequency: CouponFrequency): SerialDate {
  const months = (-periods * 12) / frequency
  return isMonthEnd(last) ? monthEnd(last, months) : shiftMonths(last, months)
}

/** Returns the number of coupons that are paid after settlement, up to maturity. */
export function couponCount(settlement: SerialDate, maturity: SerialDate, frequency: CouponFrequency): number {
  const months = 12 * (maturity.year - settlement.year) + maturity.month - settlement.month
  // This count is one too high if its earliest coupon is paid on or before the settlement date.
  const count = Math.floor((months * frequency) / 12) + 1
  return couponDate(maturity, count - 1, frequency).toSerial() <= settlement.toSerial() ? count - 1 : count
}

export function nextCouponDate(settlement: SerialDate, maturity: SerialDate, frequency: CouponFrequency): SerialDate {
  return couponDate(maturity, couponCount(settlement, maturity, frequency) - 1, frequency)
}

/** Returns the last coupon date that is not after settlement. */
export function previousCouponDate(
  settlement: SerialDate,
  maturity: SerialDate,
  frequency: CouponFrequency,
): SerialDate {
  return couponDate(maturity, couponCount(settlement, maturity, frequency), frequency)
}

function days(from: SerialDate, to: SerialDate, basis: number): number {
  const isAmerican = basis === DayCountBasis.American360
  return isAmerican || basis === DayCountBasis.European360
    ? days360Count(calendarDayOf(from), calendarDayOf(to), isAmerican)
    : to.toSerial() - from.toSerial()
}

export function couponDaysInPeriod(
  settlement: SerialDate,
  maturity: SerialDate,
  frequency: CouponFrequency,
  basis: number,
): number {
  if (basis === DayCountBasis.Actual365) return 365 / frequency
  if (basis !== DayCountBasis.ActualActual) return 360 / frequency
  const count = couponCount(settlement, maturity, frequency)
  const [start, end] = [count, count - 1].map(periods => couponDate(maturity, periods, frequency).toSerial())
  return end! - start!
}

export function couponDaysBeforeSettlement(
  settlement: SerialDate,
  maturity: SerialDate,
  frequency: CouponFrequency,
  basis: number,
): number {
  return days(previousCouponDate(settlement, maturity, frequency), settlement, basis)
}

/** Returns the time between two dates in coupon periods. `coupon` is any date of the schedule. */
export function periodsBetween(
  from: SerialDate,
  to: SerialDate,
  coupon: SerialDate,
  frequency: CouponFrequency,
  basis: number,
): number {
  if (basis !== DayCountBasis.ActualActual) {
    return days(from, to, basis) / couponDaysInPeriod(from, coupon, frequency, basis)
  }
  // Counts back from a coupon date that is after both dates.
  const years = Math.max(0, to.year - coupon.year + 1)
  const anchor = couponDate(coupon, -years * frequency, frequency)
  const rest = (date: SerialDate) =>
    couponCount(date, anchor, frequency) -
    couponDaysBeforeSettlement(date, anchor, frequency, basis) / couponDaysInPeriod(date, anchor, frequency, basis)
  return rest(from) - rest(to)
}
