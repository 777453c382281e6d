import { fieldDocument } from '../fields/field-document'
import type { ParagraphItem } from '../item-contract'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent, runsOf } from '../paragraph/paragraph-content'
import { drawnParagraphs } from '../run/drawn-texts'
import { CParagraphCommentMark } from './comment-mark'
import { marksOf } from './mark-index'
import { encloseSelection } from './place-marks'

/**
 * Marks what is selected as the text of a comment; without a selection, the place of the cursor. Of a text over several
 * paragraphs, each gets the mark that stands in it. False: there was no place.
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

/** Makes a change that can take text out of the paragraphs. Comments that lose all of theirs go with it. */
export function withoutEmptiedComments<Result>(paragraphs: readonly CParagraph[], change: () => Result): Result {
  const before = new Set(paragraphs.flatMap(emptyComments))
  const inDrawings = paragraphs.flatMap(commentsInDrawings)
  const result = change()
  const comments = fieldDocument?.comments
  const left = paragraphs.filter(({ parent }) => parent)
  comments?.removeTogether(() => {
    for (const id of left.flatMap(emptyComments)) if (!before.has(id)) comments.removeComment(id)
    for (const id of inDrawings) if (!comments.getMarks(id)) comments.removeComment(id)
  })
  return result
}

/** A drawing that goes takes its text along. */
function commentsInDrawings(paragraph: CParagraph): readonly string[] {
  const paragraphs = [...runsOf(paragraph)].flatMap(drawnParagraphs)
  if (paragraphs.length === 0) return []
  const marks = marksOf({ paragraphs, otherParagraphs: [] })
  return marks.flatMap(mark => (mark instanceof CParagraphCommentMark ? mark.commentId : []))
}

/** Those whose marks stand in the paragraph with nothing between them. */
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
