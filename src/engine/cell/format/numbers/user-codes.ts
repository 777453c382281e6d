/**
 * Converts format codes that users write in formulas, in the form that is usual in their country. Formulas also come
 * from other countries, so a code that can't be meant in that form is read like the codes in files.
 */
import { currentLocale, isGroupSeparator, type LocaleInfo } from './locales'
import { NumberFormat } from './number-format'

/** Letters for day, month and year in format codes, by language. */
const dateLetters = new Map([
  ['cs', 'dmr'],
  ['da', 'dmå'],
  ['de', 'tmj'],
  ['el', 'ημε'],
  ['es', 'dma'],
  ['fi', 'pkv'],
  ['fr', 'jma'],
  ['hu', 'nhé'],
  ['it', 'gma'],
  ['nb', 'dmå'],
  ['nl', 'dmj'],
  ['nn', 'dmå'],
  ['pl', 'dmr'],
  ['pt', 'dma'],
  ['ru', 'дмг'],
  ['sk', 'dmr'],
  ['sv', 'dmå'],
  ['tr', 'gay'],
  ['uk', 'дмр'],
])

/** Returns the code as files contain it: in German "#,##0.00" for "#.##0,00", and "dd.mm.yyyy" for "TT.MM.JJJJ". */
export function codeFromUser(code: string, locale = currentLocale()): string {
  return withFileLetters(code, locale) ?? withFileSeparators(code, locale)
}

/** Converts a date code that is written in the letters of the user's language. Returns undefined for other codes. */
function withFileLetters(code: string, { tag }: LocaleInfo): string | undefined {
  const letters = dateLetters.get(tag.split('-', 1)[0]!)
  if (letters === undefined) return undefined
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
  const read = Array.from(plain, sign => (sign === decimalSeparator ? '.' : isGroup(sign) ? ',' : sign)).join('')
  // Decimal places don't begin like the groups of "#,##0", and no group is as short as the decimal places of "0.00".
  if (isForeign || /\.[#?]+0|,[0#?]{1,2}(?![0#?])/.test(read)) return code
  return new NumberFormat(code, { locale, usesLocaleSeparators: true }).toString()
}
