import { currentDocument } from '../fields/field-document'
import type { ParagraphItem } from '../item-contract'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent, runsOf } from '../paragraph/paragraph-content'
import { drawnParagraphs } from '../run/drawn-texts'
import { CParagraphCommentMark } from './comment-mark'
import { marksOf } from './mark-index'
import { encloseSelection } from './place-marks'

/**
 * Marks the selected text as the text of a comment, or the cursor's place if nothing is selected. If the text spans
 * several paragraphs, the caller adds only the start mark to the first one, and only the end mark to the last one.
 * Returns false if there is no place for the marks.
 */
export function addCommentMarks(
  paragraph: CParagraph,
  commentId: string,
  { start = true, end = true }: { readonly start?: boolean; readonly end?: boolean } = {},
): boolean {
  const create = (isStart: boolean): CParagraphCommentMark => new CParagraphCommentMark({ commentId, isStart })
  return encloseSelection(paragraph, paragraph, {
    ...(start && { start: create(true) }),
    ...(end && { end: create(false) }),
  })
}

/** Makes a change that can remove text from the paragraphs. Comments that lose all their text are removed too. */
export function withoutEmptiedComments<Result>(paragraphs: readonly CParagraph[], change: () => Result): Result {
  const before = new Set(paragraphs.flatMap(emptyComments))
  const inDrawings = paragraphs.flatMap(commentsInDrawings)
  const result = change()
  const comments = currentDocument?.comments
  const remaining = paragraphs.filter(({ parent }) => parent)
  comments?.removeTogether(() => {
    for (const id of remaining.flatMap(emptyComments)) if (!before.has(id)) comments.removeComment(id)
    for (const id of inDrawings) if (!comments.getMarks(id)) comments.removeComment(id)
  })
  return result
}

/**
 * Returns the ids of comments on text in drawings of the paragraph, because this text is removed together with its
 * drawing.
 */
function commentsInDrawings(paragraph: CParagraph): readonly string[] {
  const paragraphs = [...runsOf(paragraph)].flatMap(drawnParagraphs)
  if (paragraphs.length === 0) return []
  const marks = marksOf({ paragraphs, otherParagraphs: [] })
  return marks.flatMap(mark => (mark instanceof CParagraphCommentMark ? mark.commentId : []))
}

/** Returns the ids of comments whose marks are in the paragraph without any content between them. */
function emptyComments({ content }: CParagraph): readonly string[] {
  const open = new Set<string>()
  const found: string[] = []
  const visit = (items: readonly ParagraphItem[]): void => {
    for (const item of items) {
      if (item instanceof CParagraphCommentMark) {
        if (item.isStart) open.add(item.commentId)
        else if (open.has(item.commentId)) found.push(item.commentId)
      } else if (!isTextRun(item) && isItemParent(item)) {
        visit(item.content)
      } else if (!item.isEmpty()) {
        open.clear()
      }
    }
  }
  visit(content)
  return found
}
