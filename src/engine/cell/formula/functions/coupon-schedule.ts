/** The dates on which a security pays interest. All of them are counted from its last one, each by itself. */
import { SerialDate } from '../../format/numbers/serial-date'
import { days360Count } from '../day-count-360'
import { isMonthEnd, monthEnd, shiftMonths } from './month-steps'
import { calendarDayOf, DayCountBasis } from './year-fraction'

/** Payments in a year: 1, 2 or 4. */
export type CouponFrequency = 1 | 2 | 4

export function isCouponFrequency(value: number): value is CouponFrequency {
  return value === 1 || value === 2 || value === 4
}

/** So many periods in front of the given one. Ends of months stay ends of months. */
function couponDate(last: SerialDate, periods: number, frequency: CouponFrequency): SerialDate {
  const months = (-periods * 12) / frequency
  return isMonthEnd(last) ? monthEnd(last, months) : shiftMonths(last, months)
}

/** How many coupons are paid after settlement, up to maturity. */
export function couponCount(settlement: SerialDate, maturity: SerialDate, frequency: CouponFrequency): number {
  const months = 12 * (maturity.year - settlement.year) + maturity.month - settlement.month
  // At most one too many.
  const count = Math.floor((months * frequency) / 12) + 1
  return couponDate(maturity, count - 1, frequency).toSerial() <= settlement.toSerial() ? count - 1 : count
}

export function nextCouponDate(settlement: SerialDate, maturity: SerialDate, frequency: CouponFrequency): SerialDate {
  return couponDate(maturity, couponCount(settlement, maturity, frequency) - 1, frequency)
}

/** The coupon date on which settlement falls, or the last one before it. */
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

/** How long the time is, in coupon periods that `coupon`, any date of the schedule, belongs to. */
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
  // Seen from a coupon behind both dates.
  const years = Math.max(0, to.year - coupon.year + 1)
  const anchor = couponDate(coupon, -years * frequency, frequency)
  const rest = (date: SerialDate) =>
    couponCount(date, anchor, frequency) -
    couponDaysBeforeSettlement(date, anchor, frequency, basis) / couponDaysInPeriod(date, anchor, frequency, basis)
  return rest(from) - rest(to)
}
