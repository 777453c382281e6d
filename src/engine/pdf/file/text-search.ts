import { codePointsOf } from '../../common/base/code-points'
import { platform } from '../../common/base/platform'
import type { PageHighlight } from '../../common/page/highlights'
import { isHyphen, isWordCharacter, TextMatcher, type MatchOptions } from '../../word/text/text-matcher'
import type { TextLine } from './page-text-reader'
import { boxesOfGlyphs } from './text-selection'

export interface PdfSearchRequest extends MatchOptions {
  readonly text: string
}

/** A place where the text was found. Its lines have one or more rectangles each, in mm of the unrotated page. */
export interface FoundInFile {
  readonly page: number
  readonly boxes: readonly PageHighlight[]
}

/** Text of a form field, text box or other object on a page. */
export interface ObjectText {
  readonly text: string
  /** Area of the object, which is marked as a whole if it contains the text. */
  readonly box: PageHighlight
}

/**
 * Returns the rectangles of all places of the text in some lines. `boxesOf` returns those of the given characters. A
 * line break counts as a space, except after a hyphen in a word. That hyphen is skipped if the text has none there.
 */
function searchLines<Line extends Pick<TextLine, 'count' | 'codeAt'>>(
  lines: readonly Line[],
  matcher: TextMatcher,
  boxesOf: (line: Line, from: number, to: number) => readonly PageHighlight[],
): readonly (readonly PageHighlight[])[] {
  const found: (readonly PageHighlight[])[] = []
  const { length, wholeWords } = matcher
  if (length === 0) return found
  const codes: number[] = []
  const ends: number[] = []
  let matched = 0
  const addCode = (code: number): void => {
    codes.push(code)
    while (matched > 0 && (matched === length || !matcher.matchesCode(code, matched)))
      matched = matcher.fallback(matched)
    if (matcher.matchesCode(code, matched)) matched++
    if (matched === length) ends.push(codes.length)
  }
  let isInWord = false
  const lineStarts = lines.map(line => {
    const before = codes.at(-1)
    if (before !== undefined && before !== 0x20 && !isInWord) addCode(0x20)
    const start = codes.length
    const last = line.count - 1
    for (let glyph = 0; glyph < last; glyph++) addCode(line.codeAt(glyph))
    isInWord = last > 0 && isHyphen(line.codeAt(last)) && line.codeAt(last - 1) !== 0x20
    if (last >= 0 && (!isInWord || matcher.matchesCode(0x2d, matched))) addCode(line.codeAt(last))
    return start
  })
  // The parts of a word that is broken at its hyphen can be two names or years, so they also count as whole words.
  const breaks = new Set(lineStarts)
  const isInside = (position: number, neighbour: number): boolean =>
    !breaks.has(position) && isWordCharacter(codes[neighbour])
  let [behind, first] = [0, 0]
  for (const end of ends) {
    const start = end - length
    // Places don't overlap.
    if (start < behind) continue
    if (wholeWords && (isInside(start, start - 1) || isInside(end, end))) continue
    behind = end
    while (lineStarts[first + 1]! <= start) first++
    const boxes: PageHighlight[] = []
    for (let index = first; lineStarts[index]! < end; index++) {
      const [line, lineStart] = [lines[index]!, lineStarts[index]!]
      const [from, to] = [Math.max(start - lineStart, 0), Math.min(end - lineStart, line.count)]
      if (from < to) boxes.push(...boxesOf(line, from, to))
    }
    found.push(boxes)
  }
  return found
}

function containsText({ text }: ObjectText, matcher: TextMatcher): boolean {
  const lines = text.split(/[\r\n]+/).map(line => {
    const codes = codePointsOf(line)
    return { count: codes.length, codeAt: (index: number) => codes[index]! }
  })
  return searchLines(lines, matcher, () => []).length > 0
}

/** Largest distance between equal places, in mm. */
const nearby = 0.1

function isSamePlace({ boxes: [one] }: FoundInFile, { boxes: [other] }: FoundInFile): boolean {
  return Boolean(one && other) && Math.hypot(one!.x - other!.x, one!.y - other!.y) < nearby
}

interface SearchHost {
  readonly pageCount: number
  /** Returns the lines of a page, or undefined until its text is read. */
  linesOf(page: number): readonly TextLine[] | undefined
  /** Returns the texts of the objects on a page. */
  textsOn(page: number): readonly ObjectText[]
  /** Page on which a new search begins. */
  readonly currentPage: number
  /** Pages of which at least a part is visible. */
  readonly visiblePages: { readonly first: number; readonly last: number }
}

/** A text search in a file. Pages are searched as soon as their text is read. */
export class PdfTextSearch {
  private readonly host: SearchHost
  private request: PdfSearchRequest | undefined = undefined
  /** The search before the last call of `end`, with its place. Undefined as soon as another search has begun. */
  private ended: { readonly request: PdfSearchRequest; readonly place: FoundInFile } | undefined = undefined
  private matcher = new TextMatcher('')
  /** Found places by page index. */
  private readonly foundOn = new Map<number, readonly FoundInFile[]>()
  /** Pages whose objects have changed since they were searched. */
  private readonly outdated = new Set<number>()
  private knownCount = 0
  /** Number of found places that was last reported to the screens. */
  toldCount = 0
  private selected: FoundInFile | undefined = undefined
  /** Page on which the search began. */
  private start = 0
  /** Number of pages that were searched, counted from `start`. */
  private searched = 0

  constructor(host: SearchHost) {
    this.host = host
  }

  get isOpen(): boolean {
    return this.request !== undefined
  }

  /** Place that the last search step selected. Undefined if there is none, or if an edit has removed it. */
  get current(): FoundInFile | undefined {
    // Searches the page again if it has changed.
    if (this.selected) this.on(this.selected.page)
    return this.selected
  }

  /** Number of places found so far. */
  get count(): number {
    for (const page of this.outdated) this.on(page)
    return this.knownCount
  }

  /**
   * Begins a search. Returns false if the same search is already running, or if it goes on where it has ended before,
   * because the page with that place is still visible.
   */
  begin(request: PdfSearchRequest): boolean {
    const { text, matchCase = false, wholeWords = false } = request
    const isSame = (other: PdfSearchRequest | undefined): boolean =>
      other?.text === text && other.matchCase === matchCase && other.wholeWords === wholeWords
    if (isSame(this.request)) return false
    const { ended, host } = this
    this.end()
    // If the text was only changed and changed back, the search begins anew.
    this.ended = undefined
    if (text === '') return true
    this.request = { text, matchCase, wholeWords }
    this.start = host.currentPage
    this.matcher = new TextMatcher(text, this.request)
    const { first, last } = host.visiblePages
    if (ended && isSame(ended.request) && first <= ended.place.page && ended.place.page <= last)
      this.selected = ended.place
    return this.current === undefined
  }

  end(): void {
    const { request, selected: place } = this
    if (request) this.ended = place && { request, place }
    this.request = this.selected = undefined
    this.foundOn.clear()
    this.outdated.clear()
    this.knownCount = this.toldCount = this.searched = 0
  }

  /** Forgets the places on a page, because its text has changed. */
  forgetPage(page: number): void {
    this.knownCount -= this.foundOn.get(page)?.length ?? 0
    this.foundOn.delete(page)
  }

  /** Called when objects on a page have changed. The page is searched again when its places are needed. */
  objectsChanged(page: number): void {
    if (this.foundOn.has(page)) this.outdated.add(page)
  }

  /** Returns the places on a page. There are none until its text is read. */
  on(page: number): readonly FoundInFile[] {
    if (!this.request) return []
    if (this.outdated.delete(page)) this.forgetPage(page)
    const known = this.foundOn.get(page)
    if (known) return known
    const lines = this.host.linesOf(page)
    if (!lines) return []
    const objects = this.host.textsOn(page).filter(object => containsText(object, this.matcher))
    const places = [...searchLines(lines, this.matcher, boxesOfGlyphs), ...objects.map(({ box }) => [box])]
    const found = places.map(boxes => ({ page, boxes }))
    this.foundOn.set(page, found)
    this.knownCount += found.length
    // If the page has changed, the current place is a new object, or no longer exists.
    const { selected } = this
    if (selected?.page === page) this.selected = found.find(match => isSamePlace(match, selected))
    return found
  }

  /**
   * Searches further pages for `time` ms. The first call begins on the page where the search began. Returns whether any
   * pages are left.
   */
  searchFor(time: number): boolean {
    const { pageCount } = this.host
    const end = platform.elapsed() + time
    while (this.isOpen && this.searched < pageCount) {
      if (platform.elapsed() >= end) return true
      this.on((this.start + this.searched++) % pageCount)
    }
    return false
  }

  /**
   * Makes the next or previous place the current one, and continues at the other end of the file. The first call begins
   * on the page where the search began.
   */
  selectNext(forward: boolean): FoundInFile | undefined {
    const { current } = this
    const { pageCount } = this.host
    const start = current?.page ?? this.start
    const onStart = this.on(start)
    const index = current ? onStart.indexOf(current) : forward ? -1 : onStart.length
    const next = onStart[index + (forward ? 1 : -1)]
    if (next) return (this.selected = next)
    for (let step = 1; step <= pageCount; step++) {
      const page = (start + (forward ? step : pageCount - step)) % pageCount
      const found = this.on(page).at(forward ? 0 : -1)
      if (found) return (this.selected = found)
    }
    return undefined
  }
}
