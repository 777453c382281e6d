import { parentsOf } from '../containers/item-rows'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { CParagraphNearPos, isParagraphItem } from './content-pos'
import { cursorPoint, refreshCursorPosition, type CursorPoint } from './cursor-point'
import { hitTest } from './hit-test'
import { getContentPos, getStartPos, removeSelection, setSelectionContentPos } from './paragraph-selection'
import { neighbourRun, placeAt, type TextPlace } from './text-walk'

/**
 * Begins a selection at the point of a press. Pointer moves extend it. A press on a list marker selects the list's
 * markers instead. The point is in mm on the page of this part of the paragraph.
 */
export function startSelectionAt(paragraph: CParagraph, x: number, y: number, partIndex: number): void {
  const { selection, numPr, numPrBefore, parent } = paragraph
  const hit = hitTest(paragraph, x, y, partIndex)
  if (!hit) return
  const beyond = hitTest(paragraph, x, y, partIndex, { goesBehindMark: true })
  removeSelection(paragraph)
  const { position, line, range } = hit
  setContentPos(paragraph, position, { line, range })
  setSelectionContentPos(paragraph, position, position)
  selection.isInProgress = true
  selection.startsBehindMark = beyond !== undefined && beyond.position.compare(position) > 0
  selection.startLine = selection.endLine = line
  selection.startRange = selection.endRange = range
  refreshCursorPosition(paragraph)
  const isInList = numPr !== undefined && !numPr.isNone
  // The bullets of shapes don't belong to a list.
  if (!hit.isOnListMarker || (!isInList && !numPrBefore)) return
  setContentPos(paragraph, getStartPos(paragraph))
  if (isInList) parent?.selectListItems?.(paragraph)
  else parent?.selectParagraphListMarker?.(paragraph)
}

/** Swaps the fixed and the moving end of the selection. */
export function turnSelection(paragraph: CParagraph): void {
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  setSelectionContentPos(paragraph, end, start)
  setContentPos(paragraph, start, { isExact: true })
}

/** Place at which something that is dropped on the text would be inserted. The receiver has to release `place`. */
export interface DropPlace {
  readonly paragraph: CParagraph
  readonly place: CParagraphNearPos
  readonly point: CursorPoint
}

/**
 * Returns the place at which something dropped at a point is inserted. Drawings are placed outside forms and outside
 * items that refuse them.
 */
export function getNearPosAt(
  paragraph: CParagraph,
  partIndex: number,
  x: number,
  y: number,
  { isDrawing = false } = {},
): DropPlace | undefined {
  const hit = hitTest(paragraph, x, y, partIndex)
  let place = hit && placeAt(paragraph, hit.position)
  if (place && isDrawing) place = placeOutside(paragraph, place) ?? place
  const point = place && cursorPoint(paragraph, place, hit)
  return place && point && { paragraph, place: new CParagraphNearPos(place.run, place.position), point }
}

/**
 * Returns the place for a drawing that can't be inserted at the run: the start of the paragraph instead of a form, or
 * the place next to an item that refuses drawings. Undefined if the run accepts drawings.
 */
function placeOutside(paragraph: CParagraph, { run }: TextPlace): TextPlace | undefined {
  const holders = parentsOf(run).flatMap(holder => (isParagraphItem(holder) ? [holder] : []))
  if (holders.some(({ isForm }) => isForm)) return placeAt(paragraph, getStartPos(paragraph))
  const refusing = holders.findLast(({ refusesDrawings }) => refusesDrawings)
  const before = refusing && neighbourRun(refusing, -1)
  if (before) return { run: before, position: before.elements.length }
  const behind = refusing && neighbourRun(refusing, 1)
  return behind && { run: behind, position: 0 }
}
