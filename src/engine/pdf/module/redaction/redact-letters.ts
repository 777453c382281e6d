import { groupBy } from '../../../common/base/groups'
import type { Point } from '../../../common/graphics/matrix-2d'
import { type Box, boxesBeside, boxesOf, isInQuad, overlaps, widened } from './mark-boxes'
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
 * Largest number of letters between a recognised letter of a scanned page and the visible one that it stands for. The
 * ends of words alone can't limit what is removed, because some languages have no blanks, and some programs write none.
 */
const reach = 8

/**
 * Returns the letters under the marks. Invisible words are covered as a whole, as far as `reach`, because the recognised
 * letters of a scanned page are often beside the visible ones.
 */
export function coveredLetters(
  letters: readonly PageLetter[],
  quads: readonly (readonly number[])[],
): ReadonlySet<PageLetter> {
  const isUnder = ({ points }: PageLetter): boolean => quads.some(quad => points.some(point => isInQuad(point, quad)))
  const covered = new Set(letters.filter(isUnder))
  for (const word of invisibleWords(letters)) {
    const under = [...word.keys()].filter(index => covered.has(word[index]!))
    for (const [index, letter] of word.entries()) {
      if (under.some(other => Math.abs(other - index) <= reach)) covered.add(letter)
    }
  }
  return covered
}

/** Largest distance, in points, between the baselines of letters in one line. */
const sameLine = 1

/** Whether `next` is beside a letter, or exactly above or below it, as in vertical lines. */
function areInLine({ origin, angle }: PageLetter, next: PageLetter): boolean {
  const [x, y] = [next.origin.x - origin.x, next.origin.y - origin.y]
  const [cosine, sine] = [Math.cos(angle), Math.sin(angle)]
  return Math.min(Math.abs(x * cosine - y * sine), Math.abs(x * sine + y * cosine)) < sameLine
}

/** Returns the words that aren't drawn, without blanks. */
function invisibleWords(letters: readonly PageLetter[]): readonly (readonly PageLetter[])[] {
  const objects = groupBy(letters, ({ object }) => object)
  const isOfWord = (letter: PageLetter | undefined): boolean =>
    letter?.isInvisible === true && objects.get(letter.object)!.length > 1
  /** Returns the nearest letter before or behind `index`, apart from blanks that the module adds. */
  const letterBeside = (index: number, step: number): PageLetter | undefined => {
    while (letters[index]?.object === 0) index += step
    return letters[index]
  }
  /** Whether the module adds a blank here, or a line break inside a line. */
  const isAdded = (index: number): boolean => {
    const { object, code } = letters[index]!
    if (object !== 0 || code === space) return object === 0
    const [before, next] = [letterBeside(index, -1), letterBeside(index, 1)]
    return before !== undefined && next !== undefined && areInLine(before, next)
  }
  /** Whether a blank that the module adds is between two texts with several letters each. */
  const isBetweenWords = (index: number): boolean => {
    const [before, next] = [letters[index - 1], letters[index + 1]]
    return before?.object !== next?.object && isOfWord(before) && isOfWord(next)
  }
  // The module adds blanks between widely spaced letters, even inside words. They only end words on pages where most
  // words are written separately, without blanks.
  const gaps = new Set([...letters.keys()].filter(index => isAdded(index) && isBetweenWords(index)))
  const areWordsSeparate = gaps.size > letters.filter(letter => letter.isInvisible && isBlank(letter)).length
  const words: PageLetter[][] = [[]]
  for (const [index, letter] of letters.entries()) {
    if (letter.isInvisible && !isBlank(letter)) words.at(-1)!.push(letter)
    else if (!isAdded(index) || (areWordsSeparate && gaps.has(index))) words.push([])
  }
  return words
}

/**
 * Removes only the letters under the marks, and the text objects `parts`, from all texts of a page that aren't switched
 * off by `whileInactive`. The words of the text objects `hidden` are removed as a whole, like others that aren't drawn.
 * Throws if one of these letters can't be removed.
 */
export function redactLetters(
  page: ModulePage,
  quads: readonly (readonly number[])[],
  parts: ReadonlySet<number>,
  hidden: ReadonlySet<number>,
): void {
  const withoutBlanks = (found: readonly PageLetter[]): readonly PageLetter[] =>
    found.filter(letter => !isBlank(letter))
  const all = lettersOf(page, hidden)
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
    if (remaining.size === 0) break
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
  // The module doesn't list all letters that are blanks according to their font, but some of these are visible.
  const keptBoxes = all
    .filter(letter => letter.object !== 0 && !underMarks.has(letter) && !parts.has(letter.object))
    .map(({ box }) => widened(box, dot))
  const unlisted = quads.flatMap(boxesOf).flatMap(box => boxesBeside(box, keptBoxes))
  page.whileInactive(others, () => page.redact(unlisted))
}

const boxAt = ({ x, y }: Point): Box => widened({ left: x, top: y, right: x, bottom: y }, dot)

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
