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

/** Returns the code point, or that of the replacement character if it is invalid or half of a surrogate pair. */
export function validCodePoint(codePoint: number): number {
  const isHalf = codePoint >= 0xd800 && codePoint < 0xe000
  return codePoint >= 0 && codePoint <= 0x10ffff && !isHalf ? codePoint : Character.Replacement
}

/** Whether the character is a control character. Text from other sources can contain them, but they can't be drawn. */
export function isControl(codePoint: number): boolean {
  return codePoint < 0x20 || (codePoint >= 0x7f && codePoint < 0xa0)
}

/** Whether the character is white space, which ends a word. Includes no-break spaces and spaces of other widths. */
export function isSeparator(codePoint: number): boolean {
  if (codePoint < Character.NoBreakSpace) return codePoint <= Character.Space
  return getGeneralCategory(codePoint) >= GeneralCategory.Zl
}

/**
 * Whether the character is punctuation or a symbol, which forms a word of its own. Apostrophes and underscores are part
 * of words: "don't", "file_name".
 */
export function isPunctuation(codePoint: number): boolean {
  if (codePoint === 0x27 || codePoint === 0x2019 || codePoint === 0x5f) return false
  const category = getGeneralCategory(codePoint)
  return category >= GeneralCategory.Pc && category <= GeneralCategory.So
}

const isDigit = (codePoint: number | undefined): boolean =>
  codePoint !== undefined && getGeneralCategory(codePoint) === GeneralCategory.Nd

/** Points and commas in numbers, also those between Arabic digits. */
const numberSigns: ReadonlySet<number> = new Set([0x2c, 0x2e, 0x66b, 0x66c])

/** Whether the character is a point or a comma between two digits, as in "24,960.50". */
export function joinsDigits(codePoint: number, before: number | undefined, behind: number | undefined): boolean {
  return numberSigns.has(codePoint) && isDigit(before) && isDigit(behind)
}

/**
 * Returns the code point `distance` characters before the examined one. Undefined before the start of the text, and for
 * elements that are not characters.
 */
export type CharacterBefore = (distance: number) => number | undefined

/**
 * Whether a character forms one visible character with the one before it. Examples are accents, vowel signs, the next
 * letter of a Korean syllable or of an Indian conjunct, and the rest of an emoji or a flag.
 */
export function joinsCharacterBefore(codePoint: number, before: CharacterBefore): boolean {
  if (codePoint < 0x300) return false
  if (isCombiningMark(codePoint) || isExtender(codePoint)) return before(1) !== undefined
  return joinsSyllable(codePoint, before(1)) || joinsConjunct(codePoint, before) || joinsEmojiBefore(codePoint, before)
}

/**
 * Whether a character can't be separated from the one before it: the rest of an emoji or a flag, or a variation
 * selector.
 */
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

/**
 * Whether a Korean letter continues the syllable before it. Syllables can be stored as single letters: initial
 * consonants, vowels and final consonants.
 */
function joinsSyllable(codePoint: number, left = 0): boolean {
  if (isInitial(left)) return isInitial(codePoint) || isVowel(codePoint) || isSyllable(codePoint)
  const endsInVowel = isVowel(left) || (isSyllable(left) && (left - 0xac00) % 28 === 0)
  return (
    (endsInVowel && isVowel(codePoint)) || (isFinal(codePoint) && (endsInVowel || isFinal(left) || isSyllable(left)))
  )
}

/** Whether a letter is joined to the one before it by a mark between them, as in Indian scripts and Khmer. */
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

/** Largest number of characters that are searched for the previous letter of a conjunct. */
const mostMarks = 16
// Which characters form conjuncts depends on the version of Unicode. The browser is asked, because keyboards see the
// same clusters as the browser.
const isConjunctSign = remembered(codePoint => isOneCluster(`क${String.fromCodePoint(codePoint)}क`))
const isConjunctLetter = remembered(codePoint => isOneCluster(`क्${String.fromCodePoint(codePoint)}`))

/** Created on first use, because creating it is slow and few texts need it. */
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

/** Whether the character extends the one before it, although its Unicode category is not a mark. */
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

/**
 * Whether the character continues an emoji: joiner, variation selector, keycap, skin tone or tag of a regional flag.
 */
function isEmojiPart(codePoint: number): boolean {
  return (
    codePoint === Character.ZeroWidthJoiner ||
    codePoint === 0xfe0f ||
    codePoint === 0x20e3 ||
    (codePoint >= 0x1f3fb && codePoint <= 0x1f3ff) ||
    (codePoint >= 0xe0020 && codePoint <= 0xe007f)
  )
}

/** Whether the character selects a form of the one before it, such as text or emoji style. */
function isVariationSelector(codePoint: number): boolean {
  return (codePoint >= 0xfe00 && codePoint <= 0xfe0f) || (codePoint >= 0xe0100 && codePoint <= 0xe01ef)
}

/** Whether the character is a digit, "#" or "*", which become an emoji with a variation selector. */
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
