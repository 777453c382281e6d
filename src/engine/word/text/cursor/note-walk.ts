import { RunElementKind } from '../item-contract'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { getContentPos, getEndPos, getStartPos, removeSelection } from './paragraph-selection'
import { contentPosOf, elementBefore, elementBehind, placeAt, type PlacedElement } from './text-walk'

interface NoteSearch {
  readonly isForward: boolean
  /** Whether the search begins at the cursor or the start of the selection. Otherwise it covers the whole paragraph. */
  readonly fromCurrent: boolean
  readonly footnotes: boolean
  readonly endnotes: boolean
}

/**
 * Moves the cursor to the place before the next reference to a note, or before the previous one in a backward search. A
 * reference that begins at the cursor is skipped. Returns false if there is no other.
 */
export function goToNoteReference(paragraph: CParagraph, search: NoteSearch): boolean {
  const { isForward, fromCurrent, footnotes, endnotes } = search
  const matches = ({ element: { kind } }: PlacedElement): boolean =>
    (footnotes && kind === RunElementKind.FootnoteReference) || (endnotes && kind === RunElementKind.EndnoteReference)
  const start = placeAt(paragraph, startOf(paragraph, isForward, fromCurrent))
  let next = start && (isForward ? elementBehind(start) : elementBefore(start))
  const isAtCursor = isForward && fromCurrent && !paragraph.selection.isUsed
  if (isAtCursor && next) next = elementBehind({ run: next.run, position: next.position + 1 })
  while (next && !matches(next)) {
    next = isForward ? elementBehind({ run: next.run, position: next.position + 1 }) : elementBefore(next)
  }
  const position = next && contentPosOf(next)
  if (!position) return false
  removeSelection(paragraph)
  setContentPos(paragraph, position, { isExact: true })
  return true
}

function startOf(paragraph: CParagraph, isForward: boolean, fromCurrent: boolean) {
  if (!fromCurrent) return isForward ? getStartPos(paragraph) : getEndPos(paragraph)
  if (!paragraph.selection.isUsed) return getContentPos(paragraph)
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  return start.compare(end) <= 0 ? start : end
}
