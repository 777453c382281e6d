import { removeItem } from '../containers/item-rows'
import type { FieldDocument } from '../fields/field-document'
import type { CParagraph } from '../paragraph/paragraph'
import { bookmarkName, CParagraphBookmark } from './bookmark-mark'
import { marksOf } from './mark-index'
import { encloseSelection } from './place-marks'

export interface Bookmark {
  readonly start: CParagraphBookmark
  readonly end: CParagraphBookmark
}

/** What the marks of a document tell when they are gone through in their order. */
export class BookmarkPairing {
  /** Starts whose end has not come yet, by their ids. */
  readonly open = new Map<string, CParagraphBookmark>()
  readonly pairs: Bookmark[] = []
  highestToc = 0
  highestRef = 0
  highestId = 0
}

/** Finds the partners of the marks, and the highest numbers that are in use. */
export function pairBookmarks(pairing: BookmarkPairing, mark: CParagraphBookmark): void {
  const { open, pairs } = pairing
  const { bookmarkId, name, isStart } = mark
  const start = open.get(bookmarkId)
  if (start) {
    mark.isValid = !isStart
    if (!isStart) {
      start.isValid = true
      pairs.push({ start, end: mark })
      open.delete(bookmarkId)
    }
  } else if (isStart) {
    open.set(bookmarkId, mark)
  } else {
    mark.isValid = false
  }
  if (!isStart) return
  pairing.highestToc = Math.max(pairing.highestToc, numberBehind(name, '_Toc'))
  pairing.highestRef = Math.max(pairing.highestRef, numberBehind(name, '_Ref'))
  pairing.highestId = Math.max(pairing.highestId, numberBehind(bookmarkId, ''))
}

function numberBehind(text: string, prefix: string): number {
  const number = text.startsWith(prefix) ? Number.parseInt(text.slice(prefix.length), 10) : 0
  return Number.isSafeInteger(number) ? number : 0
}

/** The bookmarks of a document by their names. It goes through the text only when marks have come or gone. */
export class BookmarkManager {
  private readonly document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>
  private pairing = new BookmarkPairing()
  private readonly byName = new Map<string, Bookmark>()
  private pairedMarks: readonly unknown[] | undefined = undefined

  constructor(document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>) {
    this.document = document
  }

  /** In the order of their ends. */
  get bookmarks(): readonly Bookmark[] {
    return this.getPairing().pairs
  }

  /** Names are found without regard to case. */
  find(name: string): Bookmark | undefined {
    this.getPairing()
    return this.byName.get(name.toLowerCase())
  }

  /** From the paragraph with the start to that with the end. */
  getParagraphs(name: string): readonly CParagraph[] {
    const { start, end } = this.find(name) ?? {}
    const ends = [start?.paragraph, end?.paragraph].filter(paragraph => paragraph !== undefined)
    return [...new Set(ends)]
  }

  newBookmarkId(): string {
    return String(++this.getPairing().highestId)
  }

  newRefBookmarkName(): string {
    return `_Ref${++this.getPairing().highestRef}`
  }

  newTocBookmarkName(): string {
    return `_Toc${++this.getPairing().highestToc}`
  }

  /**
   * Sets a bookmark at the cursor of the paragraph, or round what is selected from there to the end of the selection in
   * `last`. One that has the name already moves there.
   */
  add(name: string, paragraph: CParagraph, last = paragraph): void {
    const old = this.find(name)
    const bookmarkId = this.newBookmarkId()
    const start = new CParagraphBookmark({ bookmarkId, name, isStart: true })
    const end = new CParagraphBookmark({ bookmarkId, name, isStart: false })
    if (encloseSelection(paragraph, last, { start, end }) && old) removeBookmark(old)
  }

  rename(name: string, next: string): void {
    const { start, end } = this.find(name) ?? {}
    for (const mark of [start, end]) if (mark) bookmarkName.set(mark, next)
  }

  remove(name: string): void {
    const bookmark = this.find(name)
    if (bookmark) removeBookmark(bookmark)
  }

  private getPairing(): BookmarkPairing {
    const marks = marksOf(this.document)
    if (marks === this.pairedMarks) return this.pairing
    this.pairedMarks = marks
    this.pairing = new BookmarkPairing()
    for (const mark of marks) if (mark instanceof CParagraphBookmark) pairBookmarks(this.pairing, mark)
    this.byName.clear()
    for (const bookmark of this.pairing.pairs) {
      const name = bookmark.start.name.toLowerCase()
      if (!this.byName.has(name)) this.byName.set(name, bookmark)
    }
    return this.pairing
  }
}

function removeBookmark({ start, end }: Bookmark): void {
  removeItem(start)
  removeItem(end)
}
