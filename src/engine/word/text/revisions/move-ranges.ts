import { insertAtPlace } from '../containers/item-rows'
import { CMoveMark, CRunMoveMark } from '../marks/move-mark'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { CParagraphNearPos } from '../paragraph/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { endRunOf } from '../paragraph/paragraph-content'
import { getContentPos, isEndMarkSelected, setSelectionContentPos } from '../paragraph/paragraph-selection'
import { placeAt } from '../paragraph/text-walk'
import { runElements } from '../run/run-changes'

/** Marks where selected text begins or ends that is moved away. The same text stays selected. */
export function markMoveFromRange(paragraph: CParagraph, edge: 'start' | 'end', name: string): void {
  const { selection } = paragraph
  if (!selection.isUsed) return
  const given = { isStart: edge === 'start', isFrom: true, name }
  const endRun = endRunOf(paragraph)
  if (edge === 'end' && endRun && isEndMarkSelected(paragraph)) {
    runElements.insert(endRun, endRun.lastPosition, [new CRunMoveMark(given)])
    return
  }
  const ends = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  const isForward = ends[0].compare(ends[1]) <= 0
  const [start, end] = (isForward ? ends : ends.toReversed()).map(position => placeAt(paragraph, position))
  if (!start || !end) return
  // They follow their text when its run is parted.
  const held = [
    new CParagraphNearPos(start.run, start.position),
    new CParagraphNearPos(end.run, end.position, { isEnd: true }),
  ]
  insertAtPlace(edge === 'start' ? start : end, [new CMoveMark(given)])
  correctContent(paragraph)
  const [first, last] = held.map(place => place.getContentPos())
  for (const place of held) place.release()
  if (!first || !last) return
  const [from, to] = isForward ? [first, last] : [last, first]
  setSelectionContentPos(paragraph, from, to)
  setContentPos(paragraph, to, { isExact: true })
}
