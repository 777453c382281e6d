import { platform } from '../../../common/base/platform'
import { getCurrentParagraph, moveCursorLeft } from '../../blocks/container-cursor'
import { isSelectionUse, selectedDrawings } from '../../blocks/container-selection'
import type { FoundText } from '../../blocks/replace-found-text'
import { nextSearchResult } from '../../blocks/text-queries'
import type { CParagraph, SearchResult } from '../../text/paragraph/paragraph'
import { searchInParagraph, selectedSearchResultId } from '../../text/paragraph/paragraph-search'
import { onTextChanged } from '../../text/paragraph/text-listeners'
import { TextMatcher, type MatchOptions } from '../../text/text-matcher'
import type { Document } from '../document'
import { selectBetween } from '../field-edits'
import { currentText } from '../position-types'
import { findNextResult, layOutToHeader, searchedParagraphs } from './search-walk'

export interface SearchRequest extends MatchOptions {
  readonly text: string
}

/** Longest time in ms for which a search may block input and painting. */
const sliceLength = 20

/**
 * Search in a document: its main text, headers, footers and notes. Paragraphs are searched in slices, starting at the
 * cursor, so that the next match can be selected while the others are still being counted. Changed paragraphs are
 * searched again before the next frame, or before the next result is returned.
 */
export class CDocumentSearch {
  private readonly document: Document
  private readonly onCount: (count: number) => void
  private request: SearchRequest | undefined = undefined
  private matcher = new TextMatcher('')
  /** Paragraphs that are still to be searched, in this order. */
  private readonly waiting = new Set<CParagraph>()
  private readonly changed = new Set<CParagraph>()
  /** Ids of the matches in each paragraph and in its drawings. */
  private readonly idsOf = new Map<CParagraph, string[]>()
  /** Paragraphs that contain the matches, by the ids of the matches. They can be inside drawings. */
  private readonly ownerOf = new Map<string, CParagraph>()
  private lastId = 0
  /** Paragraphs that are searched. */
  private known: readonly CParagraph[] = []
  /**
   * The lists of the document from which `known` was collected. They are replaced when paragraphs are added or removed.
   */
  private knownFrom: readonly unknown[] = []
  private stopListening: (() => void) | undefined = undefined
  private isScheduled = false

  /**
   * `onCount` is called with the number of matches found so far, whenever the search has found or lost matches in the
   * background.
   */
  constructor(document: Document, onCount: (count: number) => void) {
    this.document = document
    this.onCount = onCount
  }

  /** Number of matches found so far. */
  get count(): number {
    this.followChanges()
    return this.ownerOf.size
  }

  /**
   * Starts a search, and moves the cursor to the start of the selection. An empty search text only ends the last
   * search. Returns false if the same search is already running.
   */
  begin(request: SearchRequest): boolean {
    const { text, matchCase = false, wholeWords = false } = request
    const { request: last } = this
    if (last && last.text === text && last.matchCase === matchCase && last.wholeWords === wholeWords) return false
    this.end()
    if (text === '') return true
    this.request = { text, matchCase, wholeWords }
    this.matcher = new TextMatcher(text, this.request)
    this.stopListening = onTextChanged(paragraph => {
      this.changed.add(paragraph)
      this.schedule()
    })
    const { document } = this
    // Moves the cursor to the start of the selection, because a longer search text can match at the same place. A
    // selected drawing is left alone, because it would move.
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

  /** Ends the search and forgets all matches. */
  end(): void {
    this.stopListening?.()
    this.stopListening = this.request = undefined
    for (const paragraph of this.ownerOf.values()) paragraph.clearSearchResults()
    for (const collection of [this.waiting, this.changed, this.idsOf, this.ownerOf]) collection.clear()
  }

  /**
   * Selects the next or previous match, and continues at the other end of the document. Returns false if there is none.
   */
  selectNext(forward: boolean): boolean {
    const id = this.findNext(forward)
    const found = id === undefined ? undefined : this.placeOf(id)
    const paragraph = found?.start.run.paragraph
    if (paragraph) layOutToHeader(this.document, paragraph)
    if (found) selectBetween(this.document, found.start, found.end)
    this.schedule()
    return found !== undefined
  }

  /** The selected match, or undefined if something else is selected. */
  get selected(): FoundText | undefined {
    this.followChanges()
    const paragraph = getCurrentParagraph(currentText(this.document))
    const id = paragraph && selectedSearchResultId(paragraph)
    return id === undefined ? undefined : this.placeOf(id)
  }

  private findNext(forward: boolean): string | undefined {
    this.followChanges()
    const text = currentText(this.document)
    const paragraph = getCurrentParagraph(text)
    // The nearest match is only certain if the search continues from the paragraphs that have been searched. Otherwise
    // all remaining paragraphs are searched first.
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

  /** Returns all matches. In each paragraph the last one comes first, so that they can be replaced in this order. */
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

  /** Forgets the matches in removed paragraphs, and searches new and changed ones at once. */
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

  /** Continues the search in the background, between input and painting. */
  private schedule(): void {
    const { waiting, changed } = this
    if (this.isScheduled || waiting.size + changed.size === 0) return
    this.isScheduled = true
    platform.requestFrame(() => {
      this.isScheduled = false
      if (waiting.size + changed.size === 0) return
      const [before, lastId] = [this.ownerOf.size, this.lastId]
      this.search(sliceLength)
      const { count } = this
      // While other text is typed, the matches needn't be drawn again.
      if (count !== before || this.lastId !== lastId) this.onCount(count)
      this.schedule()
    })
  }
}
