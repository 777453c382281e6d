import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { controlRects } from '../controls/control-place'
import { isControlEditable } from '../controls/control-locks'
import { kindOfControl } from '../controls/control-settings'
import { adjacentForm, controlsAround, controlsIn, controlsInParagraph } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt } from '../text/cursor/text-walk'
import type { Direction, ParagraphItem } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { Document } from './document'
import { textsWithDrawings } from './document-texts'
import { moveCursorToPlace } from './field-edits'
import { currentText } from './position-types'

/** The cursor comes to the start of a form; in one that consists of others, to the first of them. */
function enterForm(document: Document, form: CInlineContentControl): void {
  const part = [...controlsInParagraph(form)].find(({ settings }) => kindOfControl(settings) !== 'complexForm')
  const [run] = runsOf(part ?? form)
  if (run) moveCursorToPlace(document, { run, position: 0 })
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
