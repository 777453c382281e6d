/*
 * Moves the cursor to the start or the end of a paragraph, and either removes the selection or
 * extends it to that edge. Both functions work out the fixed end of the selection first and then
 * set the positions.
 */
import type { CursorMove } from '../block-element'
import { setContentPos } from './content-correction'
import type { CParagraph } from './paragraph'
import { getContentPos, getEndPos, getStartPos, removeSelection, setSelectionContentPos } from './paragraph-selection'

export function moveCursorToStartPos(paragraph: CParagraph, { extend = false }: CursorMove = {}): void {
  const start = getStartPos(paragraph)
  if (extend) {
    // An existing selection keeps its start, so that extending it again moves just the other end.
    // Without one, the selection begins at the cursor.
    const from = getContentPos(paragraph, paragraph.selection.isUsed ? 'selectionStart' : 'cursor')
    setSelectionContentPos(paragraph, from, start)
  } else {
    removeSelection(paragraph)
  }
  setContentPos(paragraph, start)
}

/** A selection reaches behind the paragraph's mark. With `selectFromEnd`, one begins there that is still empty. */
export function moveCursorToEndPos(
  paragraph: CParagraph,
  { extend = false, selectFromEnd = false }: CursorMove & { readonly selectFromEnd?: boolean } = {},
): void {
  const { selection } = paragraph
  const behindMark = getEndPos(paragraph, { isBehindMark: true })
  if (extend) {
    const from = selection.isUsed
      ? getContentPos(paragraph, 'selectionStart')
      : selectFromEnd
        ? behindMark
        : getContentPos(paragraph)
    setSelectionContentPos(paragraph, from, behindMark)
    return
  }
  removeSelection(paragraph)
  // Equal ends give a selection that is in use but empty, from which a later call with `extend`
  // can start.
  if (selectFromEnd) setSelectionContentPos(paragraph, behindMark, behindMark)
  setContentPos(paragraph, getEndPos(paragraph))
}
