import { insertAtPlace } from '../containers/item-rows'
import type { ParagraphItem } from '../item-contract'
import { correctContent } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { getContentPos } from '../paragraph/paragraph-selection'
import { placeAt, type TextPlace } from '../paragraph/text-walk'

/**
 * Encloses what is selected between two marks, from the one paragraph to the other; without a selection, both stand at the
 * cursor. False: no text stands there.
 */
export function encloseSelection(
  first: CParagraph,
  last: CParagraph,
  { start, end }: { readonly start?: ParagraphItem; readonly end?: ParagraphItem },
): boolean {
  const startPlace = selectionEdge(first, 'start')
  const endPlace = selectionEdge(last, 'end')
  if (!startPlace || !endPlace) return false
  // The end goes first: it does not move the start.
  if (end) insertAtPlace(endPlace, [end])
  if (start) insertAtPlace(startPlace, [start])
  for (const paragraph of new Set([first, last])) correctContent(paragraph)
  return true
}

function selectionEdge(paragraph: CParagraph, edge: 'start' | 'end'): TextPlace | undefined {
  if (!paragraph.selection.isUsed) return placeAt(paragraph, getContentPos(paragraph))
  const ends = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  const isForward = ends[0].compare(ends[1]) <= 0
  const position = ends[(edge === 'start') === isForward ? 0 : 1]
  const place = placeAt(paragraph, position)
  // Behind the end mark nothing stands.
  return place && { run: place.run, position: Math.min(place.position, place.run.lastPosition) }
}
