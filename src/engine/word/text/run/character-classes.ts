import { GeneralCategory, getGeneralCategory, isCombiningMark } from '../../../common/libfont/unicode/general-category'

export const Character = {
  Tab: 0x09,
  LineFeed: 0x0a,
  VerticalTab: 0x0b,
  FormFeed: 0x0c,
  Space: 0x20,
  Semicolon: 0x3b,
  NoBreakSpace: 0xa0,
  SoftHyphen: 0xad,
  ZeroWidthJoiner: 0x200d,
  Replacement: 0xfffd,
} as const

/** The number itself, unless it is no character or half of one. */
export function validCodePoint(codePoint: number): number {
  const isHalf = codePoint >= 0xd800 && codePoint < 0xe000
  return codePoint >= 0 && codePoint <= 0x10ffff && !isHalf ? codePoint : Character.Replacement
}

/** What texts from elsewhere can hold and nothing can draw. */
export function isControl(codePoint: number): boolean {
  return codePoint < 0x20 || (codePoint >= 0x7f && codePoint < 0xa0)
}

/** White space that is no `CRunSpace`: it has a width of its own, and ends a word like a space. */
export function isSeparator(codePoint: number): boolean {
  if (codePoint < Character.NoBreakSpace) return codePoint <= Character.Space
  return getGeneralCategory(codePoint) >= GeneralCategory.Zl
}

/** Signs that end a word and form one of their own. Apostrophe and underline belong to the word: "don't", "file_name". */
export function isPunctuation(codePoint: number): boolean {
  if (codePoint === 0x27 || codePoint === 0x2019 || codePoint === 0x5f) return false
  const category = getGeneralCategory(codePoint)
  return category >= GeneralCategory.Pc && category <= GeneralCategory.So
}

/** The character `distance` places before another; undefined before the start of the text and where no character is. */
export type CharacterBefore = (distance: number) => number | undefined

/**
 * Whether a character forms one sign with the one before it: an accent, a vowel sign, the next letter of a Korean syllable or
 * of an Indian conjunct, the rest of an emoji or a flag.
 */
export function joinsCharacterBefore(codePoint: number, before: CharacterBefore): boolean {
  if (codePoint < 0x300) return false
  if (isCombiningMark(codePoint) || isExtender(codePoint)) return before(1) !== undefined
  return joinsSyllable(codePoint, before(1)) || joinsConjunct(codePoint, before) || joinsEmojiBefore(codePoint, before)
}

/** Whether nobody would part a character from the one before it: the rest of an emoji or a flag, an invisible selector. */
export function joinsEmojiBefore(codePoint: number, before: CharacterBefore): boolean {
  if (codePoint < 0x200d) return false
  const left = before(1)
  if (left === undefined) return false
  if (isVariationSelector(codePoint)) return true
  if (isRegionalIndicator(codePoint)) {
    let count = 0
    while (isRegionalIndicator(before(count + 1) ?? 0)) count++
    return count % 2 === 1
  }
  if (left === Character.ZeroWidthJoiner) return isPictograph(codePoint)
  if (!isEmojiPart(codePoint)) return false
  return isPictograph(left) || isEmojiPart(left) || (codePoint !== Character.ZeroWidthJoiner && isKeycap(left))
}

const isInitial = (codePoint: number): boolean => codePoint >= 0x1100 && codePoint < 0x1160
const isVowel = (codePoint: number): boolean => codePoint >= 0x1160 && codePoint < 0x11a8
const isFinal = (codePoint: number): boolean => codePoint >= 0x11a8 && codePoint <= 0x11ff
const isSyllable = (codePoint: number): boolean => codePoint >= 0xac00 && codePoint <= 0xd7a3

/** Korean syllables can be stored as their letters: initial consonants, vowels, final consonants. */
function joinsSyllable(codePoint: number, left = 0): boolean {
  if (isInitial(left)) return isInitial(codePoint) || isVowel(codePoint) || isSyllable(codePoint)
  const endsInVowel = isVowel(left) || (isSyllable(left) && (left - 0xac00) % 28 === 0)
  return (
    (endsInVowel && isVowel(codePoint)) || (isFinal(codePoint) && (endsInVowel || isFinal(left) || isSyllable(left)))
  )
}

/** In Indian scripts and in Khmer, a sign between two letters can make one of them. */
function joinsConjunct(codePoint: number, before: CharacterBefore): boolean {
  if (codePoint < 0x900 || (codePoint >= 0x2000 && codePoint < 0xa800)) return false
  let isJoined = false
  for (let distance = 1; distance <= mostMarks; distance++) {
    const left = before(distance)
    if (left === undefined) return false
    if (!isCombiningMark(left) && left !== Character.ZeroWidthJoiner) {
      return isJoined && isConjunctLetter(left) && isConjunctLetter(codePoint)
    }
    isJoined ||= isConjunctSign(left)
  }
  return false
}

const mostMarks = 16
// Which they are depends on the version of Unicode. Keyboards are shown the clusters of the browser, so it is asked too.
const isConjunctSign = remembered(codePoint => isOneCluster(`क${String.fromCodePoint(codePoint)}क`))
const isConjunctLetter = remembered(codePoint => isOneCluster(`क्${String.fromCodePoint(codePoint)}`))

/** Browsers take long to make one, and few texts need it. */
let clusters: Intl.Segmenter | undefined

function isOneCluster(text: string): boolean {
  clusters ??= new Intl.Segmenter()
  return clusters.segment(text).containing(0)?.segment === text
}

function remembered(answer: (codePoint: number) => boolean): (codePoint: number) => boolean {
  const known = new Map<number, boolean>()
  return codePoint => {
    let is = known.get(codePoint)
    if (is === undefined) known.set(codePoint, (is = answer(codePoint)))
    return is
  }
}

/** Grapheme extenders and spacing marks that are no marks by their category. */
function isExtender(codePoint: number): boolean {
  return (
    codePoint === 0x200c ||
    codePoint === Character.ZeroWidthJoiner ||
    codePoint === 0x0e33 ||
    codePoint === 0x0eb3 ||
    codePoint === 0xff9e ||
    codePoint === 0xff9f ||
    isEmojiPart(codePoint)
  )
}

/** Joiner, variation selector, skin tone, tags of regional flags. */
function isEmojiPart(codePoint: number): boolean {
  return (
    codePoint === Character.ZeroWidthJoiner ||
    codePoint === 0xfe0f ||
    codePoint === 0x20e3 ||
    (codePoint >= 0x1f3fb && codePoint <= 0x1f3ff) ||
    (codePoint >= 0xe0020 && codePoint <= 0xe007f)
  )
}

/** It chooses a form of the character before it: ☎︎ or ☎️, 葛󠄀. */
function isVariationSelector(codePoint: number): boolean {
  return (codePoint >= 0xfe00 && codePoint <= 0xfe0f) || (codePoint >= 0xe0100 && codePoint <= 0xe01ef)
}

/** The digits and signs that are emoji together with a variation selector. */
function isKeycap(codePoint: number): boolean {
  return (codePoint >= 0x30 && codePoint <= 0x39) || codePoint === 0x23 || codePoint === 0x2a
}

function isRegionalIndicator(codePoint: number): boolean {
  return codePoint >= 0x1f1e6 && codePoint <= 0x1f1ff
}

const pictograph = /\p{Extended_Pictographic}/u

function isPictograph(codePoint: number): boolean {
  return codePoint >= 0xa9 && pictograph.test(String.fromCodePoint(codePoint))
}
