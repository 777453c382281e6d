/** Reads and writes dates in the formats that form scripts use. */
import { findLocale, type LocaleInfo, neutralLocale } from '../../../cell/format/numbers/locales'
import { NumberFormatSyntax } from '../../../cell/format/numbers/number-format-section'
import { type NumberFormat, NumberFormatCache, NumberFormatKind } from '../../../cell/format/numbers/number-format'
import { DateSystem, millisecondsPerDay } from '../../../cell/format/numbers/serial-date'
import { TypedNumberParser } from '../../../cell/format/numbers/typed-numbers'
import { shownDateReader } from './dates-as-shown'

/** Date formats that `AFDate_Format` identifies by their index. */
export const dateFormats = [
  'm/d',
  'm/d/yy',
  'mm/dd/yy',
  'mm/yy',
  'd-mmm',
  'd-mmm-yy',
  'dd-mmm-yy',
  'yy-mm-dd',
  'mmm-yy',
  'mmmm-yy',
  'mmm d, yyyy',
  'mmmm d, yyyy',
  'm/d/yy h:MM tt',
  'm/d/yy HH:MM',
] as const
/** Time formats that `AFTime_Format` identifies by their index. */
export const timeFormats = ['HH:MM', 'h:MM tt', 'HH:MM:ss', 'h:MM:ss tt'] as const

const englishLocale = 9

interface DateFormat {
  readonly format: NumberFormat
  readonly locale: LocaleInfo
  /** Reads a text that is written exactly in this format, and returns days since 1970. */
  readonly readShown: (text: string) => number | undefined
}

const known = new Map<string, DateFormat>()
const mostKnown = 100

function dateFormat(pattern: string): DateFormat {
  const found = known.get(pattern)
  if (found) return found
  const english = findLocale(englishLocale) ?? neutralLocale
  const format = NumberFormatCache.get(pattern, NumberFormatSyntax.FormDatePattern)
  const locale: LocaleInfo = {
    ...english,
    shortDateOrder: orderOf(pattern) || english.shortDateOrder,
    dateSeparator: /[dmy]([./-])[dmy]/.exec(pattern)?.[1] ?? english.dateSeparator,
    monthNames: english.monthNames.slice(0, 12),
    shortMonthNames: english.shortMonthNames.slice(0, 12),
  }
  const newFormat: DateFormat = { format, locale, readShown: shownDateReader(format.positive.tokens, locale) }
  if (known.size === mostKnown) known.clear()
  known.set(pattern, newFormat)
  return newFormat
}

/** Returns the order of day, month and year in the form that locales use, such as "314" for "m/d/yy". */
export function orderOf(pattern: string): string {
  const withoutTexts = pattern.replaceAll(/'[^']*'?/g, '')
  const codes = { d: '1', m: '3', y: /y{3,}/.test(withoutTexts) ? '5' : '4' }
  const letters = [...new Set(withoutTexts.match(/[dmy]/g))]
  return letters.map(letter => codes[letter as keyof typeof codes]).join('')
}

/**
 * Returns a date in ms since 1970, in UTC. Undefined if the text isn't a date with this pattern. A date isn't accepted
 * as a time of day, nor a time of day as a date.
 */
export function parseFormDate(text: string, pattern: string): number | undefined {
  const { format, locale, readShown } = dateFormat(pattern)
  const shown = toMilliseconds(readShown(text))
  if (shown !== undefined && formatDateValue(shown, pattern).toLowerCase() === text.toLowerCase()) return shown
  const typed = TypedNumberParser.parseDate(text, { locale, format, dateSystem: DateSystem.From1970 })
  const isFitting =
    orderOf(pattern) === ''
      ? typed?.kind === NumberFormatKind.Time && typed.value < 1
      : typed?.kind === NumberFormatKind.Date
  return isFitting ? toMilliseconds(typed?.value) : undefined
}

const toMilliseconds = (days: number | undefined): number | undefined =>
  days === undefined ? undefined : Math.round(days * millisecondsPerDay)

export function formatDateValue(time: number, pattern: string): string {
  const { format, locale } = dateFormat(pattern)
  const [first] = format.format(time / millisecondsPerDay, { locale, dateSystem: DateSystem.From1970 })
  return first?.text ?? ''
}
