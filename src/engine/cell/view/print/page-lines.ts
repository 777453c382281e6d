/** Where pages of a printed sheet begin and end, in one direction at a time. Lengths are pixels of 1/96 inch before the scale. */

/** A part of the lines of a range that comes on one page. */
export interface PageLines {
  readonly first: number
  readonly last: number
  /** What stands on earlier pages of the first line, when that is larger than a page. */
  readonly skipped: number
  /** What the lines take of the page, without titles. */
  readonly size: number
  /** The titles stand in front of them. */
  readonly hasTitles: boolean
}

/** Lines in one direction. */
interface PaperLines {
  /** Where the line begins. */
  offset(line: number): number
  /** The first line, up to `last`, that ends behind the place; the one behind `last` when there is none. */
  lineAt(place: number, last: number): number
}

export interface LineSpan {
  readonly first: number
  readonly last: number
}

interface PageRoom {
  readonly room: number
  /** Repeated on pages that begin behind them. */
  readonly titles?: LineSpan | undefined
  /** Lines that begin a page, in their order. */
  readonly breaks?: readonly number[]
  /** No more pages than so many are looked for. */
  readonly limit?: number
  /** The page with this line is the last one that is looked for. */
  readonly until?: number
}

/** Sums of sizes have errors that are far smaller than any dot. */
const tolerance = 0.01
/** Titles that take more of a page than this leave no room for what they are the titles of. */
const largestTitleShare = 0.75

/** Each visible line comes on one page, or goes on on the next ones when it is larger. There is at least one page. */
export function pagesAlong(lines: PaperLines, { first, last }: LineSpan, options: PageRoom): readonly PageLines[] {
  const { room, titles, breaks = [], limit = Infinity, until = Infinity } = options
  const titleSize = titles ? lines.offset(titles.last + 1) - lines.offset(titles.first) : 0
  const areTitlesShown = titleSize > 0 && titleSize <= room * largestTitleShare
  const pages: PageLines[] = []
  let line = first
  let skipped = 0
  let nextBreak = breaks.findIndex(place => place > first)
  while (pages.length < limit && line <= until) {
    const hasTitles = areTitlesShown && titles !== undefined && line > titles.last
    const free = Math.max(room - (hasTitles ? titleSize : 0), 1)
    const start = lines.offset(line) + skipped
    while (nextBreak >= 0 && nextBreak < breaks.length && breaks[nextBreak]! <= line) nextBreak++
    const end = Math.min((nextBreak < 0 ? undefined : breaks[nextBreak]) ?? last + 1, last + 1)
    let next = lines.lineAt(start + free + tolerance, end - 1)
    let size = lines.offset(next) - start
    let rest = 0
    if (next <= line) {
      // The line alone is larger than the page.
      next = line
      size = free
      rest = skipped + free
    }
    if (size > 0)
      pages.push({ first: line, last: Math.max(line, rest > 0 ? line : next - 1), skipped, size, hasTitles })
    line = next
    skipped = rest
    if (line > last || (rest === 0 && lines.lineAt(lines.offset(line), last) > last)) break
  }
  const end = pages.at(-1)
  if (!end) return [{ first, last, skipped: 0, size: 0, hasTitles: false }]
  // What is hidden at the end belongs to the last page.
  return pages.length < limit && line <= until && end.last < last ? pages.with(-1, { ...end, last }) : pages
}

/** The largest whole percentage, from 10 to 100, at which the pages are no more than wanted; 10 when there is none. */
export function fittedScale(fits: (percent: number) => boolean): number {
  let [low, high] = [smallestScale, 100]
  if (fits(high)) return high
  while (high - low > 1) {
    const middle = (low + high) >> 1
    if (fits(middle)) low = middle
    else high = middle
  }
  return low
}

export const smallestScale = 10
export const largestScale = 400
