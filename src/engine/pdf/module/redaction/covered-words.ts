/** Finds the words of a title that were blacked out on the pages. */
import { lazy } from '../../../common/base/lazy'
import { isBlank, type PageLetter } from './page-letters'
import { isCovered } from './redact-letters'

/** The letters of a marked page, folded as by `fold`. */
export interface MarkedText {
  /** Page index in the file. */
  readonly page: number
  readonly letters: string
  readonly areCovered: readonly boolean[]
  /**
   * Whether a character that isn't kept in `letters`, such as a blank or a hyphen, is before each letter. Also true for
   * the first letter.
   */
  readonly areSeparate: readonly boolean[]
}

const wordSegmenter = lazy(() => new Intl.Segmenter(undefined, { granularity: 'word' }))
/** Shown instead of a covered letter. */
const block = '█'
const ignored = /[\s\p{M}\p{Pd}\p{Pi}\p{Pf}'"\p{Cc}\p{Cf}█]/gu
/** Matches letters that are written without blanks between words. */
const isUnspaced =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u
const isInWord = /[\p{L}\p{N}]/u

/**
 * Returns a text without what can differ between a title and the same words on a page: blanks, hyphens, quotation
 * marks, accents, and the blocks of an earlier redaction. Capital letters become lower case.
 */
const fold = (text: string): string => text.normalize('NFKD').replace(ignored, '').toLowerCase()

export function markedTextOf(
  page: number,
  found: readonly PageLetter[],
  quads: readonly (readonly number[])[],
): MarkedText {
  const [letters, areCovered, areSeparate]: [string[], boolean[], boolean[]] = [[], [], []]
  let isSeparate = true
  for (const letter of found) {
    const folded = isBlank(letter) ? '' : fold(String.fromCharCode(letter.code))
    const isHidden = folded !== '' && isCovered(letter, quads)
    for (const unit of folded.split('')) {
      letters.push(unit)
      areCovered.push(isHidden)
      areSeparate.push(isSeparate)
      isSeparate = false
    }
    if (folded === '') isSeparate = true
  }
  return { page, letters: letters.join(''), areCovered, areSeparate }
}

/** Whether a word can begin or end before the letter at `index`. */
function isEdge({ letters, areSeparate }: MarkedText, index: number): boolean {
  const around = [letters[index - 1] ?? '', letters[index] ?? '']
  return areSeparate[index] !== false || !around.every(letter => isInWord.test(letter) && !isUnspaced.test(letter))
}

/** Returns the positions where `words` are in the text, not counting places inside longer words. */
function* placesIn(text: MarkedText, words: string): Generator<number> {
  for (let at = text.letters.indexOf(words); at >= 0 && words !== ''; at = text.letters.indexOf(words, at + 1)) {
    if (isEdge(text, at) && isEdge(text, at + words.length)) yield at
  }
}

/**
 * Replaces letters of a title with blocks if they are covered on a page: either in the whole title, or in a word that
 * is left on none of the pages.
 */
export function hideCovered(title: string, texts: readonly MarkedText[]): string {
  if (texts.length === 0) return title
  const units = title.split('').map(fold)
  /** Returns the covered letters in each place where this part of the title is on a page, as indexes in the title. */
  const find = (from: number, to: number): readonly (readonly number[])[] => {
    const part = units.slice(from, to)
    return texts.flatMap(text =>
      Array.from(placesIn(text, part.join('')), at => {
        const starts = part.map(unit => (at += unit.length) - unit.length)
        return part.flatMap((unit, index) =>
          text.areCovered.slice(starts[index], starts[index]! + unit.length).includes(true) ? from + index : [],
        )
      }),
    )
  }
  const parts = [find(0, units.length)]
  // Titles are often names of files, such as "price_list.doc".
  for (const { segment, index, isWordLike } of wordSegmenter().segment(title.replaceAll(/[_.]/g, ' '))) {
    const found = isWordLike ? find(index, index + segment.length) : []
    if (found.every(covered => covered.length > 0)) parts.push(found)
  }
  const hidden = new Set(parts.flat(2))
  let at = 0
  return Array.from(title, letter => {
    at += letter.length
    return hidden.has(at - letter.length) ? block : letter
  }).join('')
}
