import { insertItems } from '../containers/item-rows'
import { currentDocument } from '../fields/field-document'
import { correctContent } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { isolate } from '../revisions/run-revisions'
import { CParagraphBookmark } from './bookmark-mark'

/**
 * Adds a hidden bookmark around the reference to the note that contains the paragraph, so that fields can refer to it.
 * Returns the name of the bookmark, which may already have existed, or undefined if the paragraph is not in a note.
 */
export function addRefBookmark(paragraph: CParagraph): string | undefined {
  const reference = paragraph.parent?.getNoteReference?.()
  const text = reference?.run.paragraph
  if (!reference || !text || !currentDocument) return undefined
  const run = isolate(reference.run, reference.position, reference.position + 1)
  const { parent } = run
  if (!parent) return undefined
  const index = parent.content.indexOf(run)
  const isMark = (item: object): item is CParagraphBookmark => item instanceof CParagraphBookmark
  const start = parent.content.slice(0, index).findLast(item => isMark(item) && item.isStart)
  const end = parent.content.slice(index + 1).find(item => isMark(item) && !item.isStart)
  if (
    start &&
    end &&
    isMark(start) &&
    isMark(end) &&
    start.bookmarkId === end.bookmarkId &&
    start.name.startsWith('_Ref')
  ) {
    return start.name
  }
  const { bookmarks } = currentDocument
  const name = bookmarks.newRefBookmarkName()
  const bookmarkId = bookmarks.newBookmarkId()
  insertItems(parent, index + 1, [new CParagraphBookmark({ bookmarkId, name, isStart: false })])
  insertItems(parent, index, [new CParagraphBookmark({ bookmarkId, name, isStart: true })])
  correctContent(text)
  return name
}
