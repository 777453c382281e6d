/** Finds the words of a title that were blacked out on the pages. */
import { lazy } from '../../../common/base/lazy'
import { isBlank, type PageLetter } from './page-letters'
import { coveredLetters } from './redact-letters'

/** The letters of a marked page, or of an object that is removed from it, folded as by `fold`. */
export interface MarkedText {
  /** Page index in the file. */
  readonly page: number
  readonly letters: string
  readonly areCovered: readonly boolean[]
  /** Whether a word can begin or end before each letter. */
  readonly areEdges: readonly boolean[]
}

const wordSegmenter = lazy(() => new Intl.Segmenter(undefined, { granularity: 'word' }))
/** Shown instead of a covered letter. */
const block = '█'
const ignored = /[\s\p{M}\p{Pd}\p{Pi}\p{Pf}'"_\p{Cc}\p{Cf}█]/gu
/** Matches letters that are written without blanks between words. */
const isUnspaced =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u
const isInWord = /[\p{L}\p{N}]/u
/** Matches signs inside numbers such as "1,250" and "10:30", which are words as a whole. */
const signInNumber = /(?<=\d)[.,:'’](?=\d{1,3}(?!\d))/g
/** Matches signs that end a word, as in "price_list.doc" and "Seller:Smith". */
const wordEnd = /[_,:]|\.(?!(?<=\d\.)\d{1,3}(?!\d))/g

/** Describes texts with several parts that count as one word. */
interface Phrase {
  readonly part: RegExp
  /** Matches what can be between two parts. */
  readonly gap: RegExp
  /** Matches parts that can be the first one. */
  readonly first: RegExp
  /** Matches parts that can be the last one. */
  readonly last: RegExp
  readonly mostParts: number
}

const phrases: readonly Phrase[] = [
  // Numbers such as "DE89 3704 0044". A page can show the same number without blanks.
  { part: /[\dA-Z]+/g, gap: /^[\p{Zs}\p{Pd}]$/u, first: /^/, last: /\d/, mostParts: 17 },
  // Names such as "Ann Lee", "J. Lee" and "Ludwig van Beethoven". Not all languages have capital letters.
  { part: /\p{L}[\p{L}\p{N}\p{M}]*/gu, gap: /^.*$/, first: /^\P{Ll}/u, last: /^\P{Ll}/u, mostParts: 4 },
]

/** Matches short endings that an apostrophe joins to a word, as in "Smith's". */
const joinedEnding = /['‘’]\p{L}{1,2}(?!\p{L})/gu
/** Matches all other apostrophes, with a short part before them, as in "l'offre". */
const joinedBeginning = /(?:(?<!\p{L})\p{L}{1,2})?['‘’]/gu

/**
 * Returns a text without what can differ between a title and the same words on a page: blanks, hyphens, "_", quotation
 * marks, accents, and the blocks of an earlier redaction. Capital letters become lower case.
 */
const fold = (text: string): string => text.normalize('NFKD').replace(ignored, '').toLowerCase()

export function markedTextOf(
  page: number,
  found: readonly PageLetter[],
  quads: readonly (readonly number[])[],
): MarkedText {
  const text = found.map(letter => (isBlank(letter) ? ' ' : String.fromCharCode(letter.code))).join('')
  const covered = coveredLetters(found, quads)
  return foldedText(page, text, index => covered.has(found[index]!))
}

/** Returns the text of an object that is removed as a whole. */
export const removedTextOf = (page: number, text: string): MarkedText => foldedText(page, text, () => true)

/** Returns the text of a page on which nothing is covered. */
export const shownTextOf = (page: number, text: string): MarkedText => foldedText(page, text, () => false)

function foldedText(page: number, text: string, isHidden: (index: number) => boolean): MarkedText {
  const [letters, areCovered, areEdges]: [string[], boolean[], boolean[]] = [[], [], []]
  const signs = new Set(Array.from(text.matchAll(signInNumber), ({ index }) => index))
  let isBehindWord = false
  text.split('').forEach((letter, index) => {
    const folded = fold(letter)
    for (const unit of folded.split('')) {
      const isPart = signs.has(index) || (isInWord.test(unit) && !isUnspaced.test(unit))
      letters.push(unit)
      areCovered.push(isHidden(index))
      areEdges.push(!isBehindWord || !isPart)
      isBehindWord = isPart
    }
    if (folded === '' && !signs.has(index)) isBehindWord = false
  })
  return { page, letters: letters.join(''), areCovered, areEdges }
}

/** Returns the positions where `words` are in the text, not counting places inside longer words. */
function* placesIn(text: MarkedText, words: string): Generator<number> {
  for (let at = text.letters.indexOf(words); at >= 0 && words !== ''; at = text.letters.indexOf(words, at + 1)) {
    if (text.areEdges[at] && text.areEdges[at + words.length] !== false) yield at
  }
}

type Range = readonly [from: number, to: number]

/** Returns the ranges of the words in a title. "O'Neil's" also contains the words "O'Neil" and "Neil". */
function wordsIn(title: string): readonly Range[] {
  const separated = title.replaceAll(signInNumber, '.').replaceAll(wordEnd, ' ')
  const blank = (part: string): string => ' '.repeat(part.length)
  const withoutEndings = separated.replaceAll(joinedEnding, blank)
  const withoutParts = withoutEndings.replaceAll(joinedBeginning, blank)
  // The segmenter copies its whole text for each word, so it gets long texts line by line.
  const lines = [...new Set([separated, withoutEndings, withoutParts])].flatMap(text => [...text.matchAll(/.+/g)])
  return lines.flatMap(({ 0: line, index: start }) =>
    Array.from(wordSegmenter().segment(line))
      .filter(({ isWordLike }) => isWordLike)
      .map(({ segment, index }) => [start + index, start + index + segment.length] as const),
  )
}

/** Returns the ranges of all phrases in a title. `isOnPage` returns whether a page contains the text of a range. */
function* phrasesIn(title: string, isOnPage: (...range: Range) => boolean): Generator<Range> {
  for (const { part, gap, first, last, mostParts } of phrases) {
    const parts = Array.from(title.matchAll(part), ({ 0: text, index }) => ({
      text,
      from: index,
      to: index + text.length,
    }))
    for (const [begin, { text, from }] of parts.entries()) {
      if (!first.test(text)) continue
      for (let end = begin + 1; end < Math.min(begin + mostParts, parts.length); end++) {
        const next = parts[end]!
        // The next part can already belong to another phrase.
        if (!gap.test(title.slice(parts[end - 1]!.to, next.from)) || !isOnPage(from, next.to)) break
        if (last.test(next.text)) yield [from, next.to]
      }
    }
  }
}

/**
 * Replaces letters of a title with blocks if they are covered on a page: either in the whole title, or in a word, name or
 * number that is left on none of the pages. `readTarget` returns the texts of the page that the title leads to. What is
 * left there stays in the title.
 */
export function hideCovered(
  title: string,
  texts: readonly MarkedText[],
  readTarget: () => readonly MarkedText[] = () => [],
): string {
  if (texts.length === 0) return title
  const units = title.split('').map(fold)
  /** Returns the covered letters in each place where this part of the title is on a page, as indexes in the title. */
  const find = ([from, to]: Range, pages = texts): readonly (readonly number[])[] => {
    const part = units.slice(from, to)
    return pages.flatMap(text =>
      Array.from(placesIn(text, part.join('')), at => {
        const starts = part.map(unit => (at += unit.length) - unit.length)
        return part.flatMap((unit, index) =>
          text.areCovered.slice(starts[index], starts[index]! + unit.length).includes(true) ? from + index : [],
        )
      }),
    )
  }
  const isOnPage = (...range: Range): boolean => {
    const part = units.slice(...range).join('')
    return texts.some(({ letters }) => letters.includes(part))
  }
  const isLeft = (places: readonly (readonly number[])[]): boolean => places.some(covered => covered.length === 0)
  const hidden = new Set<number>()
  const hide = (range: Range, covered: readonly number[]): void => {
    if (covered.length > 0 && !isLeft(find(range, readTarget()))) for (const index of covered) hidden.add(index)
  }
  const whole: Range = [0, units.length]
  hide(whole, find(whole).flat())
  for (const range of [...wordsIn(title), ...phrasesIn(title, isOnPage)]) {
    const covered: number[] = []
    // Most words are left on one of the first pages, so that the others needn't be searched.
    const isGone = texts.every(text => {
      const places = find(range, [text])
      covered.push(...places.flat())
      return !isLeft(places)
    })
    if (isGone) hide(range, covered)
  }
  let at = 0
  return Array.from(title, letter => {
    at += letter.length
    return hidden.has(at - letter.length) ? block : letter
  }).join('')
}
