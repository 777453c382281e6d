import { groupBy } from '../../../common/base/groups'
import type { Point } from '../../../common/graphics/matrix-2d'
import { type Box, isInQuad, overlaps } from './mark-boxes'
import { type ModulePage, PageObject } from './module-page'
import { isBlank, isFlat, lettersOf, type PageLetter } from './page-letters'

/** Largest number of attempts to remove all letters under the marks. */
const mostAttempts = 4
/** Largest distance, in points, between the origins of the same letter before and after others are removed. */
const samePlace = 0.1
const space = 0x20
/** Half the size of the box that removes a single letter, in points. */
const dot = 0.05
/** Places in the box of a letter where it can be removed, as parts of its width and height. The best one is first. */
const spots = [0.5, 0.3, 0.7, 0.1, 0.9].flatMap(across =>
  [0.5, 0.25, 0.75, 0.05, 0.95, 0.02, 0.98].map(up => [across, up] as const),
)

/**
 * Returns the letters under the marks. Invisible words are covered as a whole, because the recognised letters of a
 * scanned page are often beside the visible ones.
 */
export function coveredLetters(
  letters: readonly PageLetter[],
  quads: readonly (readonly number[])[],
): ReadonlySet<PageLetter> {
  const words: PageLetter[][] = []
  // The module adds blanks between widely spaced letters, even inside of words. They are only needed for recognised texts
  // without any blanks, if these are written word by word, but not if they are written letter by letter.
  const hasBlanks = letters.some(letter => letter.isInvisible && isBlank(letter))
  const objects = groupBy(letters, ({ object }) => object)
  const isBetweenWords = (blankIndex: number): boolean => {
    const [before, next] = [letters[blankIndex - 1]?.object, letters[blankIndex + 1]?.object]
    return before !== next && [before, next].some(object => object !== undefined && objects.get(object)!.length > 1)
  }
  let invisibleWord: PageLetter[] | undefined
  for (const [index, letter] of letters.entries()) {
    if (letter.object === 0 && letter.code === space && (hasBlanks || !isBetweenWords(index))) continue
    const isInvisible = letter.isInvisible && !isBlank(letter)
    if (isInvisible && invisibleWord) invisibleWord.push(letter)
    else words.push([letter])
    invisibleWord = isInvisible ? words.at(-1) : undefined
  }
  const isUnder = ({ points }: PageLetter): boolean => quads.some(quad => points.some(point => isInQuad(point, quad)))
  return new Set(words.filter(word => word.some(isUnder)).flat())
}

/**
 * Removes only the letters under the marks, and the text objects `parts`, from all texts of a page that aren't switched
 * off by `whileInactive`. Throws if one of these letters can't be removed.
 */
export function redactLetters(
  page: ModulePage,
  quads: readonly (readonly number[])[],
  parts: ReadonlySet<number>,
): void {
  const withoutBlanks = (found: readonly PageLetter[]): readonly PageLetter[] =>
    found.filter(letter => !isBlank(letter))
  const all = lettersOf(page)
  const underMarks = coveredLetters(all, quads)
  let letters = withoutBlanks(all)
  const covered = groupBy(
    letters.filter(letter => parts.has(letter.object) || underMarks.has(letter)),
    ({ code }) => code,
  )
  const matches = ({ code, origin: { x, y } }: PageLetter): boolean =>
    covered.get(code)?.some(({ origin }) => Math.hypot(origin.x - x, origin.y - y) < samePlace) === true
  const others = page.objects.filter(object => !page.isOf(PageObject.Text, object))
  for (let attempt = 0; attempt < mostAttempts; attempt++) {
    const remaining = new Set(letters.filter(matches))
    if (remaining.size === 0) return
    const keptLetters = letters.filter(letter => !remaining.has(letter))
    // Without an embedded font, some letters can only be removed at their origin.
    const isAtOrigin = attempt % 2 === 1
    const points = Array.from(remaining, ({ box, origin }) =>
      isAtOrigin || isFlat(box) ? origin : freeSpot(box, keptLetters),
    )
    page.whileInactive(others, () => page.redact(points.map(boxAt)))
    letters = withoutBlanks(lettersOf(page))
  }
  if (letters.some(matches)) throw new Error('Some letters could not be removed')
}

const boxAt = ({ x, y }: Point): Box => ({ left: x - dot, top: y + dot, right: x + dot, bottom: y - dot })

/**
 * Returns a point of a letter that is outside the boxes of others, because these can overlap in slanted text. If there
 * is none, returns the middle of the letter.
 */
function freeSpot(box: Box, others: readonly PageLetter[]): Point {
  const { left, top, right, bottom } = box
  const near = others.filter(other => overlaps(other.box, box))
  const points = spots.map(([across, up]) => ({ x: left + (right - left) * across, y: bottom + (top - bottom) * up }))
  return points.find(point => !near.some(other => overlaps(other.box, boxAt(point)))) ?? points[0]!
}
