import { CParagraphCommentMark, commentMarkId } from '../../../word/text/marks/comment-mark'
import { DocComment } from '../../../word/text/marks/doc-comment'
import { marksOf } from '../../../word/text/marks/mark-index'
import type { GraphicObjectBase } from './graphic-object-base'

/**
 * After copying a drawing of a text document: gives the text in the copy comments of its own, where both marks of one came
 * along. Answers the new comments, for the screens to hear of.
 */
export function copyCommentsOfContent(drawing: GraphicObjectBase): readonly DocComment[] {
  const comments = drawing.parent?.document?.comments
  if (!comments) return []
  const marks = marksOf({ paragraphs: drawing.getParagraphs?.() ?? [], otherParagraphs: [] })
  const byComment = new Map<string, CParagraphCommentMark[]>()
  for (const mark of marks) {
    if (!(mark instanceof CParagraphCommentMark)) continue
    const found = byComment.get(mark.commentId)
    if (found) found.push(mark)
    else byComment.set(mark.commentId, [mark])
  }
  const copies: DocComment[] = []
  for (const [id, pair] of byComment) {
    const comment = comments.getComment(id)
    if (!comment || !pair.some(mark => mark.isStart) || pair.every(mark => mark.isStart)) continue
    const copy = new DocComment(comment.data)
    comments.add(copy)
    for (const mark of pair) commentMarkId.set(mark, copy.id)
    copies.push(copy)
  }
  return copies
}
