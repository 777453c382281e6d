/** Numbers in the writing of East Asia. */

const digitValues = new Map([
  ...Array.from('〇一二三四五六七八九', (digit, value) => [digit, value] as const),
  ...Array.from('零壹贰叁肆伍陆柒捌玖', (digit, value) => [digit, value] as const),
  ['○', 0] as const,
  ['两', 2] as const,
])

/**
 * Reads a whole number: digits, numerals that stand for digits one after another (`positional`), or numerals up to 99 with
 * their tens. Undefined for any other text.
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

/** The digit sets that a "[DBNum1]" to "[DBNum3]" bracket names: small, financial and full-width numerals. */
export interface NumeralSet {
  readonly digits: string
  /** Ten, hundred, thousand, then ten thousand and its powers; missing where only digits are replaced. */
  readonly units?: string
  /** Where a one is written in front of ten, hundred and thousand. */
  readonly ones?: 'never' | 'except leading ten' | 'always'
}

const smallDigits = '〇一二三四五六七八九'
const fullWidth: NumeralSet = { digits: '０１２３４５６７８９' }
const numeralSets: Readonly<Record<EastAsianWriting, readonly NumeralSet[]>> = {
  'zh-Hans': [
    { digits: smallDigits, units: '十百千万亿兆', ones: 'except leading ten' },
    { digits: '零壹贰叁肆伍陆柒捌玖', units: '拾佰仟万亿兆', ones: 'always' },
    fullWidth,
  ],
  'zh-Hant': [
    { digits: smallDigits, units: '十百千萬億兆', ones: 'except leading ten' },
    { digits: '零壹貳參肆伍陸柒捌玖', units: '拾佰仟萬億兆', ones: 'always' },
    fullWidth,
  ],
  ja: [
    { digits: smallDigits, units: '十百千万億兆' },
    { digits: '〇壱弐参四伍六七八九', units: '拾百阡萬億兆', ones: 'always' },
    fullWidth,
  ],
  ko: [
    { digits: '０一二三四五六七八九', units: '十百千万億兆', ones: 'except leading ten' },
    { digits: '零壹貳參四五六七八九', units: '拾百阡萬億兆', ones: 'always' },
    fullWidth,
  ],
}

export type EastAsianWriting = 'zh-Hans' | 'zh-Hant' | 'ja' | 'ko'

/** How the language of the tag is written; undefined for languages that write no such numerals. */
export function eastAsianWriting(languageTag: string): EastAsianWriting | undefined {
  if (/^zh-(TW|HK|MO)/.test(languageTag)) return 'zh-Hant'
  if (/^zh\b/.test(languageTag)) return 'zh-Hans'
  return (['ja', 'ko'] as const).find(language => languageTag.startsWith(`${language}-`))
}

/** `dbNum`: 1 to 3. Undefined for other numbers and for languages that have no such digits. */
export function findNumerals(dbNum: number, languageTag: string): NumeralSet | undefined {
  const writing = eastAsianWriting(languageTag)
  return writing && numeralSets[writing][dbNum - 1]
}

/** Every digit by itself; other characters stay. */
export function replaceDigits(text: string, numerals: NumeralSet): string {
  return text.replace(/\d/g, digit => numerals.digits[Number(digit)]!)
}

/** A whole number as it is counted: 十二, 三百〇五. Without units, and beyond them, every digit by itself. */
export function countInNumerals(integer: string, numerals: NumeralSet): string {
  const { digits, units, ones = 'never' } = numerals
  if (units === undefined || integer.length > 4 * (units.length - 2)) return replaceDigits(integer, numerals)
  let text = ''
  let isZeroPending = false
  let groupHasDigits = false
  for (let index = 0; index < integer.length; index++) {
    const digit = Number(integer[index])
    const place = integer.length - 1 - index
    const unit = place % 4
    if (digit > 0) {
      if (isZeroPending && ones !== 'never') text += digits[0]!
      isZeroPending = false
      groupHasDigits = true
      const isLeadingTen = unit === 1 && text === ''
      const isBareUnit = digit === 1 && unit > 0 && (ones === 'never' || (ones !== 'always' && isLeadingTen))
      text += (isBareUnit ? '' : digits[digit]!) + (unit > 0 ? units[unit - 1]! : '')
    } else isZeroPending = text !== ''
    if (unit === 0 && place > 0 && groupHasDigits) {
      text += units[2 + place / 4]!
      groupHasDigits = false
    }
  }
  return text === '' ? digits[0]! : text
}
