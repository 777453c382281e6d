import { addCommentMarks as addMarksToParagraph } from '../text/marks/comment-range'
import type { CBlockContainer } from './block-container'
import { selectedDrawings, withTargets } from './container-selection'
import { SelectionFlag } from './cursor-records'

/**
 * Inserts the marks of a comment around the selection, or at the cursor. Returns false if there was no place for them.
 */
export function addCommentMarks(container: CBlockContainer, commentId: string): boolean {
  const drawings = selectedDrawings(container)
  const holding = drawings?.isEditingText() === false ? drawings.getHoldingParagraph() : undefined
  if (holding) return addMarksToParagraph(holding, commentId)
  if (!drawings && !canAddComment(container)) return false
  return withTargets(container, paragraphs => {
    const [first, last] = [paragraphs[0], paragraphs.at(-1)]
    if (!first || !last) return false
    if (first === last) return addMarksToParagraph(first, commentId)
    return (
      addMarksToParagraph(first, commentId, { end: false }) && addMarksToParagraph(last, commentId, { start: false })
    )
  })
}

/** Whether a comment can be added. Selected list markers contain no text for it. */
function canAddComment(container: CBlockContainer): boolean {
  const { selection, applyToAll } = container
  return applyToAll || selection.flag === SelectionFlag.Common || !selection.isUsed
}
