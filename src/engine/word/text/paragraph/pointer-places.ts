import { setContentPos } from './content-correction'
import { CParagraphNearPos, isParagraphItem } from './content-pos'
import { cursorPoint, refreshCursorPosition, type CursorPoint } from './cursor-point'
import { hitTest } from './hit-test'
import type { CParagraph } from './paragraph'
import { getStartPos, removeSelection, setSelectionContentPos } from './paragraph-selection'
import { placeAt } from './text-walk'

/**
 * A press begins a selection at a point; moving the pointer makes it longer. On the marker of a list, it selects the list.
 * Pages count from the paragraph's first, x and y are mm on that page.
 */
export function startSelectionAt(paragraph: CParagraph, x: number, y: number, page: number): void {
  const { selection, numPr, parent } = paragraph
  const hit = hitTest(paragraph, x, y, page)
  if (!hit) return
  const beyond = hitTest(paragraph, x, y, page, { goesBehindMark: true })
  removeSelection(paragraph)
  const { position, line, range } = hit
  setContentPos(paragraph, position, { line, range })
  setSelectionContentPos(paragraph, position, position)
  selection.isInProgress = true
  selection.startsBehindMark = beyond !== undefined && beyond.position.compare(position) > 0
  selection.startLine = selection.endLine = line
  selection.startRange = selection.endRange = range
  refreshCursorPosition(paragraph)
  if (!hit.isOnListMarker) return
  setContentPos(paragraph, getStartPos(paragraph))
  if (numPr) parent?.selectListItems?.(paragraph)
  else parent?.selectParagraphListMarker?.(paragraph)
}

/** Where something would come into the text that is dropped at a point. Whoever takes it releases the place. */
export interface DropPlace {
  readonly paragraph: CParagraph
  readonly place: CParagraphNearPos
  readonly point: CursorPoint
}

/** Drawings stay outside of forms and equations. */
export function getNearPosAt(
  paragraph: CParagraph,
  page: number,
  x: number,
  y: number,
  { isDrawing = false } = {},
): DropPlace | undefined {
  const hit = hitTest(paragraph, x, y, page)
  let place = hit && placeAt(paragraph, hit.position)
  if (isDrawing && place) {
    for (let item = place.run.parent; item && isParagraphItem(item); item = item.parent) {
      if (item.isForm || item.itemKind === 'equation') place = placeAt(paragraph, getStartPos(paragraph))
    }
  }
  const point = place && cursorPoint(paragraph, place, hit)
  return place && point && { paragraph, place: new CParagraphNearPos(place.run, place.position), point }
}
