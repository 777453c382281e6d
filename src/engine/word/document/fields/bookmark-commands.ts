import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { withTargets } from '../../blocks/container-selection'
import { neighbourRun } from '../../text/cursor/text-walk'
import { runAction } from '../actions'
import { goToPlace } from '../commands/cursor-commands'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText } from '../position-types'

/**
 * Whether a name begins with a letter and continues with letters, digits and underscores, up to 40 characters. Such
 * names need no quotes in fields.
 */
export function isBookmarkName(name: string): boolean {
  return /^\p{L}[\p{L}\p{N}_]{0,39}$/u.test(name)
}

/** Returns the names of bookmarks that users have created, in the order of the text. */
export function getBookmarkNames({ bookmarks }: Document): readonly string[] {
  return bookmarks.bookmarks.map(({ start }) => start.name).filter(name => !name.startsWith('_'))
}

/**
 * Adds a bookmark for the selection or the cursor. An existing bookmark of that name moves there. Returns false if that
 * is not allowed, for example because another user has locked one of the paragraphs.
 */
export function addBookmark(document: Document, name: string): boolean {
  const text = currentText(document)
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  if (!first || !last) return false
  const { bookmarks } = document
  const elements = [...new Set([first, last, ...bookmarks.getParagraphs(name)])]
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  const step = (): void => withTargets(text, () => bookmarks.add(name, first, last))
  return runAction(document, DocumentAction.Bookmarks, step, parts)
}

export function removeBookmark(document: Document, name: string): boolean {
  const { bookmarks } = document
  const elements = bookmarks.getParagraphs(name)
  if (elements.length === 0) return false
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  return runAction(document, DocumentAction.Bookmarks, () => bookmarks.remove(name), parts)
}

/** Moves the cursor to the start of a bookmark. Returns false if there is none of that name. */
export function goToBookmark(document: Document, name: string): boolean {
  const start = document.bookmarks.find(name)?.start
  const run = start && neighbourRun(start, 1)
  if (!run) return false
  goToPlace(document, { run, position: 0 })
  return true
}
