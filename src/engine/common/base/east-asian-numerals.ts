/**
 * The characters with which an East Asian language writes whole numbers. Each digit is followed by its unit, in groups
 * of four digits.
 */
export interface Numerals {
  /** The digits 0 to 9. */
  readonly digits: string
  /** The units 10, 100 and 1000, then 10,000 and its powers. Missing if only the digits are replaced. */
  readonly units?: string
  /** The character for one or more zeros between other digits. */
  readonly gap?: string
  /**
   * Where the digit 1 is left out: before every 10, 100 and 1000, or only before a 10 at the beginning, as in 十二.
   * Undefined if it is always written.
   */
  readonly withoutOne?: 'everywhere' | 'first ten'
}

const digits = '〇一二三四五六七八九'
export const simplifiedNumerals: Numerals = { digits, units: '十百千万亿兆', gap: '〇', withoutOne: 'first ten' }
export const traditionalNumerals: Numerals = { digits, units: '十百千萬億兆', gap: '〇', withoutOne: 'first ten' }
export const japaneseNumerals: Numerals = { digits, units: '十百千万億兆', withoutOne: 'everywhere' }

/** Formal numerals, used in contracts and cheques because they can't be altered by adding a stroke. */
export const simplifiedFormalNumerals: Numerals = { digits: '零壹贰叁肆伍陆柒捌玖', units: '拾佰仟万亿兆', gap: '零' }
/** Formal numerals, used in contracts and cheques because they can't be altered by adding a stroke. */
export const traditionalFormalNumerals: Numerals = { digits: '零壹貳參肆伍陸柒捌玖', units: '拾佰仟萬億兆', gap: '零' }
/** Formal numerals, used in contracts and cheques because they can't be altered by adding a stroke. */
export const japaneseFormalNumerals: Numerals = { digits: '〇壱弐参四伍六七八九', units: '拾百阡萬億兆' }

export const fullWidthDigits: Numerals = { digits: '０１２３４５６７８９' }

/** Replaces each digit 0 to 9 in `text`. Other characters stay. */
export function replaceDigits(text: string, numerals: Numerals): string {
  return text.replace(/\d/g, digit => numerals.digits.charAt(Number(digit)))
}

/**
 * Writes a whole number, given as decimal digits, with units: 十二, 三百〇五. Replaces only the digits if the numerals have
 * no units or the number is too large for them.
 */
export function countInNumerals(integer: string, numerals: Numerals): string {
  const { digits, units, gap = '', withoutOne } = numerals
  if (units === undefined || integer.length > 4 * (units.length - 2)) return replaceDigits(integer, numerals)
  let text = ''
  let isGap = false
  let isGroupEmpty = true
  for (let index = 0; index < integer.length; index++) {
    const digit = Number(integer[index])
    const digitPlace = integer.length - 1 - index
    const placeInGroup = digitPlace % 4
    if (digit > 0) {
      if (isGap) text += gap
      isGap = isGroupEmpty = false
      const isFirstTen = text === '' && placeInGroup === 1
      const isLeftOut = digit === 1 && placeInGroup > 0 && (withoutOne === 'everywhere' || (withoutOne && isFirstTen))
      text += (isLeftOut ? '' : digits.charAt(digit)) + units.charAt(placeInGroup - 1)
    } else isGap = text !== ''
    if (placeInGroup === 0 && digitPlace > 0 && !isGroupEmpty) {
      text += units.charAt(2 + digitPlace / 4)
      // No gap character is needed after the unit of a group, as in 二十万一千.
      isGap = false
      isGroupEmpty = true
    }
  }
  return text || digits.charAt(0)
}
