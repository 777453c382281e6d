import { platform } from '../../common/base/platform'
import type { PageHighlight } from '../../common/page/highlights'
import { isWordCharacter, TextMatcher, type MatchOptions } from '../../word/text/text-matcher'
import type { TextLine } from './page-text-reader'
import { boxOfGlyphs } from './text-selection'

export interface PdfSearchRequest extends MatchOptions {
  readonly text: string
}

/** A place with the text: a rectangle for each line that it stands on, in mm on its unturned page. */
export interface FoundInFile {
  readonly page: number
  readonly boxes: readonly PageHighlight[]
}

/** All places of a page with the text. A line break counts as a blank. */
function searchPage(lines: readonly TextLine[], matcher: TextMatcher, page: number): readonly FoundInFile[] {
  const found: FoundInFile[] = []
  const { length, wholeWords } = matcher
  if (length === 0) return found
  const codes: number[] = []
  const ends: number[] = []
  let matched = 0
  const take = (code: number): void => {
    codes.push(code)
    while (matched > 0 && (matched === length || !matcher.matchesCode(code, matched)))
      matched = matcher.fallback(matched)
    if (matcher.matchesCode(code, matched)) matched++
    if (matched === length) ends.push(codes.length)
  }
  const lineStarts = lines.map(line => {
    const last = codes.at(-1)
    if (last !== undefined && last !== 0x20) take(0x20)
    const start = codes.length
    for (let glyph = 0; glyph < line.count; glyph++) take(line.codeAt(glyph))
    return start
  })
  let [behind, first] = [0, 0]
  for (const end of ends) {
    const start = end - length
    // Places don't overlap.
    if (start < behind) continue
    if (wholeWords && (isWordCharacter(codes[start - 1]) || isWordCharacter(codes[end]))) continue
    behind = end
    while (lineStarts[first + 1]! <= start) first++
    const boxes: PageHighlight[] = []
    for (let index = first; lineStarts[index]! < end; index++) {
      const [line, lineStart] = [lines[index]!, lineStarts[index]!]
      const [from, to] = [Math.max(start - lineStart, 0), Math.min(end - lineStart, line.count)]
      if (from < to) boxes.push(boxOfGlyphs(line, from, to))
    }
    found.push({ page, boxes })
  }
  return found
}

/** In mm. */
const nearby = 0.1

function isSamePlace({ boxes: [one] }: FoundInFile, { boxes: [other] }: FoundInFile): boolean {
  return Boolean(one && other) && Math.hypot(one!.x - other!.x, one!.y - other!.y) < nearby
}

interface SearchHost {
  readonly pageCount: number
  /** Undefined until the text of the page has been read. */
  linesOf(page: number): readonly TextLine[] | undefined
  /** Where the search begins. */
  readonly currentPage: number
}

/** What a search finds in a file, page by page as their text is read. */
export class PdfTextSearch {
  private readonly host: SearchHost
  private request: PdfSearchRequest | undefined = undefined
  private matcher = new TextMatcher('')
  /** By page. */
  private readonly foundOn = new Map<number, readonly FoundInFile[]>()
  count = 0
  /** As the screens have it. */
  toldCount = 0
  current: FoundInFile | undefined = undefined
  /** Where it began, and how many pages from there on have been searched. */
  private start = 0
  private searched = 0

  constructor(host: SearchHost) {
    this.host = host
  }

  get isOpen(): boolean {
    return this.request !== undefined
  }

  /** False when it is the search that is there already. */
  begin(request: PdfSearchRequest): boolean {
    const { text, matchCase = false, wholeWords = false } = request
    const last = this.request
    const isSame = last && last.text === text && last.matchCase === matchCase && last.wholeWords === wholeWords
    if (isSame) return false
    this.end()
    if (text === '') return true
    this.request = { text, matchCase, wholeWords }
    this.start = this.host.currentPage
    this.matcher = new TextMatcher(text, this.request)
    return true
  }

  end(): void {
    this.request = this.current = undefined
    this.foundOn.clear()
    this.count = this.toldCount = this.searched = 0
  }

  /** The text of the page is another one now. */
  forgetPage(page: number): void {
    this.count -= this.foundOn.get(page)?.length ?? 0
    this.foundOn.delete(page)
  }

  /** Those on a page; none while its text has not been read. */
  on(page: number): readonly FoundInFile[] {
    if (!this.request) return []
    const known = this.foundOn.get(page)
    if (known) return known
    const lines = this.host.linesOf(page)
    if (!lines) return []
    const found = searchPage(lines, this.matcher, page)
    this.foundOn.set(page, found)
    this.count += found.length
    // After a change of the page, the place is another object, or gone.
    const { current } = this
    if (current?.page === page) this.current = found.find(place => isSamePlace(place, current))
    return found
  }

  /** Searches what has been read, from the page that was seen on, for so many ms. Answers whether pages are left. */
  searchFor(time: number): boolean {
    const { pageCount } = this.host
    const end = platform.elapsed() + time
    while (this.isOpen && this.searched < pageCount) {
      if (platform.elapsed() >= end) return true
      this.on((this.start + this.searched++) % pageCount)
    }
    return false
  }

  /** Makes the next place the current one, round the end of the file; the first step goes to where the search began. */
  selectNext(forward: boolean): FoundInFile | undefined {
    const { current } = this
    const { pageCount } = this.host
    const start = current?.page ?? this.start
    const onStart = this.on(start)
    const index = current ? onStart.indexOf(current) : forward ? -1 : onStart.length
    const next = onStart[index + (forward ? 1 : -1)]
    if (next) return (this.current = next)
    for (let step = 1; step <= pageCount; step++) {
      const page = (start + (forward ? step : pageCount - step)) % pageCount
      const found = this.on(page).at(forward ? 0 : -1)
      if (found) return (this.current = found)
    }
    return undefined
  }
}
