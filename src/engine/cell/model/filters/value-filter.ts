import { bool, list, nested, record, string } from '../../../common/base/records/records'
import { millisecondsPerDay } from '../../format/numbers/serial-date'
import { DateGroupItem, DateRange, DateTimeGrouping } from './date-group'
import { isDateCell, shownText, type RowTest } from './filtered-cell'

/** Value that the user can select in the filter menu. */
export interface OfferedValue {
  /** Text as displayed in cells. Empty for blank cells. */
  readonly text: string
  readonly isShown: boolean
  /** Serial date of the value, and the level at which dates are grouped. Undefined for other values. */
  readonly date?: { readonly serial: number; readonly grouping: DateTimeGrouping }
}

/** Shows the rows whose values the user has selected. */
export class ValueFilter extends record({
  /** Whether blank cells are shown. */
  blank: bool,
  /** Texts as displayed in cells. Letter case is ignored. */
  values: list(string),
  dates: list(nested(DateRange)),
}) {
  /** Creates a filter from the values in the menu. Returns undefined if all values are shown. */
  static fromOffered(offered: readonly OfferedValue[]): ValueFilter | undefined {
    if (offered.every(({ isShown }) => isShown)) return undefined
    const shown = offered.filter(({ isShown }) => isShown)
    const dates = new Map<string, DateRange>()
    for (const { date } of shown) {
      const instant = date && new DateRange({ start: date.serial, end: date.serial, dateTimeGrouping: date.grouping })
      const range = instant && DateGroupItem.fromRange(instant)?.toRange()
      if (range) dates.set(`${range.start} ${range.end}`, range)
    }
    const texts = shown.filter(({ text, date }) => text !== '' && !date).map(({ text }) => text)
    return new ValueFilter({
      blank: shown.some(({ text }) => text === '') || undefined,
      values: [...new Set(texts)],
      dates: [...dates.values()],
    })
  }

  createTest(): RowTest {
    const texts = new Set(this.values?.map(text => text.trim().toLowerCase()))
    const periods = joinPeriods(this.dates ?? [])
    const { blank = false } = this
    const isShown = (text: string): boolean => (text === '' ? blank : texts.has(text.toLowerCase()))
    // The same texts often occur many times in long lists.
    const known = new Map<string, boolean>()
    return cell => {
      if (cell?.text !== undefined && cell.formatId === 0) {
        let answer = known.get(cell.text)
        if (answer === undefined) known.set(cell.text, (answer = isShown(shownText(cell))))
        return answer
      }
      if (cell?.number !== undefined && periods.length > 0 && isDateCell(cell) && isInside(periods, cell.number)) {
        return true
      }
      return isShown(shownText(cell))
    }
  }
}

/** Period in milliseconds. Times of day as fractions of a day would be inexact. */
type Period = readonly [start: number, end: number]

const toMilliseconds = (serial: number): number => Math.round(serial * millisecondsPerDay)

/** Sorts the periods and joins those that overlap. */
function joinPeriods(ranges: readonly Readonly<DateRange>[]): readonly Period[] {
  const periods = ranges
    .map(({ start = 0, end = 0 }): Period => [toMilliseconds(start), toMilliseconds(end)])
    .sort((a, b) => a[0] - b[0])
  const joined: Period[] = []
  for (const [start, end] of periods) {
    const last = joined.at(-1)
    if (last && start <= last[1]) joined[joined.length - 1] = [last[0], Math.max(last[1], end)]
    else joined.push([start, end])
  }
  return joined
}

function isInside(periods: readonly Period[], serial: number): boolean {
  const time = toMilliseconds(serial)
  let [low, high] = [0, periods.length]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (periods[middle]![0] <= time) low = middle + 1
    else high = middle
  }
  return low > 0 && time < periods[low - 1]![1]
}
