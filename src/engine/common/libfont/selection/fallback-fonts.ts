import type { FontFamilyInfo } from '../font-family-info'
import { fontRegistry } from '../font-registry'
import { FontStyle } from '../font-types'
import { keepUntilFontsChange } from '../fonts-version'
import { GeneralCategory, getGeneralCategory } from '../unicode/general-category'
import { getScript } from '../unicode/scripts'

/** Which families have the characters of a script, best first. */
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
/** Behind a character that can be a sign of text or an emoji, it says that the emoji is meant. */
export const EmojiSelector = 0xfe0f

/** The same for characters that belong to no single script. Punctuation that every font has is left out. */
const familiesOfBlock: readonly (readonly [first: number, last: number, families: readonly string[]])[] = [
  // Signs that all languages of the Arabic script share
  [0x600, 0x6ff, ['Noto Sans Arabic']],
  // The full stops of Indian scripts
  [0x964, 0x965, ['Noto Sans Devanagari']],
  // Letter-like signs, arrows, mathematics, technical signs, numbers in circles, shapes and ornaments
  [0x2100, 0x2bff, [symbolFamily, 'Cambria Math', emojiFamily]],
  [0x3000, 0x33ff, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  [0xfe30, 0xfe4f, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  [0xff00, 0xffef, ['SimSun', 'WenQuanYi Micro Hei Mono']],
  // Pictures
  [0x1f000, 0x1fbff, [symbolFamily, emojiFamily]],
]

/** Asked last: they have the letters of nearly all European languages and Hebrew, and many signs. */
const serifFamily = 'Times New Roman'
const widestFamilies = ['Arial', serifFamily]
/** East Asian fonts have numbers in circles, Roman ones and more of mathematics; the smaller file goes first. */
const widestSignFamilies = [...widestFamilies, 'Monoplex KR', 'SimSun']
const isSign = (codePoint: number) => codePoint >= 0x2100 && codePoint <= 0x2bff

/** The family from which a character is taken that a font lacks; its file may still have to be loaded. */
export const getFallbackFamily = keepUntilFontsChange(findFallbackFamily)

/** The same for letters in a font with serifs: they get some too, unless a family is known for their script. */
export const getSerifFallbackFamily = keepUntilFontsChange((codePoint: number) => {
  const category = getGeneralCategory(codePoint)
  const isLetter = GeneralCategory.Ll <= category && category <= GeneralCategory.Lu
  return (
    (isLetter && listedFamilies(codePoint).length === 0 ? servedFamily([serifFamily], codePoint) : undefined) ??
    getFallbackFamily(codePoint)
  )
})

/** The name of that family in the registry. */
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

/** The first of these that the page can load. */
function servedFamily(names: readonly string[], codePoint: number): FontFamilyInfo | undefined {
  return names.map(name => fontRegistry.findFamily(name)).find(family => family && mayHave(family, codePoint))
}

/** The families that are known for the script or the block of a character. */
function listedFamilies(codePoint: number): readonly string[] {
  if (codePoint === EmojiSelector || (codePoint >= 0x2300 && emoji.test(String.fromCodePoint(codePoint))))
    return [emojiFamily, symbolFamily]
  return (
    familiesOfScript[getScript(codePoint)] ??
    familiesOfBlock.find(([first, last]) => codePoint >= first && codePoint <= last)?.[2] ??
    []
  )
}

/** Neither a control character nor a private or unused code. */
function isVisible(codePoint: number): boolean {
  return getGeneralCategory(codePoint) > GeneralCategory.Cs
}

/** Without the file nobody knows; a file that was given up has nothing. */
function mayHave(family: FontFamilyInfo, codePoint: number): boolean {
  const face = family.findLoadedStyle(FontStyle.Regular)
  return face
    ? face.module.glyphIndex(codePoint) > 0
    : family.getFileForStyle(FontStyle.Regular)?.file.isGivenUp === false
}
