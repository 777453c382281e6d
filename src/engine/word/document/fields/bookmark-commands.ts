import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { neighbourRun } from '../../text/cursor/text-walk'
import { runAction } from '../actions'
import { goToPlace } from '../commands/cursor-commands'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText } from '../position-types'

/** A letter first, then letters, digits and lines: names stand in fields without quotes. */
export function isBookmarkName(name: string): boolean {
  return /^\p{L}[\p{L}\p{N}_]{0,39}$/u.test(name)
}

/** Those that people have made, by their place in the text. */
export function getBookmarkNames({ bookmarks }: Document): readonly string[] {
  return bookmarks.bookmarks.map(({ start }) => start.name).filter(name => !name.startsWith('_'))
}

/**
 * Gives a name to what is selected, or to the place of the cursor. A bookmark that has the name already moves there. False when
 * somebody else holds one of the paragraphs.
 */
export function addBookmark(document: Document, name: string): boolean {
  const text = currentText(document)
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  if (!first || !last) return false
  const { bookmarks } = document
  const elements = [...new Set([first, last, ...bookmarks.getParagraphs(name)])]
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  return runAction(document, DocumentAction.Bookmarks, () => bookmarks.add(name, first, last), parts)
}

export function removeBookmark(document: Document, name: string): boolean {
  const { bookmarks } = document
  const elements = bookmarks.getParagraphs(name)
  if (elements.length === 0) return false
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  return runAction(document, DocumentAction.Bookmarks, () => bookmarks.remove(name), parts)
}

/** Puts the cursor where the named text begins. False when there is none. */
export function goToBookmark(document: Document, name: string): boolean {
  const start = document.bookmarks.find(name)?.start
  const run = start && neighbourRun(start, 1)
  if (!run) return false
  goToPlace(document, { run, position: 0 })
  return true
}
