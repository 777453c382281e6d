import { fieldDocument } from '../fields/field-document'
import type { ParagraphItem } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { CParagraphCommentMark } from './comment-mark'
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

/** The comments whose whole text stands in the paragraph. */
export function commentsInside({ content }: CParagraph): readonly string[] {
  const marks = content.filter(item => item instanceof CParagraphCommentMark)
  const ids = marks.flatMap(({ isStart, commentId }) => (isStart ? [commentId] : []))
  return ids.filter(id => textOfComment(content, id)?.some(item => !item.isEmpty()))
}

/** Comments that had text before something was removed go with it. */
export function removeEmptiedComments({ content }: CParagraph, ids: readonly string[]): void {
  for (const id of ids) {
    if (textOfComment(content, id)?.every(item => item.isEmpty())) fieldDocument?.comments.removeComment(id)
  }
}

/** Undefined when one of its marks stands elsewhere. */
function textOfComment(content: readonly ParagraphItem[], id: string): readonly ParagraphItem[] | undefined {
  const isMark = (item: ParagraphItem): boolean => item instanceof CParagraphCommentMark && item.commentId === id
  const start = content.findIndex(isMark)
  const end = content.findLastIndex(isMark)
  return end > start ? content.slice(start + 1, end) : undefined
}
