import { CInlineContainer } from '../containers/inline-container'
import { addToContent, dropFromContent } from '../containers/container-items'
import type { ParagraphItem } from '../item-contract'
import { correctContent } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { insertContentItems, removeContentItem } from '../paragraph/paragraph-content'
import { getContentPos } from '../paragraph/paragraph-selection'
import { placeAt, type TextPlace } from '../paragraph/text-walk'
import { splitRun } from '../run/run-split'

/** Puts items where text stands, between the halves of its run. The run keeps what is in front of the place. */
export function insertAtPlace({ run, position }: TextPlace, items: readonly ParagraphItem[]): void {
  const { parent, paragraph } = run
  if (!parent || !paragraph) return
  const index = parent.content.indexOf(run)
  const right = position > 0 && position < run.elements.length ? [splitRun(run, position)] : []
  const isInFront = position <= 0 && run.elements.length > 0
  const added = [...items, ...right]
  if (parent instanceof CInlineContainer) addToContent(parent, isInFront ? index : index + 1, added)
  else insertContentItems(paragraph, isInFront ? index : index + 1, added)
}

/** Takes an item out of its text for good. */
export function removeItem(item: ParagraphItem): void {
  const { parent } = item
  if (!parent) return
  const index = parent.content.indexOf(item)
  if (parent instanceof CInlineContainer) dropFromContent(parent, index)
  else if (isParagraph(parent)) removeContentItem(parent, index)
}

function isParagraph(parent: object): parent is CParagraph {
  return 'markPr' in parent
}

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
