import { countInNumerals, type Numerals, replaceDigits } from '../../../common/base/east-asian-numerals'
import { findEra, hijriDay, hijriMonthNames } from './calendars'
import { type RunList, RunWriter } from './format-runs'
import { type FormatToken, TokenKind } from './format-tokens'
import type { LocaleInfo } from './locales'
import type { FormatContext, NumberFormatSection } from './number-format-section'
import type { DateLayout } from './section-checks'
import { type CalendarDay, type DateParts, DateSystem, millisecondsPerDay, numberFormatDateParts } from './serial-date'

const buddhistYears = 543

/**
 * Returns the runs that show a serial number as date and time, or undefined if it is not a date. `tokens` and `layout`
 * belong to the section, or to the user's own format that replaces it. In workbooks that count from 1904, a negative
 * number is shown like the positive one, with a minus sign.
 */
export function writeDate(
  section: NumberFormatSection,
  tokens: readonly FormatToken[],
  layout: DateLayout,
  serial: number,
  context: FormatContext,
): RunList | undefined {
  const isMirrored = serial < 0 && context.dateSystem === DateSystem.From1904
  const shown = isMirrored ? -serial : serial
  const time = numberFormatDateParts(shown, layout.precision, context.dateSystem)
  if (!time) return undefined
  const elapsed = Math.round((shown * millisecondsPerDay) / layout.precision) * layout.precision
  const output = new DateOutput(section, layout, time, elapsed, context)
  const writer = new RunWriter(section.color)
  if (isMirrored && !section.isOnlyForNegatives) writer.add('-')
  for (const token of tokens) {
    const text = output.textOf(token)
    if (text === undefined) writer.addFixed(token, context.isWithoutWidth)
    else writer.add(text)
  }
  return writer.finish()
}

class DateOutput {
  private readonly layout: DateLayout
  private readonly time: DateParts
  /** Time since serial number 0, in milliseconds. */
  private readonly elapsed: number
  /** Date in the calendar of the section. */
  private readonly date: CalendarDay
  /** Locale for names such as those of weekdays and eras. */
  private readonly names: LocaleInfo
  /** Locale for the names that the codes "mmm" and "ddd" show. */
  private readonly letterNames: LocaleInfo
  private readonly numerals: Numerals | undefined
  private readonly decimalSeparator: string

  constructor(
    section: NumberFormatSection,
    layout: DateLayout,
    time: DateParts,
    elapsed: number,
    context: FormatContext,
  ) {
    this.layout = layout
    this.time = time
    this.elapsed = elapsed
    this.date = layout.isHijri ? hijriDay(time) : time
    this.names = section.namesLocale(context)
    this.letterNames = section.letterNamesLocale(context)
    this.numerals = section.numerals(context)
    this.decimalSeparator = context.locale.decimalSeparator
  }

  /** Returns the text that a token shows, or undefined if it is not a part of a date. */
  textOf(token: FormatToken): string | undefined {
    const { time, elapsed, date, names, letterNames } = this
    switch (token.kind) {
      case TokenKind.Year:
        return token.value > 2 ? this.year(date.year, 4) : this.year(date.year % 100, 2)
      case TokenKind.BuddhistYear: {
        const year = time.year + buddhistYears
        return token.value > 2 ? this.year(year, 4) : this.year(year % 100, 2)
      }
      case TokenKind.YearOfEra: {
        const era = findEra(time, names.tag)
        return era ? this.number(time.year - era.firstYear + 1, token.value) : this.year(time.year, 4)
      }
      case TokenKind.Era:
        return findEra(time, names.tag)?.names[Math.min(token.value, 3) - 1] ?? ''
      case TokenKind.Month:
        return this.month(token.value)
      case TokenKind.Day:
        if (token.value <= 2) return this.number(date.day, token.value)
        return (token.value === 3 ? letterNames.shortWeekdayNames : letterNames.weekdayNames)[time.weekday]
      case TokenKind.Weekday:
        return (token.value === 3 ? names.shortestWeekdayNames : names.weekdayNames)[time.weekday]
      case TokenKind.Hour:
        if (token.isElapsed) return this.number(Math.floor(elapsed / 3_600_000), token.value)
        return this.number(this.layout.hasTwelveHours ? time.hour % 12 || 12 : time.hour, token.value)
      case TokenKind.Minute:
        return this.number(token.isElapsed ? Math.floor(elapsed / 60_000) : time.minute, token.value)
      case TokenKind.Second:
        return this.number(token.isElapsed ? Math.floor(elapsed / 1000) : time.second, token.value)
      case TokenKind.SecondFraction: {
        const digits = String(time.millisecond).padStart(3, '0').padEnd(token.value, '0')
        return this.decimalSeparator + digits.slice(0, token.value)
      }
      case TokenKind.Designator: {
        const isMorning = time.hour < 12
        if (token.value === 'AM/PM') return isMorning ? names.amDesignator : names.pmDesignator
        return token.value.split('/')[isMorning ? 0 : 1]
      }
      case TokenKind.DateSeparator:
        return names.dateSeparator
      default:
        return undefined
    }
  }

  private number(value: number, digits: number): string {
    return this.numerals ? countInNumerals(String(value), this.numerals) : String(value).padStart(digits, '0')
  }

  /** Returns a year. In numerals it is written digit by digit, unlike other numbers. */
  private year(year: number, digits: number): string {
    const text = String(year).padStart(digits, '0')
    return this.numerals ? replaceDigits(text, this.numerals) : text
  }

  private month(letters: number): string {
    const { date, layout, letterNames: names } = this
    if (letters <= 2) return this.number(date.month, letters)
    const index = date.month - 1
    if (layout.isHijri) return hijriMonthNames(names.tag)[index]!
    if (letters === 5) return firstLetter(names.monthNames[index]!)
    if (letters === 3) return (layout.hasDayNumber ? names.shortMonthNamesBesideDay : names.shortMonthNames)[index]!
    return (layout.hasDayNumber ? names.monthNamesBesideDay : names.monthNames)[index]!
  }
}

/** Returns the first letter with its combining marks. */
function firstLetter(name: string): string {
  return /^.\p{M}*/u.exec(name)?.[0] ?? ''
}
