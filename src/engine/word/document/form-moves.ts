import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import type { PagePoint } from '../../common/page/view-port'
import { toggleCheckBox } from '../controls/check-box'
import { selectControl } from '../controls/control-typing'
import { controlAtPoint, controlRects, onLaidOutPage } from '../controls/control-place'
import { isControlEditable } from '../controls/control-locks'
import { kindOfControl } from '../controls/control-settings'
import { adjacentForm, controlsAround, controlsIn, controlsInParagraph } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { elementBefore, elementBehind, contentPosOf, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { Direction, ParagraphItem } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { filledControl } from './control-rights'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsWithDrawings } from './document-texts'
import { moveCursorToPlace } from './field-edits'
import { currentText } from './position-types'
import { selectAllText } from './selected-texts'

/** The cursor comes to the start of a form; in one that consists of others, to the first of them. */
function enterForm(document: Document, form: CInlineContentControl): void {
  const part = [...controlsInParagraph(form)].find(({ settings }) => kindOfControl(settings) !== 'complexForm')
  const [run] = runsOf(part ?? form)
  if (run) moveCursorToPlace(document, { run, position: 0 })
}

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

/** A form is full: the next one of the document that can be filled in gets the cursor. It stays in the last one. */
export function enterNextForm(document: Document, from: ParagraphItem): void {
  const forms = [...controlsIn(textsWithDrawings(document))].filter(
    form => form === from || (form.isForm && isControlEditable(form.settings)),
  )
  const next = forms[forms.findIndex(form => form === from) + 1]
  if (next) enterForm(document, next)
}

/** The cursor goes to the next form with the same key, or the one before, in the order of the pages; round at the ends. */
export function moveToAdjacentForm(document: Document, from: CInlineContentControl, isForward: boolean): void {
  const { form } = from.settings
  if (!form) return
  const forms = [...controlsIn(textsWithDrawings(document))].filter(({ settings }) => settings.form?.key === form.key)
  const next = adjacentForm(forms.toSorted(comparePlaces), from, isForward)
  if (next) enterForm(document, next)
}

/** By page, then from top to bottom and from left to right. What has no place yet comes last. */
function comparePlaces(a: CInlineContentControl, b: CInlineContentControl): number {
  const [first, second] = [firstRect(a), firstRect(b)]
  if (!first || !second) return Number(!first) - Number(!second)
  return first.page - second.page || first.y - second.y || first.x - second.x
}

function firstRect(form: CInlineContentControl) {
  const page = form.paragraph?.pages[0]?.page
  return page === undefined ? undefined : controlRects(form, page)[0]
}

/**
 * Who fills in a form of several parts goes from part to part: what stands between them is not for him. False where the cursor moves as
 * everywhere, such as inside of a part.
 */
export function stepThroughForm(document: Document, direction: Direction): boolean {
  const text = currentText(document)
  const paragraph = document.isFillingForms && !isSelectionUse(text) ? getCurrentParagraph(text) : undefined
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const [part, ...around] = controlsAround(place?.run).filter(({ isForm }) => isForm)
  const main = around.at(-1) ?? part
  if (!place || !part || !main?.settings.complexForm) return false
  const isPart = !part.settings.complexForm
  const next = direction > 0 ? elementBehind(place) : elementBefore(place)
  if (isPart && !part.isPlaceholder() && next && controlsAround(next.run).includes(part)) return false

  const runs = [...runsOf(main)]
  const parts = [...controlsInParagraph(main)].filter(({ settings }) => !settings.complexForm)
  const here = runs.indexOf(place.run)
  const isAhead = (form: CInlineContentControl): boolean => {
    const [run] = runsOf(form)
    return form !== part && run !== undefined && (runs.indexOf(run) - here) * direction > 0
  }
  const found = direction > 0 ? parts.find(isAhead) : parts.findLast(isAhead)
  const held = found && [...runsOf(found)]
  const run = direction > 0 || found?.isPlaceholder() ? held?.[0] : held?.at(-1)
  // At the ends of the form, the cursor stays.
  if (run)
    moveCursorToPlace(document, { run, position: direction > 0 || found?.isPlaceholder() ? 0 : run.elements.length })
  return true
}
