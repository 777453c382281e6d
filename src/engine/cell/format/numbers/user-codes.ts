/**
 * Reads the format codes in formulas. They are written like those in files, whatever the country, but users also write
 * them in the form that is usual in their own.
 */
import { generalCode } from './format-tokens'
import { currentLocale, isGroupSeparator, type LocaleInfo } from './locales'
import { NumberFormat } from './number-format'

interface FormatWords {
  /** Letters for day, month and year. */
  readonly dates: string
  /** Word for "General". */
  readonly general: string
}

/** What users write in format codes, by language. */
const formatWords: ReadonlyMap<string, FormatWords> = new Map([
  ['cs', { dates: 'dmr', general: 'Všeobecný' }],
  ['da', { dates: 'dmå', general: 'Standard' }],
  ['de', { dates: 'tmj', general: 'Standard' }],
  ['el', { dates: 'ημε', general: 'Γενικός τύπος' }],
  ['es', { dates: 'dma', general: 'Estándar' }],
  ['fi', { dates: 'pkv', general: 'Yleinen' }],
  ['fr', { dates: 'jma', general: 'Standard' }],
  ['hu', { dates: 'nhé', general: 'Normál' }],
  ['it', { dates: 'gma', general: 'Standard' }],
  ['ja', { dates: 'dmy', general: 'G/標準' }],
  ['ko', { dates: 'dmy', general: 'G/표준' }],
  ['nb', { dates: 'dmå', general: 'Standard' }],
  ['nl', { dates: 'dmj', general: 'Standaard' }],
  ['nn', { dates: 'dmå', general: 'Standard' }],
  ['pl', { dates: 'dmr', general: 'Standardowy' }],
  ['pt', { dates: 'dma', general: 'Geral' }],
  ['ru', { dates: 'дмг', general: 'Основной' }],
  ['sk', { dates: 'dmr', general: 'Všeobecne' }],
  ['sv', { dates: 'dmå', general: 'Standard' }],
  ['tr', { dates: 'gay', general: 'Genel' }],
  ['uk', { dates: 'дмр', general: 'Загальний' }],
  ['zh', { dates: 'dmy', general: 'G/通用格式' }],
])

/** Returns the code as files contain it: in German "#,##0.00" for "#.##0,00", and "dd.mm.yyyy" for "TT.MM.JJJJ". */
export function codeFromUser(code: string, locale = currentLocale()): string {
  const words = formatWords.get(locale.tag.split('-', 1)[0]!)
  const known = words ? withFileWord(code, words) : code
  return (words && withFileLetters(known, words)) ?? withFileSeparators(known, locale)
}

/** Replaces the user's word for "General", except in quoted text. */
function withFileWord(code: string, { general }: FormatWords): string {
  const pattern = new RegExp(String.raw`("[^"]*"|\\.)|(?<!\p{L})${general}(?!\p{L})`, 'giu')
  return code.replace(pattern, (_, quoted?: string) => quoted ?? generalCode)
}

/** Converts a date code that is written in the letters of the user's language. Returns undefined for other codes. */
function withFileLetters(code: string, { dates: letters }: FormatWords): string | undefined {
  // Quoted text, and a time after the date, are not changed.
  const parts = code.split(/("[^"]*"|\\.|h+:m+(?::s+)?)/i)
  const dates = parts.filter((_, index) => index % 2 === 0).join('')
  const isLetter = (sign: string): boolean => letters.includes(sign.toLowerCase())
  if (/[0#?@]/.test(dates) || !dates.match(/\p{L}/gu)?.every(isLetter)) return undefined
  const toFileLetter = (letter: string): string => 'dmy'[letters.indexOf(letter.toLowerCase())] ?? letter
  return parts.map((part, index) => (index % 2 === 0 ? part.replace(/\p{L}/gu, toFileLetter) : part)).join('')
}

function withFileSeparators(code: string, locale: LocaleInfo): string {
  const { decimalSeparator } = locale
  if (decimalSeparator === '.' && locale.groupSeparator === ',') return code
  const isGroup = (sign: string): boolean => isGroupSeparator(sign, locale)
  const plain = code.replace(/"[^"]*"|\\./g, '')
  const isForeign = ['.', ','].some(sign => plain.includes(sign) && sign !== decimalSeparator && !isGroup(sign))
  const neutralCode = Array.from(plain, sign => (sign === decimalSeparator ? '.' : isGroup(sign) ? ',' : sign)).join('')
  // Codes in files have no separators in these places: groups as in "#.##0", and a decimal comma after "0" or seconds,
  // or before one or two digits. No number has two decimal points, so the dots in "0.000.000" group digits.
  const hasGroupDots = isGroup('.') && /\.[0#?]{3}\./.test(plain)
  const isFromUser = hasGroupDots || /#,##0|\.[0#?]{1,2}(?![0#?])|[0s]\.[0#?]/.test(neutralCode)
  // No group and no second comma can follow a decimal comma, so the commas in "0,000.00" and "0,000,000" aren't decimal.
  const isFromFile = isForeign || /\.[0#?]+(?:\.|,[0#?])/.test(neutralCode)
  if (isFromFile || !isFromUser) return code
  return new NumberFormat(code, { locale, usesLocaleSeparators: true }).toString()
}
