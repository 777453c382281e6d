/**
 * Dates as spreadsheets count them. The integer part of a serial number is the day, and the fraction is the time of
 * day.
 */
import { platform } from '../../../common/base/platform'
import { onResetEngine } from '../../../common/base/reset-engine'
import { dateOfText } from '../../../common/drawing/format/date-text'

/**
 * Day from which serial numbers are counted.
 * - `From1900`: 1 is 1 January 1900, and 60 is 29 February 1900, a day that never existed.
 * - `From1904`: 0 is 1 January 1904.
 * - `From1970`: 0 is 1 January 1970. Used by forms in documents, but by no workbook.
 */
export const DateSystem = { From1900: 0, From1904: 1, From1970: 2 } as const
export type DateSystem = (typeof DateSystem)[keyof typeof DateSystem]

/** Serial numbers of 1 January 1970, by date system. */
const epochSerials: Readonly<Record<DateSystem, number>> = [25569, 24107, 0]

export const millisecondsPerDay = 86_400_000
const lastSerialDay = 2_958_465
const fictitiousDay = 60

let current: DateSystem = DateSystem.From1900
onResetEngine(() => (current = DateSystem.From1900))

/** Date system of the open workbook. */
export const DateSystemSetting = {
  get system(): DateSystem {
    return current
  },

  get uses1904(): boolean {
    return current === DateSystem.From1904
  },

  set uses1904(uses1904: boolean) {
    current = uses1904 ? DateSystem.From1904 : DateSystem.From1900
  },

  /** Serial number of 1 January 1970. */
  get dayOffset(): number {
    return epochSerials[current]
  },
}

/**
 * Runs a callback with the date system of another workbook, for example for pasted cells, the data of a chart or links.
 */
export function runWithDateSystem<Result>(uses1904: boolean, run: () => Result): Result {
  const before = current
  DateSystemSetting.uses1904 = uses1904
  try {
    return run()
  } finally {
    current = before
  }
}

/**
 * Returns the day of a serial number as counted in the 1900 system, whatever its own system is. There 1900 has a 29
 * February, and weekdays follow each other without a gap from serial number 1, a Sunday.
 */
function daysOfSerial(serialDay: number, system: DateSystem): number {
  const days = serialDay - epochSerials[system] + epochSerials[DateSystem.From1900]
  return system === DateSystem.From1970 && days <= fictitiousDay ? days - 1 : days
}

const scratch = new Date(0)

/** Returns the number of days since 1970 in the real calendar. `days` is counted in the 1900 system. */
function realDays(days: number): number {
  return days - epochSerials[DateSystem.From1900] + (days < fictitiousDay ? 1 : 0)
}

export interface CalendarDay {
  readonly year: number
  /** From 1 to 12. */
  readonly month: number
  /** From 1. The day before 1 January 1900 is day 0 of that month. */
  readonly day: number
}

function calendarDay(days: number, system: DateSystem = current): CalendarDay {
  if (days === fictitiousDay) return { year: 1900, month: 2, day: 29 }
  if (days === 0 && system === DateSystem.From1900) return { year: 1900, month: 1, day: 0 }
  scratch.setTime(realDays(days) * millisecondsPerDay)
  return { year: scratch.getUTCFullYear(), month: scratch.getUTCMonth() + 1, day: scratch.getUTCDate() }
}

/**
 * Returns the number of a day in the 1900 system; the inverse of `calendarDay`. A month or day outside its range means
 * one in a neighbouring year or month.
 */
function daysOf(year: number, month: number, day: number): number {
  scratch.setTime(0)
  scratch.setUTCFullYear(year, month - 1, 1)
  const first = scratch.getTime() / millisecondsPerDay + epochSerials[DateSystem.From1900]
  return (first <= fictitiousDay ? first - 1 : first) + day - 1
}

/**
 * Returns the serial number of a day. Undefined if the day doesn't exist in its month, or is before the system's first
 * day or after the year 9999.
 */
export function serialOfDay(
  year: number,
  month: number,
  day: number,
  system: DateSystem = current,
): number | undefined {
  if (month < 1 || month > 12 || day < 1) return undefined
  const days = daysOf(year, month, day)
  if (days === fictitiousDay && system === DateSystem.From1970) return undefined
  if (day > 28 && days >= daysOf(year, month + 1, 1)) return undefined
  const serial = serialOfDays(days, system)
  const first = system === DateSystem.From1900 ? 1 : 0
  return (serial >= first || system === DateSystem.From1970) && days <= lastSerialDay ? serial : undefined
}

/** Whether a serial number is between the first day of the calendar and the end of 31 December 9999. */
export function isOnCalendar(serial: number): serial is number {
  return serial >= 0 && daysOfSerial(Math.floor(serial), current) <= lastSerialDay
}

function serialOfDays(days: number, system: DateSystem): number {
  const serial = days + epochSerials[system] - epochSerials[DateSystem.From1900]
  return system === DateSystem.From1970 && days < fictitiousDay ? serial + 1 : serial
}

/** Returns the number of days in a month. `month` is counted from 0 and can be outside the year. */
export function monthLength(year: number, month: number): number {
  return daysOf(year, month + 2, 1) - daysOf(year, month + 1, 1)
}

/** Returns the local date and time as a serial number. `time` is in milliseconds since 1970 (UTC). */
export function localSerial(time = platform.now()): number {
  return (time - new Date(time).getTimezoneOffset() * 60_000) / millisecondsPerDay + epochSerials[current]
}

export interface DateParts extends CalendarDay {
  readonly hour: number
  readonly minute: number
  readonly second: number
  readonly millisecond: number
  /** From 0 (Sunday) to 6. */
  readonly weekday: number
}

/**
 * Returns the date and time of a serial number, rounded to a multiple of `precision` milliseconds. Returns undefined if
 * the number is not finite or is after the year 9999. Negative numbers are dates only in the system that counts from
 * 1970.
 */
export function numberFormatDateParts(
  serial: number,
  precision = 1,
  system: DateSystem = current,
): DateParts | undefined {
  if (!Number.isFinite(serial) || (serial < 0 && system !== DateSystem.From1970)) return undefined
  let serialDay = Math.floor(serial)
  let time = Math.round(((serial - serialDay) * millisecondsPerDay) / precision) * precision
  if (time >= millisecondsPerDay) {
    time -= millisecondsPerDay
    serialDay++
  }
  const days = daysOfSerial(serialDay, system)
  if (days > lastSerialDay) return undefined
  const { year, month, day } = calendarDay(days, system)
  return {
    year,
    month,
    day,
    hour: Math.floor(time / 3_600_000),
    minute: Math.floor(time / 60_000) % 60,
    second: Math.floor(time / 1000) % 60,
    millisecond: time % 1000,
    // Only workbooks count a weekday for 29 February 1900, which never existed.
    weekday: weekdayOf(system === DateSystem.From1970 && days < fictitiousDay ? days + 1 : days),
  }
}

function weekdayOf(days: number): number {
  return (((days - 1) % 7) + 7) % 7
}

/** Immutable date and time with which formulas calculate. */
export class SerialDate {
  /** Day in the 1900 system, as `daysOfSerial` returns it. */
  private readonly days: number
  /** Milliseconds since midnight. */
  private readonly timeOfDay: number

  private constructor(days: number, timeOfDay: number) {
    this.days = days
    this.timeOfDay = timeOfDay
  }

  /**
   * Creates a date from a serial number. Like all serial numbers in this class, it is counted in the date system of the
   * open workbook.
   */
  static fromSerial(serial: number): SerialDate {
    const serialDay = Math.floor(serial)
    const timeOfDay = Math.round((serial - serialDay) * millisecondsPerDay)
    const passedMidnight = timeOfDay === millisecondsPerDay
    return new SerialDate(daysOfSerial(serialDay, current) + (passedMidnight ? 1 : 0), passedMidnight ? 0 : timeOfDay)
  }

  /** `month` is 0 to 11. A month or day outside its range means one in a neighbouring year or month. */
  static fromDate(year: number, month: number, day: number): SerialDate {
    return new SerialDate(daysOf(year, month + 1, day), 0)
  }

  static today(): SerialDate {
    return SerialDate.fromSerial(Math.floor(localSerial()))
  }

  /** `time` is in milliseconds since 1970 (UTC). */
  static fromTime(time: number): SerialDate {
    const day = Math.floor(time / millisecondsPerDay)
    return new SerialDate(daysOfSerial(day, DateSystem.From1970), time - day * millisecondsPerDay)
  }

  /** Reads an ISO 8601 text, which is in UTC if it has no time zone. Returns undefined if it is not a date. */
  static fromIsoText(text: string): SerialDate | undefined {
    const time = dateOfText(text)
    return time === undefined ? undefined : SerialDate.fromTime(time)
  }

  /** Returns the serial number of the day, without the time. */
  toSerial(): number {
    return serialOfDays(this.days, current)
  }

  toSerialWithTime(): number {
    return this.toSerial() + this.timeOfDay / millisecondsPerDay
  }

  /** Milliseconds since 1970 (UTC). 29 February 1900 has the same value as the next day. */
  get time(): number {
    return realDays(this.days) * millisecondsPerDay + this.timeOfDay
  }

  get year(): number {
    return calendarDay(this.days).year
  }

  /** From 0 to 11. */
  get month(): number {
    return calendarDay(this.days).month - 1
  }

  /** Day of the month, from 1. It is 0 for the day before 1 January 1900. */
  get day(): number {
    return calendarDay(this.days).day
  }

  /**
   * From 0 (Sunday) to 6. Before March 1900 it differs from the real calendar, because it is counted without a gap from
   * serial number 1.
   */
  get weekday(): number {
    return weekdayOf(this.days)
  }

  /** From 1. */
  get dayOfYear(): number {
    return this.days - daysOf(this.year, 1, 1) + 1
  }

  get hours(): number {
    return Math.floor(this.timeOfDay / 3_600_000)
  }

  get minutes(): number {
    return Math.floor(this.timeOfDay / 60_000) % 60
  }

  get seconds(): number {
    return Math.floor(this.timeOfDay / 1000) % 60
  }

  /** Whether the year has 366 days. This includes 1900, which has a 29 February here. */
  isLeapYear(): boolean {
    return daysOf(this.year + 1, 1, 1) - daysOf(this.year, 1, 1) === 366
  }

  /** Returns midnight of the same day. */
  truncate(): SerialDate {
    return new SerialDate(this.days, 0)
  }

  addDays(count: number): SerialDate {
    return new SerialDate(this.days + count, this.timeOfDay)
  }

  /** Adds months and keeps the number of the day: 31 January plus one month is 2 or 3 March. */
  addMonths(count: number): SerialDate {
    const { year, month, day } = calendarDay(this.days)
    return new SerialDate(daysOf(year, month + count, day), this.timeOfDay)
  }

  addYears(count: number): SerialDate {
    return this.addMonths(12 * count)
  }
}
