import { cursorPlaceIn, setContentPosition } from '../blocks/container-cursor'
import { paragraphsOf } from '../blocks/container-selection'
import type { DocPos, DocPosEdge } from '../text/block-element'
import { contentPosOf, type TextPlace } from '../text/cursor/text-walk'
import type { Document } from './document'
import { selectBetween } from './field-edits'

/**
 * Selects the text between two paths through the document. `start` and `end` can also name an edge of the whole text.
 * If `start` is behind `end`, the text is selected backwards.
 */
export function selectContentRange(document: Document, start: DocPos | DocPosEdge, end: DocPos | DocPosEdge): void {
  const [from, to] = [start, end].map(position => findPlace(document, position))
  if (!from || !to) return
  if (isBehind(document, from, to)) selectBetween(document, to, from, { isBackwards: true })
  else selectBetween(document, from, to)
}

function isBehind(document: Document, place: TextPlace, other: TextPlace): boolean {
  const paragraphs = paragraphsOf(document)
  const [index, otherIndex] = [place, other].map(({ run }) => paragraphs.indexOf(run.paragraph!))
  if (index !== otherIndex) return index! > otherIndex!
  return contentPosOf(place)!.compare(contentPosOf(other)!) > 0
}

function findPlace(document: Document, position: DocPos | DocPosEdge): TextPlace | undefined {
  document.removeSelection()
  if (typeof position === 'string') setContentPosition(document, [], 0, position)
  else if (position[0]?.object === document) setContentPosition(document, position, 0)
  else return undefined
  return cursorPlaceIn(document)
}
