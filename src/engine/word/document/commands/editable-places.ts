import { cursorPlaceIn, getCurrentParagraph } from '../../blocks/container-cursor'
import { isSelectionUse } from '../../blocks/container-selection'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../../text/cursor/text-walk'
import { ActionFlag, request } from '../actions'
import type { Document } from '../document'
import { isSelectedBackwards, moveCursorToPlace, selectBetween } from '../field-edits'
import { enterFormBehindCursor } from '../form-moves'
import { currentText } from '../position-types'
import { rangesOfSelection } from '../range-rights'

/**
 * If editing is limited, moves the cursor or the selection to a place that can be edited: while forms are filled in, to
 * the next form, and otherwise to the nearest range in the paragraph.
 */
export function keepCursorEditable(document: Document): void {
  if (!document.editor?.isLimitedToRanges) return
  const mayBeInForm = document.isFillingForms && rangesOfSelection(document).size === 0
  if (!mayBeInForm || !enterFormBehindCursor(document)) moveToRange(document)
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
}

function moveToRange(document: Document): void {
  const text = currentText(document)
  if (isSelectionUse(text)) {
    const first = getCurrentParagraph(text, { inSelection: 'first' })
    const last = getCurrentParagraph(text, { inSelection: 'last' })
    const start = first && nearestEditable(document, placeAt(first, selectionEnds(first)[0]))
    const end = last && nearestEditable(document, placeAt(last, selectionEnds(last)[1]))
    if (start && end) selectBetween(document, start, end, { isBackwards: isSelectedBackwards(text) })
  } else {
    const place = nearestEditable(document, cursorPlaceIn(text))
    if (place) moveCursorToPlace(document, place)
  }
}

/** Returns the place itself if it can be edited, otherwise the next editable one after it or before it. */
function nearestEditable({ rangeMarks }: Document, place: TextPlace | undefined): TextPlace | undefined {
  const isEditable = (candidate: TextPlace): boolean => rangeMarks.getRangesAt(candidate).size > 0
  if (!place || isEditable(place)) return place
  for (let next = elementBehind(place); next; next = elementBehind({ run: next.run, position: next.position + 1 })) {
    if (isEditable(next)) return { run: next.run, position: next.position }
  }
  for (let next = elementBefore(place); next; next = elementBefore(next)) {
    if (isEditable(next)) return { run: next.run, position: next.position + 1 }
  }
  return undefined
}
