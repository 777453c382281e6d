import { addCommentMarks as addMarksToParagraph } from '../text/marks/comment-range'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'
import { targetElements, selectedDrawings } from './container-selection'
import { SelectionFlag } from './cursor-records'

/**
 * Inserts the marks of a comment around the selection, or at the cursor. Returns false if there was no place for them.
 */
export function addCommentMarks(container: CBlockContainer, commentId: string): boolean {
  const drawings = selectedDrawings(container)
  const holding = drawings?.isEditingText() === false ? drawings.getHoldingParagraph() : undefined
  if (holding) return addMarksToParagraph(holding, commentId)
  const paragraphs: CParagraph[] = []
  if (drawings) drawings.visitTargets(paragraph => paragraphs.push(paragraph))
  else if (!canAddComment(container)) return false
  else {
    for (const element of targetElements(container)) {
      element.visitTargets(paragraph => paragraphs.push(paragraph))
    }
  }
  const [first, last] = [paragraphs[0], paragraphs.at(-1)]
  if (!first || !last) return false
  const add = (paragraph: CParagraph, sides: { readonly start?: boolean; readonly end?: boolean }): boolean => {
    const before = paragraph.applyToAll
    paragraph.applyToAll = before || container.applyToAll
    try {
      return addMarksToParagraph(paragraph, commentId, sides)
    } finally {
      paragraph.applyToAll = before
    }
  }
  if (first === last) return add(first, {})
  return add(first, { end: false }) && add(last, { start: false })
}

/** Whether a comment can be added. Selected list markers contain no text for it. */
function canAddComment(container: CBlockContainer): boolean {
  const { selection, applyToAll } = container
  return applyToAll || selection.flag === SelectionFlag.Common || !selection.isUsed
}
