import type { CInlineContainer } from '../containers/inline-container'
import { insertItems, detachItems } from '../containers/item-rows'
import { isTextRun } from '../cursor/content-pos'
import { currentDocument } from '../fields/field-document'
import type { ParagraphItem } from '../item-contract'
import { correctContent } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { insertContentItems, isItemParent, removeContentItem } from '../paragraph/paragraph-content'
import { CParagraphBookmark } from './bookmark-mark'
import { CParagraphCommentMark } from './comment-mark'

type PairedMark = CParagraphBookmark | CParagraphCommentMark

/**
 * Returns the marks in the items, also those in links, whose bookmark or comment has its other mark elsewhere. If the
 * items are removed, these marks have to stay, because some of their text does.
 */
export function marksReachingOut(items: readonly ParagraphItem[]): readonly PairedMark[] {
  const marks = pairedMarksIn(items)
  const keys = new Set(marks.map(mark => keyOf(mark, mark.isStart)))
  return marks.filter(mark => !keys.has(keyOf(mark, !mark.isStart)) && hasPartner(mark))
}

/**
 * Removes items permanently, except for marks of bookmarks and comments that belong to the remaining text too. Returns
 * the number of these marks, which are then at `index`.
 */
export function removeBetweenMarks(paragraph: CParagraph, index: number, count: number): number {
  const behind = paragraph.content.length - index - count
  const marks = marksReachingOut(paragraph.content.slice(index, index + count))
  removeMarks(marks)
  const rest = paragraph.content.length - index - behind
  if (rest > 0) removeContentItem(paragraph, index, rest)
  insertContentItems(paragraph, index, marks)
  return marks.length
}

/** Moves marks out of a container whose content will be replaced, if their bookmark or comment continues outside. */
export function moveMarksOutOf(container: CInlineContainer): void {
  const { parent, paragraph } = container
  const marks = marksReachingOut(container.content)
  if (!parent || marks.length === 0) return
  removeMarks(marks)
  const index = parent.content.indexOf(container)
  const isStart = (mark: PairedMark): boolean => mark.isStart
  insertItems(parent, index + 1, marks.filter(isStart))
  insertItems(
    parent,
    index,
    marks.filter(mark => !isStart(mark)),
  )
  if (paragraph) correctContent(paragraph)
}

/** Removes marks from their text, so that they can be inserted elsewhere. */
export function removeMarks(marks: readonly ParagraphItem[]): void {
  for (const mark of marks) if (mark.parent) detachItems(mark.parent, mark.parent.content.indexOf(mark))
}

function pairedMarksIn(items: readonly ParagraphItem[]): readonly PairedMark[] {
  return items.flatMap(item => {
    if (item instanceof CParagraphBookmark || item instanceof CParagraphCommentMark) return [item]
    return !isTextRun(item) && isItemParent(item) ? pairedMarksIn(item.content) : []
  })
}

function keyOf(mark: PairedMark, isStart: boolean): string {
  return `${mark.itemKind} ${isStart} ${mark instanceof CParagraphBookmark ? mark.bookmarkId : mark.commentId}`
}

function hasPartner(mark: PairedMark): boolean {
  if (mark instanceof CParagraphBookmark) return mark.isValid
  const { comments } = currentDocument ?? {}
  const { start, end } = (comments?.getComment(mark.commentId) && comments.getMarks(mark.commentId)) ?? {}
  return mark === (mark.isStart ? start : end)
}
