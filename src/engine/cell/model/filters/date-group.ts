import { double, enumeration, int32, record } from '../../../common/base/records/records'
import { millisecondsPerDay, numberFormatDateParts, SerialDate, serialOfDay } from '../../format/numbers/serial-date'

export const DateTimeGrouping = { day: 0, hour: 1, minute: 2, month: 3, second: 4, year: 5 } as const
export type DateTimeGrouping = (typeof DateTimeGrouping)[keyof typeof DateTimeGrouping]

const { day, hour, minute, month, second, year } = DateTimeGrouping
/** Levels from the longest period to the shortest. */
const levels = [year, month, day, hour, minute, second] as const

/** Period in the form that files use: the year, and the smaller units down to the level `dateTimeGrouping`. */
export class DateGroupItem extends record({
  dateTimeGrouping: enumeration(DateTimeGrouping),
  year: int32,
  /** Month, counted from 1. */
  month: int32,
  day: int32,
  hour: int32,
  minute: int32,
  second: int32,
}) {
  /** Returns the period that begins at the start of the range, or undefined if that isn't a valid date. */
  static fromRange({ start, dateTimeGrouping = day }: Readonly<DateRange>): DateGroupItem | undefined {
    const parts = numberFormatDateParts(start ?? NaN, 1000)
    if (!parts) return undefined
    const depth = levels.indexOf(dateTimeGrouping)
    const upToDepth = <Value>(level: DateTimeGrouping, value: Value): Value | undefined =>
      levels.indexOf(level) <= depth ? value : undefined
    return new DateGroupItem({
      dateTimeGrouping,
      year: parts.year,
      month: upToDepth(month, parts.month),
      day: upToDepth(day, parts.day),
      hour: upToDepth(hour, parts.hour),
      minute: upToDepth(minute, parts.minute),
      second: upToDepth(second, parts.second),
    })
  }

  /** Converts the period to serial dates. Returns undefined if there is no such date. */
  toRange(): DateRange | undefined {
    const { dateTimeGrouping = day } = this
    const depth = levels.indexOf(dateTimeGrouping)
    const parts = [this.year, this.month, this.day, this.hour, this.minute, this.second].slice(0, depth + 1)
    if (parts.includes(undefined)) return undefined
    const [ofYear = 0, ofMonth = 1, ofDay = 1, ...time] = parts
    const first = serialOfDay(ofYear, ofMonth, ofDay)
    const seconds = secondsOfTime(time)
    if (first === undefined || seconds === undefined) return undefined
    const start = first + seconds / secondsPerDay
    return new DateRange({ start, end: this.endOf(first, seconds, ofYear, ofMonth), dateTimeGrouping })
  }

  private endOf(first: number, seconds: number, ofYear: number, ofMonth: number): number {
    switch (this.dateTimeGrouping) {
      case year:
        return SerialDate.fromDate(ofYear + 1, 0, 1).toSerial()
      case month:
        return SerialDate.fromDate(ofYear, ofMonth, 1).toSerial()
      case hour:
        return first + (seconds + 3600) / secondsPerDay
      case minute:
        return first + (seconds + 60) / secondsPerDay
      case second:
        return first + (seconds + 1) / secondsPerDay
      default:
        return first + 1
    }
  }
}

const secondsPerDay = millisecondsPerDay / 1000

/** Returns the seconds since midnight, or undefined if the values aren't a valid time. */
function secondsOfTime([hours = 0, minutes = 0, seconds = 0]: readonly (number | undefined)[]): number | undefined {
  const isTime = hours >= 0 && hours < 24 && minutes >= 0 && minutes < 60 && seconds >= 0 && seconds < 60
  return isTime ? (hours * 60 + minutes) * 60 + seconds : undefined
}

/** Period in serial dates, from `start` up to but not including `end`. */
export class DateRange extends record({
  start: double,
  end: double,
  dateTimeGrouping: enumeration(DateTimeGrouping),
}) {}
