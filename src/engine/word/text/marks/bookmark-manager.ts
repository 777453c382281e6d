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

/** Pairs of start and end marks, collected while the marks of a document are read in their order. */
export class BookmarkPairing {
  /** Start marks whose end has not been reached yet, by bookmark id. */
  readonly open = new Map<string, CParagraphBookmark>()
  readonly pairs: Bookmark[] = []
  /** Highest number in a name such as "_Toc12". */
  highestToc = 0
  /** Highest number in a name such as "_Ref12". */
  highestRef = 0
  highestId = 0
}

/** Adds the next mark to the pairing. Sets the `isValid` flag of marks, and updates the highest numbers in use. */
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

/**
 * Finds the bookmarks of a document by their names. The text is searched again only after a change that can affect its
 * marks.
 */
export class BookmarkManager {
  private readonly document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>
  private pairing = new BookmarkPairing()
  private readonly byName = new Map<string, Bookmark>()
  private pairedMarks: readonly unknown[] | undefined = undefined

  constructor(document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>) {
    this.document = document
  }

  /** All valid bookmarks, in the order of their ends. */
  get bookmarks(): readonly Bookmark[] {
    return this.getPairing().pairs
  }

  /** Returns the bookmark with a name. Upper and lower case are not distinguished. */
  find(name: string): Bookmark | undefined {
    this.getPairing()
    return this.byName.get(name.toLowerCase())
  }

  /**
   * Returns the paragraph with the start of the bookmark and the one with its end, or a single paragraph if they are
   * the same. The list is empty if no bookmark has the name.
   */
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
   * Adds a bookmark at the cursor of the paragraph, or around the selection that ends in `last`. A bookmark that
   * already has the name is replaced.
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
