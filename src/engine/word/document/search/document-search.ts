import { platform } from '../../../common/base/platform'
import { getCurrentParagraph, moveCursorLeft } from '../../blocks/container-cursor'
import { isSelectionUse, selectedDrawings } from '../../blocks/container-selection'
import type { FoundText } from '../../blocks/replace-found-text'
import { nextSearchResult } from '../../blocks/text-queries'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import type { CParagraph, SearchResult } from '../../text/paragraph/paragraph'
import { searchInParagraph } from '../../text/paragraph/paragraph-search'
import { onTextChanged } from '../../text/paragraph/text-listeners'
import { contentPosOf } from '../../text/cursor/text-walk'
import { TextMatcher, type MatchOptions } from '../../text/text-matcher'
import type { Document } from '../document'
import { selectBetween } from '../field-edits'
import { currentText } from '../position-types'
import { findNextResult, layOutToHeader, searchedParagraphs } from './search-walk'

export interface SearchRequest extends MatchOptions {
  readonly text: string
}

/** In ms: how long a search may hold up input and painting. */
const sliceLength = 20

/**
 * What a search finds in a document: in its main text, in headers, footers and notes. Paragraphs are searched from the cursor
 * on, in slices, so that the next place is there at once while the others are still counted. Those that change are searched
 * again before the next answer.
 */
export class CDocumentSearch {
  private readonly document: Document
  private readonly onCount: (count: number) => void
  private request: SearchRequest | undefined = undefined
  private matcher = new TextMatcher('')
  /** Still to be searched, in this order. */
  private readonly waiting = new Set<CParagraph>()
  private readonly changed = new Set<CParagraph>()
  /** The numbers of what was found in each paragraph and in its drawings. */
  private readonly idsOf = new Map<CParagraph, string[]>()
  /** That can be one inside of a drawing. */
  private readonly ownerOf = new Map<string, CParagraph>()
  private lastId = 0
  /** What the last step has selected. */
  private selectedId: string | undefined = undefined
  /** What is searched, and the lists of the document from which it was gathered. */
  private known: readonly CParagraph[] = []
  private knownFrom: readonly unknown[] = []
  private stopListening: (() => void) | undefined = undefined
  private isScheduled = false

  /** `onCount` hears how many places are found while a search goes on in the background, and when that changes. */
  constructor(document: Document, onCount: (count: number) => void) {
    this.document = document
    this.onCount = onCount
  }

  /** So far. */
  get count(): number {
    this.followChanges()
    return this.ownerOf.size
  }

  /** False when it is the search that is there already. */
  begin(request: SearchRequest): boolean {
    const { text, matchCase = false, wholeWords = false } = request
    const { request: last } = this
    if (last && last.text === text && last.matchCase === matchCase && last.wholeWords === wholeWords) return false
    this.end()
    if (text === '') return true
    this.request = { text, matchCase, wholeWords }
    this.matcher = new TextMatcher(text, this.request)
    this.stopListening = onTextChanged(paragraph => this.changed.add(paragraph))
    const { document } = this
    // A longer text may stand where the shorter one was found. A selected drawing would move.
    const container = currentText(document)
    const isOfText = selectedDrawings(container)?.isEditingText() ?? true
    if (isOfText && isSelectionUse(container)) moveCursorLeft(container)
    this.known = searchedParagraphs(document)
    this.knownFrom = [document.paragraphs, document.otherParagraphs]
    const paragraph = getCurrentParagraph(container)
    const current = paragraph ? Math.max(this.known.indexOf(paragraph), 0) : 0
    for (const next of [...this.known.slice(current), ...this.known.slice(0, current)]) this.waiting.add(next)
    return true
  }

  /** Forgets what was found. */
  end(): void {
    this.stopListening?.()
    this.stopListening = this.request = this.selectedId = undefined
    for (const paragraph of this.ownerOf.values()) paragraph.clearSearchResults()
    for (const held of [this.waiting, this.changed, this.idsOf, this.ownerOf]) held.clear()
  }

  /** Selects the next place in the direction, round the end of the text. False when there is none. */
  selectNext(forward: boolean): boolean {
    const id = this.findNext(forward)
    const found = id === undefined ? undefined : this.placeOf(id)
    const paragraph = found?.start.run.paragraph
    if (paragraph) layOutToHeader(this.document, paragraph)
    if (found) selectBetween(this.document, found.start, found.end)
    this.selectedId = found && id
    this.schedule()
    return found !== undefined
  }

  /** What the last step has selected, unless something else is selected by now. */
  get selected(): FoundText | undefined {
    this.followChanges()
    const found = this.selectedId === undefined ? undefined : this.placeOf(this.selectedId)
    const paragraph = found?.start.run.paragraph
    const [from, to] = [found && contentPosOf(found.start), found && contentPosOf(found.end)]
    if (!paragraph?.selection.isUsed || !from || !to) return undefined
    const [start, end] = selectionEnds(paragraph)
    return start.isEqual(from) && end.isEqual(to) ? found : undefined
  }

  private findNext(forward: boolean): string | undefined {
    this.followChanges()
    const text = currentText(this.document)
    const paragraph = getCurrentParagraph(text)
    // Searching goes on behind what has been searched, and nowhere else is the next place sure to be the nearest.
    const [next] = this.waiting
    const isElsewhere = paragraph !== next && paragraph !== undefined && this.waiting.has(paragraph)
    if (!forward || isElsewhere) this.search(Infinity)
    while (this.waiting.size > 0) {
      const id = this.ownerOf.size > 0 ? nextSearchResult(text, { forward, fromCursor: true }) : undefined
      if (id !== undefined) return id
      this.search(sliceLength)
    }
    return this.ownerOf.size > 0 ? findNextResult(this.document, forward) : undefined
  }

  /** Everything that is found; in each paragraph the last one first, so that they can be replaced in this order. */
  findAll(): readonly FoundText[] {
    this.followChanges()
    this.search(Infinity)
    return [...this.ownerOf.keys()].toReversed().flatMap(id => this.placeOf(id) ?? [])
  }

  private placeOf(id: string): FoundText | undefined {
    const found: SearchResult | undefined = this.ownerOf.get(id)?.searchResults.get(id)
    const { start, end } = found ?? {}
    if (!start?.run || !end?.run) return undefined
    return { start: { run: start.run, position: start.position }, end: { run: end.run, position: end.position } }
  }

  /** Paragraphs that have gone are forgotten; new and changed ones are searched at once. */
  private followChanges(): void {
    if (!this.request) return
    const { paragraphs, otherParagraphs } = this.document
    if (paragraphs !== this.knownFrom[0] || otherParagraphs !== this.knownFrom[1]) {
      const before = new Set(this.known)
      this.known = searchedParagraphs(this.document)
      this.knownFrom = [paragraphs, otherParagraphs]
      const now = new Set(this.known)
      for (const paragraph of before) if (!now.has(paragraph)) this.forget(paragraph)
      for (const paragraph of now) if (!before.has(paragraph)) this.changed.add(paragraph)
    }
    const all = this.changed.size > 0 ? new Set(this.known) : undefined
    for (const paragraph of this.changed) if (all?.has(paragraph)) this.searchIn(paragraph)
    this.changed.clear()
  }

  private forget(paragraph: CParagraph): void {
    for (const id of this.idsOf.get(paragraph) ?? []) {
      this.ownerOf.get(id)?.clearSearchResults()
      this.ownerOf.delete(id)
    }
    this.idsOf.delete(paragraph)
    this.waiting.delete(paragraph)
  }

  private searchIn(paragraph: CParagraph): void {
    this.forget(paragraph)
    if (!this.request) return
    const ids: string[] = []
    searchInParagraph(paragraph, this.matcher, owner => {
      const id = String(++this.lastId)
      ids.push(id)
      this.ownerOf.set(id, owner)
      return id
    })
    if (ids.length > 0) this.idsOf.set(paragraph, ids)
  }

  private search(duration: number): void {
    const end = platform.elapsed() + duration
    for (const paragraph of this.waiting) {
      this.searchIn(paragraph)
      if (platform.elapsed() >= end) break
    }
  }

  /** Goes on behind input and painting. */
  private schedule(): void {
    if (this.isScheduled || this.waiting.size === 0) return
    this.isScheduled = true
    platform.requestFrame(() => {
      this.isScheduled = false
      if (this.waiting.size === 0) return
      this.search(sliceLength)
      this.onCount(this.count)
      this.schedule()
    })
  }
}
