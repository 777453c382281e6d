/** Number and date formats of languages and regions, and the locale of the user. */
import { lazy } from '../../../common/base/lazy'
import { onResetEngine } from '../../../common/base/reset-engine'
import { localeLines, nameLines } from './locale-rows'

/**
 * Number and date formats of a language or region. Variants are copies with other fields: `{ ...locale,
 * decimalSeparator: ',' }`.
 */
export interface LocaleInfo {
  /** Number of the language in office documents, such as 1033. */
  readonly lcid: number
  /** Language tag, such as "en-US". */
  readonly tag: string
  /** Can be empty. */
  readonly currencySymbol: string
  /**
   * Position of the currency symbol: 0 is before the number, 9 before it with a space, 5 after it, 8 after it with a
   * space.
   */
  readonly currencyPattern: number
  readonly decimalSeparator: string
  readonly groupSeparator: string
  /** Sizes of the digit groups, from the decimal separator to the left. The last one repeats. */
  readonly groupSizes: readonly number[]
  readonly listSeparator: string
  /** Names from January on, as they are used alone or beside a year. */
  readonly monthNames: readonly string[]
  /** Names from January on, as they are used beside a day. */
  readonly monthNamesBesideDay: readonly string[]
  /** Short names from January on, as they are used alone or beside a year. */
  readonly shortMonthNames: readonly string[]
  /** Short names from January on, as they are used beside a day. */
  readonly shortMonthNamesBesideDay: readonly string[]
  /** Names from Sunday on. */
  readonly weekdayNames: readonly string[]
  /** Short names from Sunday on. */
  readonly shortWeekdayNames: readonly string[]
  /** One character each in East Asian languages, otherwise the same as the short names. */
  readonly shortestWeekdayNames: readonly string[]
  readonly amDesignator: string
  readonly pmDesignator: string
  /**
   * Three digits for the parts of the short date, in their order. 0 and 1 are the day, 2 and 3 the month, 4 and 5 the
   * year. The odd digits mean the long form, with two digits for day and month and four for the year.
   */
  readonly shortDateOrder: string
  readonly dateSeparator: string
  /** Format code of the date with its weekday. */
  readonly longDateCode: string
  /** Format code of the time with seconds. */
  readonly timeCode: string
}

const americanLcid = 1033

/** Usual locale ids of languages without a country, where they can't be calculated from the id of the language. */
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
/** Unparsed rows by locale id. A row is parsed when it is first used, because most of them never are. */
const rowsByLcid = lazy(() => new Map(linesOf(localeLines).map(row => [Number.parseInt(row), row])))

function linesOf(table: string): string[] {
  return table.slice(1).replaceAll('~', '\u00a0').split('\n')
}

/** Returns the locale with this id, or else the usual one of its language. Undefined for an unknown language. */
export function findLocale(lcid: number): LocaleInfo | undefined {
  const found = known.get(lcid)
  if (found) return found
  const row = rowsByLcid().get(lcid)
  const usual = usualLocales.get(lcid) ?? 0x400 | (lcid & 0x3ff)
  const locale = row ? readLocale(row.split('|')) : usual === lcid ? undefined : findLocale(usual)
  if (locale) known.set(lcid, locale)
  return locale
}

/** Returns all locales one after the other. Each is only parsed when it is needed. */
export function* allLocales(): Generator<LocaleInfo> {
  for (const lcid of rowsByLcid().keys()) yield findLocale(lcid)!
}

/** Returns the locale with a language tag such as "de-AT", regardless of case. Returns undefined if there is none. */
export function findLocaleByTag(tag: string): LocaleInfo | undefined {
  const lowerCaseTag = tag.toLowerCase()
  for (const [lcid, row] of rowsByLcid())
    if (row.split('|', 2)[1]!.toLowerCase() === lowerCaseTag) return findLocale(lcid)
  return undefined
}

/** Language codes of some devices, and the codes that are used here. */
const languageNames = new Map([
  ['no', 'nb'],
  ['iw', 'he'],
  ['in', 'id'],
  ['tl', 'fil'],
])

/**
 * Returns the locale for the language that is set on a device, such as "de", "de_CH", "zh-Hant-HK" or "en-DE". If the
 * language has no locale for that country, returns its usual one. Returns undefined for an unknown language.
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

/** English locale without a country or a currency. */
export const neutralLocale: LocaleInfo = { ...american, lcid: 127, tag: '', currencySymbol: '' }

let current = american
onResetEngine(() => (current = american))

export function currentLocale(): LocaleInfo {
  return current
}

export function setCurrentLocale(locale: LocaleInfo): void {
  current = locale
}

/** Old sign of the rouble. It is the only common currency sign with more than one character. */
export const roubleSign = 'р.'
/** Signs that mark an amount as currency in every locale. */
export const currencySigns: readonly string[] = ['$', '€', '£', '¥', roubleSign]

/** Groups of separators that users type instead of each other. */
const alikeSeparators = [' \u00a0\u202f', "'’"]

/** Whether the character is the locale's group separator, or one that users type instead of it. */
export function isGroupSeparator(character: string, { groupSeparator }: LocaleInfo): boolean {
  if (character === groupSeparator || groupSeparator === '') return character === groupSeparator
  return alikeSeparators.some(alike => alike.includes(groupSeparator) && alike.includes(character))
}

/**
 * Whether a group separator follows a digit. `following` is the number of digits between this one and the decimal
 * separator.
 */
export function isGroupEnd(following: number, { groupSizes }: LocaleInfo): boolean {
  let rest = following
  for (const size of groupSizes) {
    if (rest <= size) return rest === size
    rest -= size
  }
  return rest % (groupSizes.at(-1) ?? 3) === 0
}
