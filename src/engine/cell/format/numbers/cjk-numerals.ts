/** East Asian numerals, as cells show and read them. */
import {
  fullWidthDigits,
  japaneseFormalNumerals,
  japaneseNumerals,
  simplifiedFormalNumerals,
  simplifiedNumerals,
  traditionalFormalNumerals,
  traditionalNumerals,
  type Numerals,
} from '../../../common/base/east-asian-numerals'

const digitValues = new Map([
  ...Array.from(simplifiedNumerals.digits, (digit, value) => [digit, value] as const),
  ...Array.from(simplifiedFormalNumerals.digits, (digit, value) => [digit, value] as const),
  ['○', 0] as const,
  ['两', 2] as const,
])

/**
 * Reads a whole number that is written in digits or numerals. If `positional` is true, each numeral is one digit.
 * Otherwise they form a number up to 99, with "十" for ten. Returns undefined for other texts.
 */
export function readCjkNumber(text: string, positional: boolean): number | undefined {
  if (/^\d+$/.test(text)) return Number(text)
  const values = Array.from(text, character => (character === '十' ? 10 : digitValues.get(character)))
  if (values.length === 0 || values.includes(undefined)) return undefined
  if (positional) return values.includes(10) ? undefined : Number(values.join(''))
  const [first = 0, second, third = 0] = values
  if (values.length === 1) return first
  if (first === 10 && values.length === 2 && isCounted(second)) return 10 + second
  const isTens = isCounted(first) && second === 10 && (values.length === 2 || (values.length === 3 && isCounted(third)))
  return isTens ? 10 * first + third : undefined
}

function isCounted(value: number | undefined): value is number {
  return value !== undefined && value > 0 && value < 10
}

/** Numerals for the codes "[DBNum1]" to "[DBNum3]": simple, formal and full-width ones. */
const numeralSets: Readonly<Record<EastAsianWriting, readonly Numerals[]>> = {
  'zh-Hans': [simplifiedNumerals, simplifiedFormalNumerals, fullWidthDigits],
  'zh-Hant': [traditionalNumerals, traditionalFormalNumerals, fullWidthDigits],
  ja: [japaneseNumerals, japaneseFormalNumerals, fullWidthDigits],
  ko: [
    { digits: '０一二三四五六七八九', units: '十百千万億兆', gap: '０', withoutOne: 'first ten' },
    { digits: '零壹貳參四五六七八九', units: '拾百阡萬億兆', gap: '零' },
    fullWidthDigits,
  ],
}

export type EastAsianWriting = 'zh-Hans' | 'zh-Hant' | 'ja' | 'ko'

/** Returns the East Asian writing of a language, or undefined for other languages. */
export function eastAsianWriting(languageTag: string): EastAsianWriting | undefined {
  if (/^zh-(TW|HK|MO)/.test(languageTag)) return 'zh-Hant'
  if (/^zh\b/.test(languageTag)) return 'zh-Hans'
  return (['ja', 'ko'] as const).find(language => languageTag.startsWith(`${language}-`))
}

/**
 * Returns the numerals for the code "[DBNum1]", "[DBNum2]" or "[DBNum3]". `dbNum` is the number in the code. Returns
 * undefined for other numbers, and for languages outside East Asia.
 */
export function findNumerals(dbNum: number, languageTag: string): Numerals | undefined {
  const writing = eastAsianWriting(languageTag)
  return writing && numeralSets[writing][dbNum - 1]
}
