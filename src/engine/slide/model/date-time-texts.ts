import { NumberFormatCache } from '../../cell/format/numbers/number-format'
import { shortDateCode } from '../../cell/format/numbers/format-codes'
import { currentLocale, findLocale, type LocaleInfo } from '../../cell/format/numbers/locales'
import { localSerial } from '../../cell/format/numbers/serial-date'

/** A date on slides. It has either a `type` and is kept up to date, or a fixed `text`. */
export interface DateTimeRecord {
  /** A format from "datetime1" to "datetime13". */
  readonly type?: string | undefined
  readonly text?: string | undefined
  /** Windows language identifier. If it is missing, the user's language is used. */
  readonly language?: number | undefined
}

const times = ['HH:mm', 'HH:mm:ss']
const timesWithHalves = ['h:mm AM/PM', 'h:mm:ss AM/PM']

/** Returns the number format codes for "datetime1" to "datetime13". */
function codesFor(locale: LocaleInfo): readonly string[] {
  const short = shortDateCode(locale)
  return [
    short,
    locale.longDateCode,
    'd MMMM yyyy',
    'MMMM d, yyyy',
    'd-MMM-yy',
    'MMMM yy',
    'MMM-yy',
    `${short} ${timesWithHalves[0]}`,
    `${short} ${timesWithHalves[1]}`,
    ...times,
    ...timesWithHalves,
  ]
}

const localeOf = (language: number | undefined): LocaleInfo =>
  (language === undefined ? undefined : findLocale(language)) ?? currentLocale()

function textFor(code: string, locale: LocaleInfo): string {
  return NumberFormatCache.get(code).formatToText(localSerial(), { locale, withoutCache: true })
}

/** Returns the current date and time in a format such as "datetime1". Unknown types give the short date. */
export function dateTimeText(type: string, language?: number): string {
  const locale = localeOf(language)
  const codes = codesFor(locale)
  return textFor(codes[Number(type.slice('datetime'.length)) - 1] ?? codes[0]!, locale)
}

/** Returns the current date and time in all formats, by type. */
export function getDateTimeFormats(language?: number): ReadonlyMap<string, string> {
  const locale = localeOf(language)
  return new Map(codesFor(locale).map((code, index) => [`datetime${index + 1}`, textFor(code, locale)]))
}
