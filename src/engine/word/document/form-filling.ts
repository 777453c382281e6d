/** What keys and fingers mean for who fills in a form, and has no use for the text beside it. */
import type { PagePoint } from '../../common/page/view-port'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { toggleCheckBox } from '../controls/check-box'
import { controlAtPoint, onLaidOutPage } from '../controls/control-place'
import { selectControl } from '../controls/control-typing'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runAction } from './actions'
import { filledControl } from './control-rights'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsWithDrawings } from './document-texts'
import { currentText } from './position-types'
import { selectAllText } from './selected-texts'

/** Who fills in a form means all of that, everybody else all of the text. */
export function selectAllOrForm(document: Document): void {
  const form = filledControl(document)
  if (form) selectControl(form)
  else selectAllText(document)
}

function endsOf(form: CInlineContentControl): readonly [TextPlace, TextPlace] | undefined {
  const runs = [...runsOf(form)]
  const [first, last] = [runs[0], runs.at(-1)]
  return (
    first &&
    last && [
      { run: first, position: 0 },
      { run: last, position: last.elements.length },
    ]
  )
}

/** Who fills in a form and presses its edge means the form, and not the text beside it. */
export function enterFormAt(document: Document, point: PagePoint): void {
  if (!document.isFillingForms || filledControl(document)) return
  const text = currentText(document)
  const paragraph = getCurrentParagraph(text)
  const form = paragraph && controlAtPoint(paragraph, onLaidOutPage(text, point), 0)
  const ends = form && endsOf(form)
  const first = ends && contentPosOf(ends[0])
  if (!paragraph || !ends || !first) return
  moveCursorTo(paragraph, getContentPos(paragraph).compare(first) < 0 ? ends[0] : ends[1])
}

/** What is selected beside a form while it is filled in, such as the place in front of its first word, is selected no more. */
export function keepSelectionIn(form: CInlineContentControl): void {
  const { paragraph } = form
  const [start, end] = endsOf(form) ?? []
  if (!paragraph?.selection.isUsed || !start || !end) return
  const [from, to] = selectionEnds(paragraph).map(position => placeAt(paragraph, position))
  const isInside = (place: TextPlace | undefined): place is TextPlace =>
    place !== undefined && controlsAround(place.run).includes(form)
  if (isInside(from) && isInside(to)) return
  const [first, last] = [isInside(from) ? from : start, isInside(to) ? to : end].map(contentPosOf)
  if (first && last) setSelectionContentPos(paragraph, first, last)
}

/** A space ticks the box with the cursor while a form is filled in, or takes that back. False where there is none. */
export function tickBoxAtCursor(document: Document): boolean {
  const form = filledControl(document)
  if (!form?.settings.checkBox) return false
  runAction(document, DocumentAction.FormValue, () => toggleCheckBox(form, textsWithDrawings(document)))
  return true
}
