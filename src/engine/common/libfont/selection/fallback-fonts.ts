import type { FontFamilyInfo } from '../font-family-info'
import { fontRegistry } from '../font-registry'
import { FontStyle } from '../font-types'
import { keepUntilFontsChange } from '../fonts-version'
import { GeneralCategory, getGeneralCategory } from '../unicode/general-category'
import { getScript } from '../unicode/scripts'

/** Families that contain the characters of a script, best first. */
const familiesOfScript: Readonly<Record<string, readonly string[] | undefined>> = {
  Hani: ['SimSun', 'WenQuanYi Micro Hei Mono'],
  Hira: ['SimSun', 'WenQuanYi Micro Hei Mono'],
  Kana: ['SimSun', 'WenQuanYi Micro Hei Mono'],
  Bopo: ['SimSun', 'WenQuanYi Micro Hei Mono'],
  Hang: ['Monoplex KR'],
  Arab: ['Noto Sans Arabic'],
  Tibt: ['Noto Serif Tibetan'],
  Thai: ['Noto Sans Thai'],
  Deva: ['Noto Sans Devanagari'],
  Beng: ['Noto Sans Bengali'],
  Taml: ['Noto Sans Tamil'],
}

const emojiFamily = 'Noto Emoji'
const symbolFamily = 'Noto Sans Symbols 2'
const emoji = /^\p{Emoji_Presentation}$/u
/** Character that selects the emoji form of the character before it, if that also has a text form. */
export const EmojiSelector = 0xfe0f

/**
 * Families for characters that don't belong to a single script, best first. Punctuation that every font has is left
 * out.
 */
const familiesOfBlock: readonly (readonly [first: number, last: number, families: readonly string[]])[] = [
  // Characters that all languages in the Arabic script share
  [0x600, 0x6ff, ['Noto Sans Arabic']],
  // Full stops of Indian scripts
  [0x964, 0x965, ['Noto Sans Devanagari']],
  // The frame around a digit on a key, and marks around mathematical letters, such as the arrow above a vector
  [0x20e3, 0x20e3, [emojiFamily]],
  [0x20d0, 0x20ff, ['Cambria Math']],
  // Letter-like symbols, arrows, mathematics, technical symbols, circled numbers, shapes and ornaments
  [0x2100, 0x2bff, [symbolFamily, 'Cambria Math', emojiFamily]],
  [0x3000, 0x33ff, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  [0xfe30, 0xfe4f, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  [0xff00, 0xffef, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  // Pictographs
  [0x1f000, 0x1fbff, [symbolFamily, emojiFamily]],
]

const serifFamily = 'Times New Roman'
/**
 * Families that are tried last. They contain the letters of nearly all European languages and Hebrew, and many symbols.
 */
const widestFamilies = ['Arial', serifFamily]
/**
 * Families that are tried last for symbols. East Asian fonts have circled and Roman numbers and more mathematical
 * symbols. The smaller file comes first.
 */
const widestSignFamilies = [...widestFamilies, 'Monoplex KR', 'SimSun']
const isSign = (codePoint: number) => codePoint >= 0x2100 && codePoint <= 0x2bff

/**
 * Returns the family that shows a character which a font lacks, or undefined if there is none. Its file may not be
 * loaded yet.
 */
export const getFallbackFamily = keepUntilFontsChange(findFallbackFamily)

/**
 * Returns the fallback family for a character in a font with serifs. Letters also get serifs, unless a family is known
 * for their script.
 */
export const getSerifFallbackFamily = keepUntilFontsChange((codePoint: number) => {
  const category = getGeneralCategory(codePoint)
  const isLetter = GeneralCategory.Ll <= category && category <= GeneralCategory.Lu
  return (
    (isLetter && listedFamilies(codePoint).length === 0 ? servedFamily([serifFamily], codePoint) : undefined) ??
    getFallbackFamily(codePoint)
  )
})

/** Returns the name of the fallback family for a character, or undefined if there is none. */
export function getFallbackFontName(codePoint: number): string | undefined {
  return getFallbackFamily(codePoint)?.name
}

function findFallbackFamily(codePoint: number): FontFamilyInfo | undefined {
  return (
    servedFamily(listedFamilies(codePoint), codePoint) ??
    fontRegistry.families.find(
      family => (family.findLoadedStyle(FontStyle.Regular)?.module.glyphIndex(codePoint) ?? 0) > 0,
    ) ??
    (isVisible(codePoint)
      ? servedFamily(isSign(codePoint) ? widestSignFamilies : widestFamilies, codePoint)
      : undefined)
  )
}

/** Returns the first of these families that may contain the character, or undefined if there is none. */
function servedFamily(names: readonly string[], codePoint: number): FontFamilyInfo | undefined {
  return names.map(name => fontRegistry.findFamily(name)).find(family => family && mayHave(family, codePoint))
}

/** Returns the families that are listed for the script or the block of a character. */
function listedFamilies(codePoint: number): readonly string[] {
  if (codePoint === EmojiSelector || (codePoint >= 0x2300 && emoji.test(String.fromCodePoint(codePoint))))
    return [emojiFamily, symbolFamily]
  return (
    familiesOfScript[getScript(codePoint)] ??
    familiesOfBlock.find(([first, last]) => codePoint >= first && codePoint <= last)?.[2] ??
    []
  )
}

/** Whether a code point is neither a control character nor private or unassigned. */
function isVisible(codePoint: number): boolean {
  return getGeneralCategory(codePoint) > GeneralCategory.Cs
}

/** Whether a family may contain a character. True if its file isn't loaded yet, false if the file was given up. */
function mayHave(family: FontFamilyInfo, codePoint: number): boolean {
  const face = family.findLoadedStyle(FontStyle.Regular)
  return face
    ? face.module.glyphIndex(codePoint) > 0
    : family.getFileForStyle(FontStyle.Regular)?.file.isGivenUp === false
}
