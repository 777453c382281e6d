/** How each language and region writes numbers and dates, and which of them is the user's. */
import { lazy } from '../../../common/base/lazy'
import { onResetEngine } from '../../../common/base/reset-engine'
import { localeLines, nameLines } from './locale-rows'

/** A variant is a copy with other fields: `{ ...locale, decimalSeparator: ',' }`. */
export interface LocaleInfo {
  /** The number that office documents write for the language. */
  readonly lcid: number
  /** Language tag, such as "en-US". */
  readonly tag: string
  /** May be empty. */
  readonly currencySymbol: string
  /** Where the symbol stands: 0 before the number, 9 before it with a blank, 5 after it, 8 after it with a blank. */
  readonly currencyPattern: number
  readonly decimalSeparator: string
  readonly groupSeparator: string
  /** From the decimal separator outwards; the last one repeats. */
  readonly groupSizes: readonly number[]
  readonly listSeparator: string
  /** January first, as a month stands alone or beside a year. */
  readonly monthNames: readonly string[]
  readonly monthNamesBesideDay: readonly string[]
  readonly shortMonthNames: readonly string[]
  readonly shortMonthNamesBesideDay: readonly string[]
  /** Sunday first. */
  readonly weekdayNames: readonly string[]
  readonly shortWeekdayNames: readonly string[]
  /** One character each in East Asian languages, elsewhere the short names. */
  readonly shortestWeekdayNames: readonly string[]
  readonly amDesignator: string
  readonly pmDesignator: string
  /**
   * Three digits in the order of the short date: 0 or 1 the day, 2 or 3 the month, 4 or 5 the year. The second of each pair is
   * the long form, with two digits or, for the year, four.
   */
  readonly shortDateOrder: string
  readonly dateSeparator: string
  /** Format codes of the date with its weekday, and of the time with seconds. */
  readonly longDateCode: string
  readonly timeCode: string
}

const americanLcid = 1033

/** Languages without a country whose number does not lead to their usual one. */
const usualLocales = new Map([
  [0x0004, 2052],
  [0x7804, 2052],
  [0x641a, 8218],
  [0x681a, 5146],
  [0x781a, 5146],
  [0x6c1a, 10266],
  [0x7c1a, 10266],
  [0x701a, 9242],
])

const known = new Map<number, LocaleInfo>()
/** The rows as they stand: most of them nobody reads. */
const rowsByLcid = lazy(() => new Map(linesOf(localeLines).map(row => [Number.parseInt(row), row])))

function linesOf(table: string): string[] {
  return table.slice(1).replaceAll('~', '\u00a0').split('\n')
}

/** The locale of the number or, when there is none, of its language; undefined for an unknown language. */
export function findLocale(lcid: number): LocaleInfo | undefined {
  const found = known.get(lcid)
  if (found) return found
  const row = rowsByLcid().get(lcid)
  const usual = usualLocales.get(lcid) ?? 0x400 | (lcid & 0x3ff)
  const locale = row ? readLocale(row.split('|')) : usual === lcid ? undefined : findLocale(usual)
  if (locale) known.set(lcid, locale)
  return locale
}

/** By a language tag such as "de-AT", in any case. */
export function findLocaleByTag(tag: string): LocaleInfo | undefined {
  const wanted = tag.toLowerCase()
  for (const [lcid, row] of rowsByLcid()) if (row.split('|', 2)[1]!.toLowerCase() === wanted) return findLocale(lcid)
  return undefined
}

/** Languages that devices name in two ways, and here in the second. */
const languageNames = new Map([
  ['no', 'nb'],
  ['iw', 'he'],
  ['in', 'id'],
  ['tl', 'fil'],
])

/**
 * As devices name what their users have chosen: "de", "de_CH", "zh-Hant-HK", "en-DE". Without such a country, the usual one of the
 * language.
 */
export function findLocaleOfUser(chosen: string): LocaleInfo | undefined {
  const [first = '', ...others] = chosen.toLowerCase().split(/[-_]/)
  const language = languageNames.get(first) ?? first
  const exact = findLocaleByTag([language, ...others].join('-'))
  if (exact) return exact
  const country = others.find(part => part.length === 2) ?? (others.includes('hant') ? 'tw' : '')
  const ofCountry = findLocaleByTag(`${language}-${country}`)
  if (ofCountry) return ofCountry
  const isOfLanguage = (tag = '') => tag.toLowerCase().startsWith(`${language}-`)
  for (const [lcid, row] of rowsByLcid()) {
    if (!isOfLanguage(row.split('|', 2)[1])) continue
    const usual = findLocale(lcid & 0x3ff)
    return isOfLanguage(usual?.tag) ? usual : findLocale(lcid)
  }
  return undefined
}

function readLocale(row: readonly string[]): LocaleInfo {
  const [lcid = '', tag = '', namesIndex = '', currencySymbol = '', currencyPattern = ''] = row
  const [decimalSeparator = '', groupSeparator = '', groupSizes = '', shortDateOrder = ''] = row.slice(5)
  const [dateSeparator = '', longDateCode = '', timeCode = ''] = row.slice(9)
  const [long = '', longBesideDay, short = '', shortBesideDay, weekdays = '', shortWeekdays = '', shortest, am, pm] =
    linesOf(nameLines)[Number(namesIndex)]!.split('|')
  return {
    lcid: Number(lcid),
    tag,
    currencySymbol,
    currencyPattern: Number(currencyPattern),
    decimalSeparator,
    groupSeparator,
    groupSizes: groupSizes.split(',').map(Number),
    listSeparator: decimalSeparator === ',' ? ';' : ',',
    monthNames: long.split(','),
    monthNamesBesideDay: (longBesideDay || long).split(','),
    shortMonthNames: short.split(','),
    shortMonthNamesBesideDay: (shortBesideDay || short).split(','),
    weekdayNames: weekdays.split(','),
    shortWeekdayNames: shortWeekdays.split(','),
    shortestWeekdayNames: (shortest || shortWeekdays).split(','),
    amDesignator: am ?? 'AM',
    pmDesignator: pm ?? 'PM',
    shortDateOrder,
    dateSeparator,
    longDateCode,
    timeCode,
  }
}

const american = findLocale(americanLcid)!

/** English without a country and a currency. */
export const neutralLocale: LocaleInfo = { ...american, lcid: 127, tag: '', currencySymbol: '' }

let current = american
onResetEngine(() => (current = american))

/** The user's locale. */
export function currentLocale(): LocaleInfo {
  return current
}

export function setCurrentLocale(locale: LocaleInfo): void {
  current = locale
}

/** The old sign of the rouble: the only common one with more than one character. */
export const roubleSign = 'р.'
/** They mark an amount in every locale. */
export const currencySigns: readonly string[] = ['$', '€', '£', '¥', roubleSign]

/** Characters that people type for one another. */
const alikeSeparators = [' \u00a0\u202f', "'’"]

/** The locale's group separator, or what people type for it. */
export function isGroupSeparator(character: string, { groupSeparator }: LocaleInfo): boolean {
  if (character === groupSeparator || groupSeparator === '') return character === groupSeparator
  return alikeSeparators.some(alike => alike.includes(groupSeparator) && alike.includes(character))
}

/** A group separator follows the digit that has `following` more behind it in front of the decimal separator. */
export function isGroupEnd(following: number, { groupSizes }: LocaleInfo): boolean {
  let rest = following
  for (const size of groupSizes) {
    if (rest <= size) return rest === size
    rest -= size
  }
  return rest % (groupSizes.at(-1) ?? 3) === 0
}
