import { FontSlot } from '../../../common/libfont/font-types'
import { FontHint } from './run-fonts'
import { isLanguage, PrimaryLanguage } from './run-language'
import type { CRunProps } from './run-props'

/**
 * Class of a character. It decides in which of a run's four fonts the character is written, by the rule of ECMA-376,
 * 17.3.2.26, which is used for all text here. Complex scripts always use their own slot.
 */
type CharacterClass = (typeof CharacterClass)[keyof typeof CharacterClass]
const CharacterClass = {
  HAnsi: 0,
  Latin: 1,
  EastAsia: 2,
  CS: 3,
  /** Characters that also occur in East Asian text. The run decides whether they use its East Asian font. */
  Shared: 4,
  /** Like `Shared`, but only in Chinese text. */
  SharedWithChinese: 5,
} as const

/** Ranges of code points in hexadecimal. Characters outside all ranges are HAnsi. */
const ranges: readonly (readonly [CharacterClass, string])[] = [
  [CharacterClass.Latin, '0-7F'],
  [CharacterClass.SharedWithChinese, 'E0-E1 E8-EA EC-ED F2-F3 F9-FA FC 100-2AF 1E00-1EFF'],
  [CharacterClass.Shared, 'A1 A4 A7-A8 AA AD AF-B4 B6-BA BC-BF D7 F7 2B0-3CF 400-4FF 2000-27BF E000-F8FF FB00-FB1C'],
  [CharacterClass.EastAsia, '1100-11FF 2E80-A4CF A960-A97F AC00-D7FF F900-FAFF FE30-FE6F FF00-FFEF 10000-1FFFF'],
  [CharacterClass.CS, '590-109F 1700-18AF 1900-1AAF 1B00-1C7F 1CC0-1CFF A800-A95F A980-AAFF ABC0-ABFF'],
  [CharacterClass.CS, 'FB1D-FDFF FE70-FEFE 10800-11FFF 1E800-1EFFF'],
]

/**
 * Class of each character up to 0x1FFFF. Every character of every text is looked up here, so this is an array of bytes.
 * Characters after it are East Asian.
 */
const classes = new Uint8Array(0x20000)
for (const [characterClass, texts] of ranges) {
  for (const text of texts.split(' ')) {
    const [first = 0, last = first] = text.split('-').map(code => parseInt(code, 16))
    classes.fill(characterClass, first, last + 1)
  }
}

/** The font slot for each class of characters in a run. Created once for a run, not for every character. */
export type FontSlotRule = readonly FontSlot[]

const { HAnsi, Latin, EastAsia, CS } = FontSlot
const plainText: FontSlotRule = [HAnsi, Latin, EastAsia, CS, HAnsi, HAnsi]
const eastAsianText: FontSlotRule = [HAnsi, Latin, EastAsia, CS, EastAsia, HAnsi]
const chineseText: FontSlotRule = [HAnsi, Latin, EastAsia, CS, EastAsia, EastAsia]
const complexText: FontSlotRule = [CS, CS, CS, CS, CS, CS]

export function fontSlotRule({ CS: isComplex, RFonts: fonts, Lang: language }: Readonly<CRunProps>): FontSlotRule {
  const isEastAsian = fonts.Hint === FontHint.EastAsia
  const rule = !isEastAsian
    ? plainText
    : isLanguage(language.EastAsia ?? 0, PrimaryLanguage.Chinese)
      ? chineseText
      : eastAsianText
  if (!isComplex) return rule
  return isEastAsian ? rule.map(slot => (slot === EastAsia ? slot : CS)) : complexText
}

export function fontSlotOf(codePoint: number, rule: FontSlotRule = plainText): FontSlot {
  return rule[classes[codePoint] ?? CharacterClass.EastAsia] ?? HAnsi
}
