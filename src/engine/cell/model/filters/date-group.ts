import { double, enumeration, int32, record } from '../../../common/base/records/records'

export const DateTimeGrouping = { day: 0, hour: 1, minute: 2, month: 3, second: 4, year: 5 } as const
export type DateTimeGrouping = (typeof DateTimeGrouping)[keyof typeof DateTimeGrouping]

/** A period as files name it: its year, and the further fields down to the level. */
export class DateGroupItem extends record({
  dateTimeGrouping: enumeration(DateTimeGrouping),
  year: int32,
  /** From 1. */
  month: int32,
  day: int32,
  hour: int32,
  minute: int32,
  second: int32,
}) {}

/** The same period as dates of cells: from `start` up to, and without, `end`. */
export class DateRange extends record({
  start: double,
  end: double,
  dateTimeGrouping: enumeration(DateTimeGrouping),
}) {}
