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

/**
 * Moves marks out of a container whose content will be replaced, if their bookmark or comment continues outside. One that
 * contains all of the text is put around the container, so that it also contains the new text.
 */
export function moveMarksOutOf(container: CInlineContainer): void {
  const { parent, paragraph, content } = container
  const reaching = marksReachingOut(content)
  const around = marksAroundText(content)
  if (!parent || reaching.length + around.length === 0) return
  removeMarks([...reaching, ...around])
  const index = parent.content.indexOf(container)
  insertItems(parent, index + 1, [...reaching.filter(isStart), ...around.filter(isEnd)])
  insertItems(parent, index, [...reaching.filter(isEnd), ...around.filter(isStart)])
  if (paragraph) correctContent(paragraph)
}

/** Returns both marks of each bookmark or comment that contains all text of the items. */
function marksAroundText(items: readonly ParagraphItem[]): readonly PairedMark[] {
  const isText = (item: ParagraphItem): boolean => !isMark(item) && !item.isEmpty()
  const [first, last] = [items.findIndex(isText), items.findLastIndex(isText)]
  if (first < 0) return []
  const starts = items.slice(0, first).filter(isMark).filter(isStart)
  const ends = items
    .slice(last + 1)
    .filter(isMark)
    .filter(isEnd)
  return starts.flatMap(start => {
    const end = ends.find(mark => keyOf(mark, true) === keyOf(start, true))
    return end ? [start, end] : []
  })
}

const isStart = (mark: PairedMark): boolean => mark.isStart
const isEnd = (mark: PairedMark): boolean => !mark.isStart

const isMark = (item: ParagraphItem): item is PairedMark =>
  item instanceof CParagraphBookmark || item instanceof CParagraphCommentMark

/** Removes marks from their text, so that they can be inserted elsewhere. */
export function removeMarks(marks: readonly ParagraphItem[]): void {
  for (const mark of marks) if (mark.parent) detachItems(mark.parent, mark.parent.content.indexOf(mark))
}

function pairedMarksIn(items: readonly ParagraphItem[]): readonly PairedMark[] {
  return items.flatMap(item => {
    if (isMark(item)) return [item]
    return !isTextRun(item) && isItemParent(item) ? pairedMarksIn(item.content) : []
  })
}

/** Returns a key for the start or end mark of the bookmark or comment to which a mark belongs. */
function keyOf(mark: PairedMark, ofStart: boolean): string {
  return `${mark.itemKind} ${ofStart} ${mark instanceof CParagraphBookmark ? mark.bookmarkId : mark.commentId}`
}

function hasPartner(mark: PairedMark): boolean {
  if (mark instanceof CParagraphBookmark) return mark.isValid
  const { comments } = currentDocument ?? {}
  const { start, end } = (comments?.getComment(mark.commentId) && comments.getMarks(mark.commentId)) ?? {}
  return mark === (mark.isStart ? start : end)
}
