/** Groups the numbers of a pivot field into ranges, and its dates by parts such as months. */
import { shortDateCode } from '../../format/numbers/format-codes'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { monthLength, SerialDate } from '../../format/numbers/serial-date'
import { subtractNumbers } from '../../formula/comparisons'
import { withDefaults } from '../table/own-kinds'
import { type FieldKind, GroupBy, type PivotCacheField, RangeGrouping } from './cache-field'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

type Grouping = Readonly<RangeGrouping>

/** Largest number of groups. If there would be more, the interval is increased. */
const mostGroups = 32_000
const { range, seconds, minutes, hours, days, months, quarters, years } = GroupBy

// Default grouping

/** Returns the smallest and largest number or date of the field, or undefined if it has none. */
function valueSpan({ sharedItems }: Readonly<PivotCacheField>, kind: FieldKind): readonly [number, number] | undefined {
  const { minValue, maxValue, minDate, maxDate, items } = sharedItems ?? {}
  if (kind === 'numbers' && minValue !== undefined && maxValue !== undefined) return [minValue, maxValue]
  const valueType = kind === 'numbers' ? PivotValueType.Number : PivotValueType.Date
  let span: [number, number] | undefined
  for (let index = 0; index < (items?.size ?? 0); index++) {
    const { type, val } = items!.get(index)
    if (type !== valueType || typeof val !== 'number') continue
    span = span ? [Math.min(span[0], val), Math.max(span[1], val)] : [val, val]
  }
  // In files, the last date can be the day after the last item.
  if (!span && minDate && maxDate) return [minDate.toSerialWithTime(), maxDate.toSerialWithTime()]
  return span
}

/**
 * Returns the default grouping of a field: at most 30 ranges for numbers, and months for dates. If `kind` is given,
 * values of other types are ignored.
 */
export function defaultRangeGrouping(field: Readonly<PivotCacheField>, kind = field.kind): RangeGrouping {
  const grouping = withDefaults(RangeGrouping)
  const span = valueSpan(field, kind)
  if (!span || kind === 'texts') return grouping
  if (kind === 'numbers') {
    const [startNum, endNum] = span
    return normalized(
      Object.assign(grouping, { startNum, endNum, groupInterval: intervalFor((endNum - startNum) / 30) }),
    )
  }
  const [startDate, lastDate] = span.map(serial => SerialDate.fromSerial(serial))
  const isWholeDay = lastDate!.toSerial() === lastDate!.toSerialWithTime()
  const endDate = isWholeDay ? lastDate!.addDays(1) : lastDate
  return normalized(Object.assign(grouping, { groupBy: months, startDate, endDate }))
}

/** Returns the grouping with the bounds of all values of its field if it has none, because files can leave them out. */
export function withBounds(grouping: Grouping, field: Readonly<PivotCacheField>): Grouping {
  const { groupBy = range, startNum, endNum, startDate, endDate } = grouping
  const [start, end] = groupBy === range ? [startNum, endNum] : [startDate, endDate]
  if (start !== undefined && end !== undefined) return grouping
  const all = defaultRangeGrouping(field)
  return Object.assign(grouping.copy(), {
    startNum: startNum ?? all.startNum,
    endNum: endNum ?? all.endNum,
    startDate: startDate ?? all.startDate,
    endDate: endDate ?? all.endDate,
  })
}

/** Returns a power of ten that is at least as large as the step, and at most ten times as large. */
function intervalFor(step: number): number {
  let exponent = 0
  if (step >= 1) while (10 ** exponent <= step) exponent++
  // The step is 0 if all numbers are equal.
  if (step > 0 && step <= 0.1) {
    while (10 ** exponent >= step) exponent--
    exponent++
  }
  return 10 ** exponent
}

/** Returns a copy with its bounds in ascending order and an interval that doesn't give too many groups. */
export function normalized(original: Grouping): RangeGrouping {
  const grouping = original.copy()
  const { startNum, endNum, startDate, endDate, groupBy } = original
  if (startNum !== undefined && endNum !== undefined && startNum > endNum) {
    Object.assign(grouping, { startNum: endNum, endNum: startNum })
  }
  if (startDate && endDate && startDate.time > endDate.time) {
    Object.assign(grouping, { startDate: endDate, endDate: startDate })
  }
  if (!(Number(grouping.groupInterval) > 0)) grouping.groupInterval = 1
  if (groupBy === range || groupBy === days) {
    while (countOfIntervals(grouping) > mostGroups) grouping.groupInterval! *= 10
  }
  return grouping
}

const dayOf = (date: SerialDate | undefined): number => date?.toSerial() ?? 0

/** Returns the number of intervals of a grouping by ranges of numbers or days. */
function countOfIntervals({
  groupBy,
  startNum = 0,
  endNum = 0,
  startDate,
  endDate,
  groupInterval = 1,
}: Grouping): number {
  if (groupBy === days && groupInterval === 1) return 366
  const span = groupBy === days ? dayOf(endDate) - dayOf(startDate) + 1 : endNum - startNum
  return Math.max(1, Math.ceil(span / groupInterval - 1e-9))
}

// Group of a value

/**
 * Returns the position of the group that contains the value, which is a date for groups of dates and otherwise a
 * number. The first group is for values before the start, and `lastIndex` is the group for values after the end.
 */
export function groupItemIndex(grouping: Grouping, value: number | SerialDate, lastIndex: number): number {
  if (typeof value === 'number') return rangeIndex(grouping, value, lastIndex)
  const { groupBy, startDate, endDate, groupInterval = 1 } = grouping
  if (startDate && value.time < startDate.time) return 0
  if (endDate && value.time > endDate.time) return lastIndex
  const position = datePosition(value, groupBy, startDate, groupInterval)
  return Math.min(lastIndex, 1 + position)
}

function rangeIndex(
  { startNum = 0, endNum = 0, groupInterval = 1 }: Grouping,
  value: number,
  lastIndex: number,
): number {
  if (subtractNumbers(value, endNum) > 0) return lastIndex
  // A sum is as inexact as its largest part: -20 + 203 * 0.1 isn't exactly 0.3.
  const roundingError = 1e-15 * Math.max(Math.abs(startNum), Math.abs(value))
  const isAbove = (bound: number): boolean => startNum + bound * groupInterval - value > roundingError
  // Counts the bounds that are not greater than the value. The loops correct rounding errors of the division.
  let index = Math.max(0, Math.floor((value - startNum) / groupInterval))
  while (index > 0 && isAbove(index - 1)) index--
  while (index < lastIndex && !isAbove(index)) index++
  if (index < lastIndex) return index
  return subtractNumbers(value, endNum) >= 0 ? lastIndex - 1 : lastIndex
}

function datePosition(
  date: SerialDate,
  groupBy: GroupBy | undefined,
  start: SerialDate | undefined,
  interval: number,
): number {
  switch (groupBy) {
    case seconds:
      return date.seconds
    case minutes:
      return date.minutes
    case hours:
      return date.hours
    case months:
      return date.month
    case quarters:
      return Math.floor(date.month / 3)
    case years:
      return date.year - (start?.year ?? date.year)
    default: {
      if (interval !== 1) return Math.floor((date.toSerial() - dayOf(start)) / interval)
      // Every year has a position for 29 February.
      const day = date.dayOfYear
      return day + Number(!date.isLeapYear() && day >= 60) - 1
    }
  }
}

// Changed bounds

/** Whether the groups don't depend on the bounds, as months and hours. */
export const areFixedGroups = ({ groupBy = range, groupInterval = 1 }: Grouping): boolean =>
  groupBy !== range && groupBy !== years && (groupBy !== days || groupInterval === 1)

/**
 * Returns the number of positions by which the groups move if the bounds of a grouping change, or undefined if no new
 * group contains the same values as an old one.
 */
function shiftOfGroups(before: Grouping, after: Grouping): number | undefined {
  const { groupBy = range, groupInterval = 1 } = after
  if (areFixedGroups(after)) return 0
  if (groupBy === years) return (before.startDate?.year ?? 0) - (after.startDate?.year ?? 0)
  if (groupInterval !== (before.groupInterval ?? 1)) return undefined
  const difference =
    groupBy === range
      ? (before.startNum ?? 0) - (after.startNum ?? 0)
      : dayOf(before.startDate) - dayOf(after.startDate)
  const shift = difference / groupInterval
  return Math.abs(shift - Math.round(shift)) < 1e-9 ? Math.round(shift) : undefined
}

/**
 * Returns the new positions of the groups after the bounds of a grouping have changed. Names of groups can't tell this,
 * because they depend on the user's language. The groups for values outside the bounds stay the first and the last.
 */
export function movedGroups(
  before: Grouping,
  countBefore: number,
  after: Grouping,
  countAfter: number,
): ReadonlyMap<number, number> {
  const newPositions = new Map<number, number>()
  if (countBefore < 2) return newPositions
  const shift = shiftOfGroups(before, after)
  newPositions.set(0, 0)
  for (let group = 1; shift !== undefined && group < countBefore - 1; group++) {
    const newPosition = group + shift
    if (newPosition > 0 && newPosition < countAfter - 1) newPositions.set(group, newPosition)
  }
  return newPositions.set(countBefore - 1, countAfter - 1)
}

// Group names

function shortDate(date: SerialDate | undefined): string {
  return date ? NumberFormatCache.get(shortDateCode(currentLocale())).formatToText(date.toSerial()) : ''
}

/** Returns the text of a number without rounding errors such as 0.30000000000000004. */
const numberText = (value: number): string => String(Number(value.toPrecision(15)))

/** Largest number of decimals to which numbers can be rounded. */
const mostDecimals = 100

/** Returns the number of decimals of a number, ignoring rounding errors such as 0.30000000000000004. */
function decimalsOf(value: number): number {
  const [digits = '', exponent = '0'] = numberText(value).split('e')
  return Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent))
}

/** Returns a function that gives the text of each bound between ranges, without rounding errors. */
function boundTexts({ startNum = 0, groupInterval = 1 }: Grouping): (bound: number) => string {
  const decimals = Math.min(mostDecimals, Math.max(decimalsOf(startNum), decimalsOf(groupInterval)))
  return bound => numberText(Number((startNum + bound * groupInterval).toFixed(decimals)))
}

/** Returns the names of all groups, including those for values before the start and after the end. */
export function groupTexts(grouping: Grouping): readonly string[] {
  const { groupBy, startNum = 0, endNum = 0, startDate, endDate } = grouping
  const isRange = groupBy === range
  const [first, last] = isRange
    ? [numberText(startNum), numberText(endNum)]
    : [shortDate(startDate), shortDate(endDate)]
  return [`<${first}`, ...innerTexts(grouping), `>${last}`]
}

function innerTexts(grouping: Grouping): readonly string[] {
  const { groupBy, startDate, endDate, groupInterval = 1 } = grouping
  const count = (length: number, text: (index: number) => string): string[] =>
    Array.from({ length }, (_, index) => text(index))
  const padded = (value: number): string => String(value).padStart(2, '0')
  const { shortMonthNames } = currentLocale()
  switch (groupBy) {
    case seconds:
    case minutes:
      return count(60, value => `:${padded(value)}`)
    case hours:
      return count(24, padded)
    case months:
      return count(12, month => shortMonthNames[month]!)
    case quarters:
      return count(4, quarter => `Qtr${quarter + 1}`)
    case years: {
      const firstYear = startDate?.year ?? 0
      return count(Math.max(1, (endDate?.year ?? firstYear) - firstYear + 1), index => String(firstYear + index))
    }
    case days: {
      if (groupInterval === 1) {
        return shortMonthNames
          .slice(0, 12)
          .flatMap((name, month) => count(monthLength(2000, month), day => `${day + 1}-${name}`))
      }
      const start = startDate?.truncate()
      return count(countOfIntervals(grouping), index => {
        const from = start?.addDays(index * groupInterval)
        return `${shortDate(from)} - ${shortDate(from?.addDays(groupInterval - 1))}`
      })
    }
    default: {
      const bound = boundTexts(grouping)
      return count(countOfIntervals(grouping), index => `${bound(index)}-${bound(index + 1)}`)
    }
  }
}

/** Adds the names of all groups to an empty store, and returns the store. */
export function fillGroupItems(grouping: Grouping, items: PivotCacheRecordStore): PivotCacheRecordStore {
  for (const text of groupTexts(grouping)) items.addString(text)
  return items
}
