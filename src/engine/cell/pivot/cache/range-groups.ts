/** Groups by bounds: ranges of numbers, and parts of dates. */
import { shortDateCode } from '../../format/numbers/format-codes'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { monthLength, SerialDate } from '../../format/numbers/serial-date'
import { subtractNumbers } from '../../formula/comparisons'
import { withDefaults } from '../table/own-kinds'
import { GroupBy, type PivotCacheField, RangeGrouping } from './cache-field'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

type Grouping = Readonly<RangeGrouping>

/** More groups nobody looks at: the interval grows until there are no more. */
const mostGroups = 32_000
const { range, seconds, minutes, hours, days, months, quarters, years } = GroupBy

// What is proposed

/** Of the numbers or dates of the field; undefined when it has none. */
function valueSpan({ sharedItems, kind }: Readonly<PivotCacheField>): readonly [number, number] | undefined {
  const { minValue, maxValue, minDate, maxDate, items } = sharedItems ?? {}
  if (kind === 'numbers' && minValue !== undefined && maxValue !== undefined) return [minValue, maxValue]
  if (kind === 'dates' && minDate && maxDate) return [minDate.toSerialWithTime(), maxDate.toSerialWithTime()]
  const wanted = kind === 'numbers' ? PivotValueType.Number : PivotValueType.Date
  let span: [number, number] | undefined
  for (let place = 0; place < (items?.size ?? 0); place++) {
    const { type, val } = items!.get(place)
    if (type !== wanted || typeof val !== 'number') continue
    span = span ? [Math.min(span[0], val), Math.max(span[1], val)] : [val, val]
  }
  return span
}

/** A grouping for the field: ranges of about a thirtieth of its numbers, or months. */
export function defaultRangeGrouping(field: Readonly<PivotCacheField>): RangeGrouping {
  const grouping = withDefaults(RangeGrouping)
  const span = valueSpan(field)
  if (!span || field.kind === 'texts') return grouping
  if (field.kind === 'numbers') {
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

/** A power of ten near the step. */
function intervalFor(step: number): number {
  let exponent = 0
  if (step >= 1) while (10 ** exponent <= step) exponent++
  // Equal numbers have no step at all.
  if (step > 0 && step <= 0.1) {
    while (10 ** exponent >= step) exponent--
    exponent++
  }
  return 10 ** exponent
}

/** With its bounds in order, and not too many groups. */
export function normalized(given: Grouping): RangeGrouping {
  const grouping = given.copy()
  const { startNum, endNum, startDate, endDate, groupBy } = given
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

/** Of a grouping by ranges of numbers or of days. */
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

// Which group a value is in

/**
 * The place of the group that has the value: a date for groups of dates, else a number. The first group is for what lies before the
 * start, `lastIndex` for what lies behind the end.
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
  // The number of bounds that are not greater; what the division rounds is tried.
  let index = Math.max(0, Math.floor((value - startNum) / groupInterval))
  while (index > 0 && subtractNumbers(startNum + (index - 1) * groupInterval, value) > 0) index--
  while (index < lastIndex && subtractNumbers(startNum + index * groupInterval, value) <= 0) index++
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
      // Every year has a place for 29 February.
      const day = date.dayOfYear
      return day + Number(!date.isLeapYear() && day >= 60) - 1
    }
  }
}

// What the groups are called

function shortDate(date: SerialDate | undefined): string {
  return date ? NumberFormatCache.get(shortDateCode(currentLocale())).formatToText(date.toSerial()) : ''
}

/** Without what additions of decimal fractions leave. */
const numberText = (value: number): string => String(Number(value.toPrecision(15)))

/** The texts of all groups, with those before the start and behind the end. */
export function groupTexts(grouping: Grouping): readonly string[] {
  const { groupBy, startNum = 0, endNum = 0, startDate, endDate } = grouping
  const isRange = groupBy === range
  const [first, last] = isRange
    ? [numberText(startNum), numberText(endNum)]
    : [shortDate(startDate), shortDate(endDate)]
  return [`<${first}`, ...innerTexts(grouping), `>${last}`]
}

function innerTexts(grouping: Grouping): readonly string[] {
  const { groupBy, startNum = 0, startDate, endDate, groupInterval = 1 } = grouping
  const count = (length: number, text: (place: number) => string): string[] =>
    Array.from({ length }, (_, place) => text(place))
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
      return count(Math.max(1, (endDate?.year ?? firstYear) - firstYear + 1), place => String(firstYear + place))
    }
    case days: {
      if (groupInterval === 1) {
        return shortMonthNames
          .slice(0, 12)
          .flatMap((name, month) => count(monthLength(2000, month), day => `${day + 1}-${name}`))
      }
      const start = startDate?.truncate()
      return count(countOfIntervals(grouping), place => {
        const from = start?.addDays(place * groupInterval)
        return `${shortDate(from)} - ${shortDate(from?.addDays(groupInterval - 1))}`
      })
    }
    default: {
      const bound = (place: number): string => numberText(startNum + place * groupInterval)
      return count(countOfIntervals(grouping), place => `${bound(place)}-${bound(place + 1)}`)
    }
  }
}

/** A store with the texts, which is empty when it comes. */
export function fillGroupItems(grouping: Grouping, items: PivotCacheRecordStore): PivotCacheRecordStore {
  for (const text of groupTexts(grouping)) items.addString(text)
  return items
}
