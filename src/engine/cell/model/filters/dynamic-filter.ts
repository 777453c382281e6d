import { double, enumeration, record } from '../../../common/base/records/records'

export const DynamicFilterType = {
  aboveAverage: 0,
  belowAverage: 1,
  lastMonth: 2,
  lastQuarter: 3,
  lastWeek: 4,
  lastYear: 5,
  M1: 6,
  M10: 7,
  M11: 8,
  M12: 9,
  M2: 10,
  M3: 11,
  M4: 12,
  M5: 13,
  M6: 14,
  M7: 15,
  M8: 16,
  M9: 17,
  nextMonth: 18,
  nextQuarter: 19,
  nextWeek: 20,
  nextYear: 21,
  null: 22,
  Q1: 23,
  Q2: 24,
  Q3: 25,
  Q4: 26,
  thisMonth: 27,
  thisQuarter: 28,
  thisWeek: 29,
  thisYear: 30,
  today: 31,
  tomorrow: 32,
  yearToDate: 33,
  yesterday: 34,
} as const
export type DynamicFilterType = (typeof DynamicFilterType)[keyof typeof DynamicFilterType]

/** Shows numbers by their average, or dates by the calendar. */
export class DynamicFilter extends record({
  type: enumeration(DynamicFilterType),
  /** The average, or the first day, as it was when the filter was applied. */
  val: double,
  /** The day after the last one. */
  maxVal: double,
}) {}
