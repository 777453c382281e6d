import { isWordCharacter, type TextMatcher } from '../text-matcher'
import { Character } from './character-classes'
import type { CRunElement } from './run-element'
import type { CTextRun } from './text-run'

/** Search result, from the position `start` in one run up to `end`, exclusive, in the same or a later run. */
export interface FoundText {
  readonly startRun: CTextRun
  readonly start: number
  readonly endRun: CTextRun
  readonly end: number
}

/** Place of an element that has matched. */
interface MatchedPlace {
  readonly run: CTextRun
  readonly position: number
}

/**
 * Search through the runs of a paragraph, one after the other. Remembers the places that have matched so far, so that a
 * match is reported with its start, even if the pattern overlaps itself.
 */
export class TextSearch {
  readonly matcher: TextMatcher
  private readonly onFound: (found: FoundText) => void
  private matched: MatchedPlace[] = []
  /** Code point before the first matched element. */
  private before: number | undefined = undefined
  private readonly codePoints: (number | undefined)[] = []
  /** Whether a complete match waits for the next character, because it may be the beginning of a longer word. */
  private isWaiting = false

  /** `onFound` is called for each result, in the order of the text. */
  constructor(matcher: TextMatcher, onFound: (found: FoundText) => void) {
    this.matcher = matcher
    this.onFound = onFound
  }

  /**
   * Searches a run. `searchInside` is called for each element with its own text, such as a shape, before the text after
   * it is searched.
   */
  searchInRun(run: CTextRun, searchInside?: (element: CRunElement) => void): void {
    run.elements.forEach((element, position) => {
      if (element.getParagraphs) searchInside?.(element)
      if (!element.isHidden && element.isInline) this.compare(run, position)
    })
  }

  /** Ends the text, so that the next run begins a new one. */
  end(): void {
    if (this.isWaiting) this.report()
    this.matched = []
    this.before = undefined
    this.codePoints.length = 0
  }

  private compare(run: CTextRun, position: number): void {
    const { matcher } = this
    const element = run.elements[position]!
    // Nobody sees that a word has a soft hyphen.
    if (element.codePoint === Character.SoftHyphen && !matcher.matches(element, this.matched.length)) return
    if (this.isWaiting) {
      this.isWaiting = false
      if (isWordCharacter(element.codePoint)) this.fallBack()
      else this.report()
    }
    while (this.matched.length > 0 && !matcher.matches(element, this.matched.length)) this.fallBack()
    if (matcher.length > 0 && matcher.matches(element, this.matched.length)) {
      if (this.matched.length === 0) this.before = this.codePoints.at(-1)
      this.matched.push({ run, position })
      this.remember(element.codePoint)
      if (this.matched.length === matcher.length) this.complete()
    } else this.remember(element.codePoint)
  }

  /** Remembers the last characters of the text, one more than the pattern has. */
  private remember(codePoint: number | undefined): void {
    this.codePoints.push(codePoint)
    if (this.codePoints.length > this.matcher.length + 1) this.codePoints.shift()
  }

  private complete(): void {
    if (!this.matcher.wholeWords) this.report()
    else if (isWordCharacter(this.before)) this.fallBack()
    else this.isWaiting = true
  }

  /** Drops the first matched characters as far as the rest can still begin a match. */
  private fallBack(): void {
    const keptCount = this.matcher.fallback(this.matched.length)
    this.before = this.codePoints.at(-1 - keptCount)
    this.matched = keptCount > 0 ? this.matched.slice(-keptCount) : []
  }

  private report(): void {
    const [first, last] = [this.matched[0], this.matched.at(-1)]
    this.isWaiting = false
    this.matched = []
    if (first && last) {
      this.onFound({ startRun: first.run, start: first.position, endRun: last.run, end: last.position + 1 })
    }
  }
}
