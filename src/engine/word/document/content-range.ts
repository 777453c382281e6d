import { getCurrentParagraph, setContentPosition } from '../blocks/container-cursor'
import type { DocPos, DocPosEdge } from '../text/block-element'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { Document } from './document'
import { selectBetween } from './field-edits'

/**
 * Selects the text between two paths through the document. `start` and `end` can also name an edge of the whole text.
 */
export function selectContentRange(document: Document, start: DocPos | DocPosEdge, end: DocPos | DocPosEdge): void {
  const [from, to] = [start, end].map(position => findPlace(document, position))
  if (from && to) selectBetween(document, from, to)
}

function findPlace(document: Document, position: DocPos | DocPosEdge): TextPlace | undefined {
  document.removeSelection()
  if (typeof position === 'string') setContentPosition(document, [], 0, position)
  else if (position[0]?.object === document) setContentPosition(document, position, 0)
  else return undefined
  const paragraph = getCurrentParagraph(document)
  return paragraph && placeAt(paragraph, getContentPos(paragraph))
}
