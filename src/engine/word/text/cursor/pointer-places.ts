import { parentsOf } from '../containers/item-rows'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { CParagraphNearPos, isParagraphItem } from './content-pos'
import { cursorPoint, refreshCursorPosition, type CursorPoint } from './cursor-point'
import { hitTest } from './hit-test'
import { getContentPos, getStartPos, removeSelection, setSelectionContentPos } from './paragraph-selection'
import { neighbourRun, placeAt, type TextPlace } from './text-walk'

/**
 * A press begins a selection at a point; moving the pointer makes it longer. On the marker of a list, it selects the list.
 * Pages count from the paragraph's first, x and y are mm on that page.
 */
export function startSelectionAt(paragraph: CParagraph, x: number, y: number, page: number): void {
  const { selection, numPr, numPrBefore, parent } = paragraph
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
  const isInList = numPr !== undefined && !numPr.isNone
  // The bullets of shapes belong to no list.
  if (!hit.isOnListMarker || (!isInList && !numPrBefore)) return
  setContentPos(paragraph, getStartPos(paragraph))
  if (isInList) parent?.selectListItems?.(paragraph)
  else parent?.selectParagraphListMarker?.(paragraph)
}

/** The end of the selection that moves becomes the other one. */
export function turnSelection(paragraph: CParagraph): void {
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  setSelectionContentPos(paragraph, end, start)
  setContentPos(paragraph, start, { isExact: true })
}

/** Where something would come into the text that is dropped at a point. Whoever takes it releases the place. */
export interface DropPlace {
  readonly paragraph: CParagraph
  readonly place: CParagraphNearPos
  readonly point: CursorPoint
}

/** Drawings stay outside of forms, and of what refuses them. */
export function getNearPosAt(
  paragraph: CParagraph,
  page: number,
  x: number,
  y: number,
  { isDrawing = false } = {},
): DropPlace | undefined {
  const hit = hitTest(paragraph, x, y, page)
  let place = hit && placeAt(paragraph, hit.position)
  if (place && isDrawing) place = placeOutside(paragraph, place) ?? place
  const point = place && cursorPoint(paragraph, place, hit)
  return place && point && { paragraph, place: new CParagraphNearPos(place.run, place.position), point }
}

/** Undefined where a drawing may stand at the place itself. */
function placeOutside(paragraph: CParagraph, { run }: TextPlace): TextPlace | undefined {
  const holders = parentsOf(run).flatMap(holder => (isParagraphItem(holder) ? [holder] : []))
  if (holders.some(({ isForm }) => isForm)) return placeAt(paragraph, getStartPos(paragraph))
  const refusing = holders.findLast(({ refusesDrawings }) => refusesDrawings)
  const before = refusing && neighbourRun(refusing, -1)
  if (before) return { run: before, position: before.elements.length }
  const behind = refusing && neighbourRun(refusing, 1)
  return behind && { run: behind, position: 0 }
}
