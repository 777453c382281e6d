import { cursorPlaceIn, getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos, getEndPos, isEndMarkSelected, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, elementBefore, neighbourRun, type TextPlace } from '../text/cursor/text-walk'
import { endRunOf } from '../text/paragraph/paragraph-content'
import type { Document } from './document'
import { moveCursorToPlace } from './field-edits'
import { currentText } from './position-types'

/**
 * Moves a cursor at the edge of an editable range into the range, so that text can be typed. Does nothing unless
 * editing is limited to ranges.
 */
export function enterTouchedRange(document: Document): void {
  if (document.rangeMarks.all.size === 0 || !document.editor?.isLimitedToRanges) return
  const text = currentText(document)
  const place = isSelectionUse(text) ? undefined : cursorPlaceIn(text)
  const touched = place && findTouched(document, place)
  if (touched) moveCursorToPlace(document, touched)
}

/**
 * Deselects the last paragraph mark if editing is limited to ranges, and one ends before the mark. Three taps select
 * both.
 */
export function leaveProtectedMark(document: Document): void {
  const { rangeMarks, editor } = document
  if (rangeMarks.all.size === 0 || !editor?.isLimitedToRanges) return
  const text = currentText(document)
  const paragraph = getCurrentParagraph(text, { inSelection: 'last' })
  const mark = paragraph && isEndMarkSelected(paragraph) ? endRunOf(paragraph) : undefined
  if (!paragraph || !mark) return
  const markPlace = { run: mark, position: 0 }
  const last = elementBefore(markPlace)
  const lastPosition = last && contentPosOf(last)
  if (!lastPosition) {
    // In an empty line, only the cursor is left.
    const touched =
      getCurrentParagraph(text, { inSelection: 'first' }) === paragraph && findTouched(document, markPlace)
    if (touched) moveCursorToPlace(document, touched)
    return
  }
  const isOpen = (place: TextPlace): boolean => rangeMarks.getRangesAt(place).size > 0
  if (isOpen(markPlace) || !isOpen(last)) return
  const [start, end] = [selectionEnds(paragraph)[0], getEndPos(paragraph)]
  if (start.compare(lastPosition) > 0) return
  const isBackwards = getContentPos(paragraph, 'selectionStart').compare(start) > 0
  setSelectionContentPos(paragraph, isBackwards ? end : start, isBackwards ? start : end)
}

/** Whether editing is limited to ranges, and the place is in one that the user can edit, or at its edge. */
export function isInTouchedRange(document: Document, place: TextPlace): boolean {
  if (!document.editor?.isLimitedToRanges) return false
  return document.rangeMarks.getRangesAt(place).size > 0 || findTouched(document, place) !== undefined
}

/**
 * Returns the place inside a range that begins or ends at the given place. Returns undefined if there is none, or if
 * the place is already in a range.
 */
function findTouched({ rangeMarks }: Document, place: TextPlace): TextPlace | undefined {
  const isOpen = (candidate: TextPlace): boolean => rangeMarks.getRangesAt(candidate).size > 0
  if (isOpen(place)) return undefined
  for (const direction of [1, -1] as const) {
    let { run, position } = place
    while (position === (direction > 0 ? run.elements.length : 0)) {
      const next = neighbourRun(run, direction)
      if (!next) break
      run = next
      position = direction > 0 ? 0 : run.elements.length
      if (isOpen({ run, position })) return { run, position }
    }
  }
  return undefined
}
