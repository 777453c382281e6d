import { findLocale, currentLocale, type LocaleInfo } from '../../cell/format/numbers/locales'
import { shortDateCode } from '../../cell/format/numbers/format-codes'
import { NumberFormatCache } from '../../cell/format/numbers/number-format'
import { DateSystem, millisecondsPerDay } from '../../cell/format/numbers/serial-date'
import { platform } from '../../common/base/platform'
import { dateOfText, dateText } from '../../common/drawing/format/date-text'
import { remainingRunsOf, runsOf } from '../text/paragraph/paragraph-content'
import type { CTextRun } from '../text/run/text-run'
import type { CContentControlDate } from './control-kinds'
import { controlFields } from './control-settings'
import { setControlText, textOfControl } from './control-value'
import type { CInlineContentControl } from './inline-control'

/** Selects the item of a list that has this value. If there is none, the placeholder is shown. */
export function selectListItem(control: CInlineContentControl, value: string | undefined): void {
  const list = control.settings.comboBox ?? control.settings.dropDownList
  if (!list) return
  setControlText(control, (value === undefined ? undefined : list.textOf(value)) ?? '')
}

/** Returns a date as the control shows it. Empty if there is none. */
export function formatControlDate({ fullDate, format, language }: Readonly<CContentControlDate>): string {
  const time = fullDate === undefined ? undefined : dateOfText(fullDate)
  if (time === undefined) return ''
  const locale = (language === undefined ? undefined : findLocale(language)) ?? currentLocale()
  const code = format === undefined || format === '' ? usualDateFormat(locale) : format
  const day = Math.floor(time / millisecondsPerDay)
  const options = { locale, dateSystem: DateSystem.From1970, withoutCache: true }
  // Documents put fixed text between single quotation marks, number formats between double ones.
  return NumberFormatCache.get(code.replaceAll("'", '"')).formatToText(day, options)
}

/**
 * Returns the short date format of a language as documents write it. Months are "M", because "m" means minutes in
 * documents.
 */
export function usualDateFormat(locale: LocaleInfo = currentLocale()): string {
  return shortDateCode(locale).replaceAll('m', 'M').replaceAll('/', locale.dateSeparator)
}

/**
 * Dates that controls had before another one was chosen, by the runs that showed them. If such a run was only marked as
 * removed, its date can be restored completely, although a format such as "MMMM yyyy" shows only a part of it.
 */
const earlierDates = new WeakMap<CTextRun, string>()

/** Shows a day such as "2026-12-24" in a control, or its placeholder if `date` is empty. */
export function showDate(control: CInlineContentControl, date: string): void {
  const { date: before } = control.settings
  if (!before) return
  if (before.fullDate !== undefined) for (const run of remainingRunsOf(control)) earlierDates.set(run, before.fullDate)
  const time = dateOfText(date)
  const changed = before.copy()
  changed.fullDate = time === undefined ? undefined : dateText(time)
  controlFields.date.set(control, changed.share())
  setControlText(control, formatControlDate(changed))
}

/** Returns the day that the control shows, in the form "2026-12-24". Undefined if the user has typed another text. */
export function shownDay(control: CInlineContentControl): string | undefined {
  const { date } = control.settings
  if (!date?.fullDate || textOfControl(control) !== formatControlDate(date)) return undefined
  return date.fullDate.slice(0, 'yyyy-MM-dd'.length)
}

/** Updates the day of a date control to match its text, for example after a tracked choice was rejected. */
export function followShownDay(control: CInlineContentControl): void {
  const { date } = control.settings
  const text = textOfControl(control)
  if (!date || text === formatControlDate(date)) return
  const isShown = (fullDate: string | undefined): boolean =>
    fullDate !== undefined && formatControlDate(Object.assign(date.copy(), { fullDate })) === text
  const earlier = [...runsOf(control)].map(run => earlierDates.get(run)).find(isShown)
  const fullDate = text === '' ? undefined : (earlier ?? dayWithText(date, text))
  controlFields.date.set(control, Object.assign(date.copy(), { fullDate }).share())
}

/** Largest number of numbers in a date with its time. */
const mostNumbers = 6

/**
 * Returns the day that a control shows with this text, as ISO 8601 text. Undefined if there is none. Formats are only
 * known as codes for writing, so the days of the years that the text can mean are tried.
 */
function dayWithText(settings: Readonly<CContentControlDate>, text: string): string | undefined {
  const numbers = (text.match(/\d+/g) ?? []).slice(0, mostNumbers).map(Number)
  const tried = settings.copy()
  for (const year of possibleYears(numbers, new Date(settings.fullDate ?? platform.now()).getUTCFullYear())) {
    for (let time = Date.UTC(year, 0, 1); time < Date.UTC(year + 1, 0, 1); time += millisecondsPerDay) {
      tried.fullDate = dateText(time)
      if (formatControlDate(tried) === text) return tried.fullDate
    }
  }
  return undefined
}

/**
 * Returns the years that the numbers in a date can mean, also without their century. Years near `expected` come first,
 * which is also the year of a date that shows none.
 */
function possibleYears(numbers: readonly number[], expected: number): readonly number[] {
  const century = expected - (expected % 100)
  const years = numbers.flatMap(number =>
    number > 99 ? number : [century - 100, century, century + 100].map(start => start + number),
  )
  return [...new Set([expected, ...years])]
    .filter(year => 99 < year && year <= 9999)
    .toSorted((a, b) => Math.abs(a - expected) - Math.abs(b - expected))
}
