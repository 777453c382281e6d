import { CParagraphCommentMark, commentMarkId } from '../../../word/text/marks/comment-mark'
import { DocComment } from '../../../word/text/marks/doc-comment'
import { marksOf } from '../../../word/text/marks/mark-index'
import type { GraphicObjectBase } from './graphic-object-base'

/**
 * Gives the text of a copied drawing its own copies of the comments whose start and end marks were both copied. Returns
 * the new comments, so that the caller can announce them.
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
