/**
 * Codes of number formats: for the numbers that files contain instead of common codes, and for the choices of a user.
 */
import { type EastAsianWriting, eastAsianWriting } from './cjk-numerals'
import { generalCode } from './format-tokens'
import { currentLocale, type LocaleInfo } from './locales'
import { NumberFormatKind } from './number-format'

const fixedCodes: ReadonlyMap<number, string> = new Map([
  [0, generalCode],
  [1, '0'],
  [2, '0.00'],
  [3, '#,##0'],
  [4, '#,##0.00'],
  [9, '0%'],
  [10, '0.00%'],
  [11, '0.00E+00'],
  [12, '# ?/?'],
  [13, '# ??/??'],
  [15, 'd-mmm-yy'],
  [16, 'd-mmm'],
  [17, 'mmm-yy'],
  [18, 'h:mm AM/PM'],
  [19, 'h:mm:ss AM/PM'],
  [20, 'h:mm'],
  [21, 'h:mm:ss'],
  [37, '#,##0_);(#,##0)'],
  [38, '#,##0_);[Red](#,##0)'],
  [39, '#,##0.00_);(#,##0.00)'],
  [40, '#,##0.00_);[Red](#,##0.00)'],
  [45, 'mm:ss'],
  [46, '[h]:mm:ss'],
  [47, 'mm:ss.0'],
  [48, '##0.0E+0'],
  [49, '@'],
  // Numbers in Thai files.
  [59, '0'],
  [60, '0.00'],
  [61, '#,##0'],
  [62, '#,##0.00'],
  [67, '0%'],
  [68, '0.00%'],
  [69, '# ?/?'],
  [70, '# ??/??'],
  [71, 'd/m/bbbb'],
  [72, 'd-mmm-bb'],
  [73, 'd-mmm'],
  [74, 'mmm-bb'],
  [75, 'h:mm'],
  [76, 'h:mm:ss'],
  [77, 'd/m/bbbb h:mm'],
  [78, 'mm:ss'],
  [79, '[h]:mm:ss'],
  [80, 'mm:ss.0'],
  [81, 'd/m/bb'],
])

const shortDateId = 14
const dateTimeId = 22

/** Codes that depend on the user's locale, by format number. */
const localeCodes: ReadonlyMap<number, (locale: LocaleInfo) => string> = new Map([
  [5, locale => currencyPair(locale, 0, '')],
  [6, locale => currencyPair(locale, 0, '[Red]')],
  [7, locale => currencyPair(locale, 2, '')],
  [8, locale => currencyPair(locale, 2, '[Red]')],
  [shortDateId, shortDateCode],
  [dateTimeId, dateTimeCode],
  [41, locale => accountingCode(locale, 0, '')],
  [42, locale => accountingCode(locale, 0)],
  [43, locale => accountingCode(locale, 2, '')],
  [44, locale => accountingCode(locale, 2)],
])

/** Additional format numbers in East Asian files. The numbers of one row have the same code. */
const eastAsianIds: readonly (readonly number[])[] = [
  [27, 36, 50, 57],
  [28, 29, 51, 54, 58],
  [30],
  [31],
  [32],
  [33],
  [34, 52, 55],
  [35, 53, 56],
]

/** Codes for the rows of `eastAsianIds`, in the same order. */
const eastAsianCodes: Readonly<Record<EastAsianWriting, readonly string[]>> = {
  'zh-Hant': [
    '[$-404]e/m/d',
    '[$-404]e"年"m"月"d"日"',
    'm/d/yy',
    'yyyy"年"m"月"d"日"',
    'hh"時"mm"分"',
    'hh"時"mm"分"ss"秒"',
    '上午/下午hh"時"mm"分"',
    '上午/下午hh"時"mm"分"ss"秒"',
  ],
  'zh-Hans': [
    'yyyy"年"m"月"',
    'm"月"d"日"',
    'm-d-yy',
    'yyyy"年"m"月"d"日"',
    'h"时"mm"分"',
    'h"时"mm"分"ss"秒"',
    '上午/下午h"时"mm"分"',
    '上午/下午h"时"mm"分"ss"秒"',
  ],
  ja: [
    '[$-411]ge.m.d',
    '[$-411]ggge"年"m"月"d"日"',
    'm/d/yy',
    'yyyy"年"m"月"d"日"',
    'h"時"mm"分"',
    'h"時"mm"分"ss"秒"',
    'yyyy"年"m"月"',
    'm"月"d"日"',
  ],
  ko: [
    'yyyy"年" mm"月" dd"日"',
    'mm-dd',
    'mm-dd-yy',
    'yyyy"년" mm"월" dd"일"',
    'h"시" mm"분"',
    'h"시" mm"분" ss"초"',
    'yyyy-mm-dd',
    'yyyy-mm-dd',
  ],
}

/** Format numbers that have the code of another number in simplified Chinese. */
const simplifiedIds = new Map([
  [52, 27],
  [53, 28],
])

function eastAsianCode(id: number, locale: LocaleInfo): string | undefined {
  const writing = eastAsianWriting(locale.tag)
  const eastAsianId = (writing === 'zh-Hans' ? simplifiedIds.get(id) : undefined) ?? id
  const row = eastAsianIds.findIndex(ids => ids.includes(eastAsianId))
  if (row < 0) return undefined
  if (writing) return eastAsianCodes[writing][row]
  // In other languages, the dates of East Asian files are shown in the user's own format.
  return id === 32 ? 'h:mm' : id === 33 ? 'h:mm:ss' : shortDateCode(locale)
}

/** Returns the code of a format number that files can contain without a code. Returns "General" for unknown numbers. */
export function builtInFormatCode(id: number, locale = currentLocale()): string {
  return fixedCodes.get(id) ?? localeCodes.get(id)?.(locale) ?? eastAsianCode(id, locale) ?? generalCode
}

const firstForeignId = 59
const idsByCode = new Map([...fixedCodes].filter(([id]) => id < firstForeignId).map(([id, code]) => [code, id]))

/**
 * Returns the format number of a code, or undefined if files must contain the code itself. The short date of the locale
 * has a number too, and so has the short date with its time.
 */
export function builtInFormatId(code: string, locale = currentLocale()): number | undefined {
  const id = idsByCode.get(code)
  if (id !== undefined) return id
  return [shortDateId, dateTimeId].find(each => builtInFormatCode(each, locale) === code)
}

const dateLetters = ['d', 'dd', 'm', 'mm', 'yy', 'yyyy']

export function shortDateCode({ shortDateOrder }: LocaleInfo): string {
  return Array.from(shortDateOrder, digit => dateLetters[Number(digit)]).join('/')
}

/** Returns the code of a date with its time. A year at the end has only two digits, to save width. */
export function dateTimeCode(locale: LocaleInfo): string {
  return `${shortDateCode(locale).replace(/yyyy$/, 'yy')} h:mm`
}

/** Returns the code of a day without its year. */
export function dayOfYearCode({ tag }: LocaleInfo): string {
  const writing = eastAsianWriting(tag)
  if (!writing) return 'd-mmm'
  return writing === 'ko' ? 'm"월" d"일"' : 'm"月"d"日"'
}

/** Returns the code of a month with its year. */
export function monthCode({ tag }: LocaleInfo): string {
  const writing = eastAsianWriting(tag)
  if (!writing) return 'mmm-yy'
  return writing === 'ko' ? 'yyyy"년" m"월"' : 'yyyy"年"m"月"'
}

/** Largest number of decimal places that formats can show for seconds. */
const mostSecondDecimals = 3

/** Returns the code of seconds, such as "ss.00". Additional decimal places are left out. */
export function secondsCode(decimalPlaces: number): string {
  return decimalPlaces > 0 ? `ss.${'0'.repeat(Math.min(decimalPlaces, mostSecondDecimals))}` : 'ss'
}

function numberPart(decimalPlaces: number, isGrouped: boolean): string {
  const decimals = decimalPlaces > 0 ? `.${'0'.repeat(decimalPlaces)}` : ''
  return (isGrouped ? '#,##0' : '0') + decimals
}

function symbolCode(symbol: string): string {
  return symbol === '' ? '' : `"${symbol.replaceAll('"', '')}"`
}

interface CurrencyOptions {
  /** Whether the symbol is shown. If not, a symbol after the number is replaced by empty space. */
  readonly showsSymbol?: boolean
  /** Symbol that replaces the one of the locale. It can contain a locale id: "€-407". */
  readonly currencyText?: string | undefined
  readonly hasRedNegatives?: boolean
}

/** Returns the code of an amount, with the symbol in the position that the locale uses. */
export function buildCurrencyFormatCode(
  locale: LocaleInfo,
  decimalPlaces: number,
  { showsSymbol = true, currencyText, hasRedNegatives = false }: CurrencyOptions = {},
): string {
  const number = numberPart(decimalPlaces, true)
  const symbol = currencyText === undefined ? symbolCode(locale.currencySymbol) : `[$${currencyText}]`
  const blank = '\\ '
  const before = showsSymbol ? symbol + (currencyText === undefined ? '' : blank) : ''
  const spacedBefore = showsSymbol ? symbol + blank : ''
  const after = showsSymbol ? symbol : Array.from(locale.currencySymbol, character => `_${character}`).join('')
  const code = placeSymbol(locale.currencyPattern)
  return hasRedNegatives ? `${code};[Red]${code}` : code

  function placeSymbol(pattern: number): string {
    switch (pattern) {
      case 0:
      case 1:
      case 14:
        return before + number
      case 4:
      case 5:
      case 6:
      case 7:
      case 15:
        return number + after
      case 8:
      case 13:
        return number + blank + after
      default:
        return spacedBefore + number
    }
  }
}

/**
 * Returns the codes for positive and negative amounts. Negative ones are in parentheses if the symbol is directly
 * before the number, and have a minus sign otherwise.
 */
function currencyPair(locale: LocaleInfo, decimalPlaces: number, color: string): string {
  const code = buildCurrencyFormatCode(locale, decimalPlaces)
  return locale.currencyPattern === 0 ? `${code}_);${color}(${code})` : `${code};${color}-${code}`
}

/** Returns a code that aligns symbols and digits in a column. */
function accountingCode(locale: LocaleInfo, decimalPlaces: number, symbol = locale.currencySymbol): string {
  const number = numberPart(decimalPlaces, true)
  const nothing = `"-"${'?'.repeat(decimalPlaces)}`
  if (locale.currencyPattern === 0 || locale.currencyPattern === 9) {
    const lead = `_(${symbolCode(symbol)}* `
    return `${lead}${number}_);${lead}(${number});${lead}${nothing}_);_(@_)`
  }
  const tail = symbol === '' ? '_-' : ` ${symbolCode(symbol)}_-`
  return `_-* ${number}${tail};-* ${number}${tail};_-* ${nothing}${tail};_-@_-`
}

export interface FormatChoice {
  readonly kind: NumberFormatKind
  readonly decimalPlaces?: number
  readonly isGrouped?: boolean
  readonly hasRedNegatives?: boolean
  /** Locale of the format. By default, the user's own. */
  readonly locale?: LocaleInfo
}

/** Returns the code for the format that a user has chosen from a list. */
export function buildNumberFormatCode(choice: FormatChoice): string {
  const { kind, decimalPlaces = 2, isGrouped = false, hasRedNegatives = false, locale = currentLocale() } = choice
  const number = numberPart(decimalPlaces, isGrouped)
  switch (kind) {
    case NumberFormatKind.Number:
      return hasRedNegatives ? `${number};[Red]${number}` : number
    case NumberFormatKind.Scientific:
      return `${numberPart(decimalPlaces, false)}E+00`
    case NumberFormatKind.Accounting:
      return accountingCode(locale, decimalPlaces)
    case NumberFormatKind.Currency:
      return buildCurrencyFormatCode(locale, decimalPlaces, { hasRedNegatives })
    case NumberFormatKind.Date:
      return shortDateCode(locale)
    case NumberFormatKind.Time:
      return 'h:mm:ss'
    case NumberFormatKind.Percent:
      return `${number}%`
    case NumberFormatKind.Fraction:
      return '# ?/?'
    case NumberFormatKind.Text:
      return '@'
    default:
      return generalCode
  }
}
