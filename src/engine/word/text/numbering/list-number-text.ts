import {
  countInNumerals,
  replaceDigits,
  simplifiedNumerals,
  traditionalNumerals,
  type Numerals,
} from '../../../common/base/east-asian-numerals'
import { isLanguage, PrimaryLanguage } from '../props/run-language'
import { isFormatWithoutNumber, NumberingFormat as Format } from './numbering-format'
import {
  additiveSeries,
  digitSeries,
  earthlyBranches,
  heavenlyStems,
  letterSeries,
  numeralSeries,
  signSeries,
  type AdditiveSigns,
} from './number-series'
import {
  englishOrdinal,
  spellEnglish,
  spellEnglishOrdinal,
  spellHindi,
  spellKorean,
  spellThai,
  spellVietnamese,
} from './spelled-numbers'

interface NumberTextOptions {
  /** Windows language identifier, English if undefined. Formats such as `cardinalText` have words for English only. */
  readonly language?: number | undefined
  /** Whether this is the number of a higher level in a marker with legal numbering. Such a number is always decimal. */
  readonly isLegal?: boolean
}

/** Returns the text of a number, or undefined if the format doesn't reach that far. */
type WriteNumber = (value: number) => string | undefined

/**
 * Returns the text of a number, for list markers, page numbers, notes and fields. Numbers for which the format has no
 * text are decimal. Formats that show no number, such as bullets, give an empty string.
 */
export function formatListNumber(
  value: number,
  format: Format,
  { language = PrimaryLanguage.English, isLegal = false }: NumberTextOptions = {},
): string {
  if (isFormatWithoutNumber(format)) return ''
  const write =
    writers.get(format) ?? (isLanguage(language, PrimaryLanguage.English) ? englishWriters.get(format) : undefined)
  return (value > 0 && !isLegal ? write?.(value) : undefined) ?? String(value)
}

const writers = new Map<Format, WriteNumber>([
  ...letterSeries.map(([format, letters]) => [format, inLetters(Array.from(letters))] as const),
  ...signSeries.map(([format, signs]) => [format, asSign(Array.from(signs))] as const),
  ...digitSeries.map(([format, digits]) => [format, digitByDigit(digits)] as const),
  ...additiveSeries.map(([format, signs]) => [format, inAdditiveSigns(signs)] as const),
  ...numeralSeries.map(([format, numerals]) => [format, inNumerals(numerals)] as const),
  [Format.decimalZero, value => String(value).padStart(2, '0')],
  [Format.hex, value => value.toString(16).toUpperCase()],
  [Format.numberInDash, value => `- ${value} -`],
  [Format.ideographZodiacTraditional, inSixtyYearCycle],
  [Format.chineseCounting, inNumerals(simplifiedNumerals, 99)],
  [Format.taiwaneseCounting, inNumerals(traditionalNumerals, 19)],
  [Format.koreanLegal, spellKorean],
  [Format.vietnameseCounting, spellVietnamese],
  [Format.hindiCounting, spellHindi],
  [Format.thaiCounting, spellThai],
  [Format.bahtText, value => `${spellThai(value)}บาทถ้วน`],
])

const englishWriters = new Map<Format, WriteNumber>([
  [Format.ordinal, englishOrdinal],
  [Format.cardinalText, value => capitalized(spellEnglish(value))],
  [Format.ordinalText, value => capitalized(spellEnglishOrdinal(value))],
  [Format.dollarText, value => `${capitalized(spellEnglish(value))} and 00/100`],
])

function capitalized(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}

/** Largest number of times that a letter is repeated. */
const mostRepeats = 30

function inLetters(letters: readonly string[]): WriteNumber {
  return value => {
    const repeats = Math.ceil(value / letters.length)
    return repeats <= mostRepeats ? letters[(value - 1) % letters.length]?.repeat(repeats) : undefined
  }
}

function asSign(signs: readonly string[]): WriteNumber {
  return value => signs[value - 1]
}

function digitByDigit(digits: string): WriteNumber {
  return value => replaceDigits(String(value), { digits })
}

function inAdditiveSigns({ limit, signs }: AdditiveSigns): WriteNumber {
  return value => {
    if (value > limit) return undefined
    let rest = value
    let text = ''
    for (const [worth, sign] of signs) {
      for (; rest >= worth; rest -= worth) text += sign
    }
    return text
  }
}

/** Returns a function that writes numbers in numerals. Numbers above the limit are written digit by digit. */
function inNumerals(numerals: Numerals, limit = Infinity): WriteNumber {
  return value => (value <= limit ? countInNumerals : replaceDigits)(String(value), numerals)
}

function inSixtyYearCycle(value: number): string | undefined {
  return value <= 60
    ? heavenlyStems.charAt((value - 1) % heavenlyStems.length) +
        earthlyBranches.charAt((value - 1) % earthlyBranches.length)
    : undefined
}
