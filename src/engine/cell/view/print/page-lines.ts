/**
 * Calculates where the pages of a printed sheet begin and end, in one direction at a time. Lengths are in pixels of
 * 1/96 inch before the page's scale is applied.
 */

/** The rows or columns of a range that are on one page. */
export interface PageLines {
  readonly first: number
  readonly last: number
  /** Length of the first line's part that is on earlier pages. It is 0 unless the line is larger than a page. */
  readonly skipped: number
  /** Length of the lines on the page, without titles. */
  readonly size: number
  /** Whether the repeated titles are in front of the lines. */
  readonly hasTitles: boolean
}

/** Positions of the rows or columns of a sheet. */
interface PaperLines {
  /** Returns where a line begins. */
  offset(line: number): number
  /** Returns the first line that ends after `offset`, or `last` + 1 if no line up to `last` does. */
  lineAt(offset: number, last: number): number
}

export interface LineRange {
  readonly first: number
  readonly last: number
}

/** Size of a page, with everything that decides how many rows or columns it has. */
interface PageRoom {
  readonly room: number
  /** Rows or columns that are repeated on each page that begins after them. */
  readonly titles?: LineRange | undefined
  /** Rows or columns that begin a new page, in ascending order. */
  readonly breaks?: readonly number[]
  /** Largest number of pages to calculate. */
  readonly limit?: number
  /** Row or column on the last page to calculate. */
  readonly until?: number
}

/** Allowance for rounding errors in sums of sizes. It is far smaller than any printed dot. */
const tolerance = 0.01
/**
 * Largest part of a page that titles can take. Larger titles aren't repeated, because they would leave too little room
 * for other cells.
 */
const largestTitleShare = 0.75

/**
 * Divides the rows or columns into pages. A line that is larger than a page continues on the next ones. There is always
 * at least one page.
 */
export function pagesAlong(lines: PaperLines, { first, last }: LineRange, options: PageRoom): readonly PageLines[] {
  const { room, titles, breaks = [], limit = Infinity, until = Infinity } = options
  const titleSize = titles ? lines.offset(titles.last + 1) - lines.offset(titles.first) : 0
  const areTitlesShown = titleSize > 0 && titleSize <= room * largestTitleShare
  const pages: PageLines[] = []
  let line = first
  let skipped = 0
  let nextBreak = breaks.findIndex(pageBreak => pageBreak > first)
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
      // This single line is larger than the page.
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
  // Hidden lines at the end belong to the last page.
  return pages.length < limit && line <= until && end.last < last ? pages.with(-1, { ...end, last }) : pages
}

/** Returns the largest whole percentage from 10 to 100 for which `fits` returns true, or 10 if there is none. */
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
