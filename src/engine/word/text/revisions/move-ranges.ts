/*
 * Places one mark of a move at an edge of the selection: inside the run of the paragraph mark if
 * that is selected at the end, otherwise at the matching text position.
 */
import { insertAtPlace } from '../containers/item-rows'
import { CMoveMark, CRunMoveMark } from '../marks/move-mark'
import { keepSelection } from '../marks/place-marks'
import type { CParagraph } from '../paragraph/paragraph'
import { endRunOf } from '../paragraph/paragraph-content'
import { getContentPos, isEndMarkSelected } from '../cursor/paragraph-selection'
import { placeAt } from '../cursor/text-walk'
import { runElements } from '../run/run-changes'

/** Marks the start or the end of text that is moved away, at that edge of the selection. The selection is kept. */
export function markMoveFromRange(paragraph: CParagraph, edge: 'start' | 'end', name: string): void {
  const { selection } = paragraph
  if (!selection.isUsed) return
  const fields = { isStart: edge === 'start', isFrom: true, name }
  const endRun = endRunOf(paragraph)
  // The text position can't express that the paragraph mark moves too, so the end run holds this
  // mark itself.
  if (edge === 'end' && endRun && isEndMarkSelected(paragraph)) {
    runElements.insert(endRun, endRun.lastPosition, [new CRunMoveMark(fields)])
    return
  }
  const ends = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  // Selections can run backwards. Then `isForward` is false, and the edge 'start' takes `ends[1]`,
  // the earlier position.
  const isForward = ends[0].compare(ends[1]) <= 0
  const place = placeAt(paragraph, ends[(edge === 'start') === isForward ? 0 : 1])
  if (place) keepSelection([paragraph], () => insertAtPlace(place, [new CMoveMark(fields)]))
}
