/** How a language of East Asia writes whole numbers: each digit is followed by its unit, in groups of four. */
export interface Numerals {
  /** 0 to 9. */
  readonly digits: string
  /** Ten, a hundred and a thousand, then ten thousand and its powers. Missing where only digits are replaced. */
  readonly units?: string
  /** Stands where zeros were between other digits. */
  readonly gap?: string
  /** Where a 1 in front of ten, a hundred or a thousand is left out: everywhere, or where the number begins with ten. */
  readonly withoutOne?: 'everywhere' | 'first ten'
}

const digits = '〇一二三四五六七八九'
export const simplifiedNumerals: Numerals = { digits, units: '十百千万亿兆', gap: '〇', withoutOne: 'first ten' }
export const traditionalNumerals: Numerals = { digits, units: '十百千萬億兆', gap: '〇', withoutOne: 'first ten' }
export const japaneseNumerals: Numerals = { digits, units: '十百千万億兆', withoutOne: 'everywhere' }

/** Those of contracts and cheques, which cannot be changed into others with a stroke. */
export const simplifiedFormalNumerals: Numerals = { digits: '零壹贰叁肆伍陆柒捌玖', units: '拾佰仟万亿兆', gap: '零' }
export const traditionalFormalNumerals: Numerals = { digits: '零壹貳參肆伍陸柒捌玖', units: '拾佰仟萬億兆', gap: '零' }
export const japaneseFormalNumerals: Numerals = { digits: '〇壱弐参四伍六七八九', units: '拾百阡萬億兆' }

export const fullWidthDigits: Numerals = { digits: '０１２３４５６７８９' }

/** Every digit by itself; other characters stay. */
export function replaceDigits(text: string, numerals: Numerals): string {
  return text.replace(/\d/g, digit => numerals.digits.charAt(Number(digit)))
}

/** A whole number, given in digits, as it is counted: 十二, 三百〇五. Without units, and beyond them, every digit by itself. */
export function countInNumerals(integer: string, numerals: Numerals): string {
  const { digits, units, gap = '', withoutOne } = numerals
  if (units === undefined || integer.length > 4 * (units.length - 2)) return replaceDigits(integer, numerals)
  let text = ''
  let isGap = false
  let isGroupEmpty = true
  for (let index = 0; index < integer.length; index++) {
    const digit = Number(integer[index])
    const place = integer.length - 1 - index
    const placeInGroup = place % 4
    if (digit > 0) {
      if (isGap) text += gap
      isGap = isGroupEmpty = false
      const isFirstTen = text === '' && placeInGroup === 1
      const isLeftOut = digit === 1 && placeInGroup > 0 && (withoutOne === 'everywhere' || (withoutOne && isFirstTen))
      text += (isLeftOut ? '' : digits.charAt(digit)) + units.charAt(placeInGroup - 1)
    } else isGap = text !== ''
    if (placeInGroup === 0 && place > 0 && !isGroupEmpty) {
      text += units.charAt(2 + place / 4)
      // 二十万一千: the group's own unit already tells where its digits end.
      isGap = false
      isGroupEmpty = true
    }
  }
  return text || digits.charAt(0)
}
