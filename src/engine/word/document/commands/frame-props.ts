/*
 * Sets or removes the frame at the cursor or selection. One paragraph is looked up first to stand
 * for the frame, and without it nothing is changed and the result is false. Inside a single
 * action, the new value then goes to all paragraphs that belong to the same frame, so that they
 * don't end up with different ones.
 */
import type { CBlockContainer } from '../../blocks/block-container'
import { getCurrentContainer } from '../../blocks/container-cursor'
import { selectedDrawings, selectedRange } from '../../blocks/container-selection'
import type { BlockElement } from '../../text/block-element'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { getFrameParagraphs } from '../../text/paragraph/frames'
import { paragraphFields } from '../../text/paragraph/paragraph-changes'
import { DropCap, type CFramePr } from '../../text/props/frame-props'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText } from '../position-types'

const frameOf = (element: BlockElement | undefined): Readonly<CFramePr> | undefined =>
  isParagraph(element) ? element.pr.FramePr : undefined

/** Changes the frame with the cursor or the whole selection. Undefined converts the frame to ordinary text. */
export function applyFrameProps(document: Document, frame: Readonly<CFramePr> | undefined): boolean {
  const paragraph = paragraphInFrame(getCurrentContainer(currentText(document)))
  if (!paragraph) return false
  return runAction(document, DocumentAction.FormatParagraphs, () => {
    for (const frameParagraph of getFrameParagraphs(paragraph)) paragraphFields.FramePr.set(frameParagraph, frame)
  })
}

function paragraphInFrame(container: CBlockContainer) {
  const { content, cursor, selection } = container
  if (selectedDrawings(container)) return undefined
  const [first, last] = selection.isUsed ? selectedRange(container) : [cursor.index, cursor.index]
  const element = content[first]
  const frame = frameOf(element)
  if (!isParagraph(element)) return undefined
  if (selection.isUsed) {
    // Blocks are compared by the values of their frames, not by identity. A block without a frame,
    // such as a table, makes the check fail, and then no frame is changed.
    const isOne = content.slice(first, last).every(block => frame && frameOf(block)?.isEqual(frame))
    return frame && isOne ? element : undefined
  }
  if (frame) return element
  // Beside a drop cap, the frame of the drop cap is changed.
  const { previous } = element
  // If there is no previous element, or it has no frame, `cap` falls back to `None` and the result
  // is undefined. This is reached only without a selection.
  const { DropCap: cap = DropCap.None } = frameOf(previous) ?? {}
  return isParagraph(previous) && cap !== DropCap.None ? previous : undefined
}
