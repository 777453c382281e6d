/** Handles keys and presses in forms that are being filled in, without affecting the text beside them. */
import type { PagePoint } from '../../common/page/view-port'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { removeSelection, setSelectedRange } from '../blocks/container-selection'
import type { CBlockContentControl } from '../controls/block-control'
import { elementsIn } from '../controls/block-elements'
import { toggleCheckBox } from '../controls/check-box'
import { controlAtPoint, onLaidOutPage } from '../controls/control-place'
import { isAroundBlocks, isInLine } from '../controls/control-settings'
import { selectControl } from '../controls/control-typing'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runAction } from './actions'
import { filledControl, filledControls } from './control-rights'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsWithDrawings } from './document-texts'
import { currentText } from './position-types'
import { selectAllText } from './selected-texts'

/** Selects the form that is being filled in, or else all text. */
export function selectAllOrForm(document: Document): void {
  const [form] = filledControls(document)
  if (!form) selectAllText(document)
  else if (isInLine(form)) selectControl(form)
  else if (isAroundBlocks(form)) selectElements(form)
}

function selectElements(control: CBlockContentControl): void {
  const elements = elementsIn(control)
  const [first, last] = [elements[0], elements.at(-1)]
  const text = containerOf(first?.parent)
  if (!first || !last || !text) return
  removeSelection(text)
  for (const element of elements) element.selectAll(1)
  setSelectedRange(text, first.index, last.index)
  // In a cell, the texts around have to know where the selection is.
  text.owner?.makeCurrent?.(text, false)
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

/** Moves the cursor into a form that was pressed at its edge while forms are filled in. */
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

/** Limits the selection to a form that is being filled in, for example if the selection begins before the form. */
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

/** Changes the check box at the cursor when a space is typed in a form. Returns false if there is none. */
export function tickBoxAtCursor(document: Document): boolean {
  const form = filledControl(document)
  if (!form?.settings.checkBox) return false
  runAction(document, DocumentAction.FormValue, () => toggleCheckBox(form, textsWithDrawings(document)))
  return true
}
