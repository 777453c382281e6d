import type { CBlockContainer } from '../blocks/block-container'
import { cursorPlaceIn, moveCursorLeft, moveCursorRight } from '../blocks/container-cursor'
import { isSelectionUse, paragraphsOf } from '../blocks/container-selection'
import { transformOf } from '../blocks/text-transform'
import type { PagePoint } from '../../common/page/view-port'
import { frameAround } from '../controls/control-place'
import { isControlEditable } from '../controls/control-locks'
import { kindOfControl } from '../controls/control-settings'
import { adjacentForm, controlsAround, controlsIn, controlsInParagraph } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { runRects } from '../text/cursor/selection-shapes'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { Direction, ParagraphItem } from '../text/item-contract'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CTextRun } from '../text/run/text-run'
import { filledControl, filledControls, mayFillAt } from './control-rights'
import type { Document } from './document'
import { drawnTexts, textsWithDrawings } from './document-texts'
import { moveCursorToPlace } from './field-edits'
import { currentText } from './position-types'

/** Moves the cursor to the start of a form, or of its first part if it consists of several. */
function enterForm(document: Document, form: CInlineContentControl): void {
  const part = [...controlsInParagraph(form)].find(({ settings }) => kindOfControl(settings) !== 'complexForm')
  const [run] = runsOf(part ?? form)
  if (run) moveCursorToPlace(document, { run, position: 0 })
}

/**
 * Moves the cursor to the next form that can be filled in. Called when a form is full. The cursor remains in the last
 * form.
 */
export function enterNextForm(document: Document, from: ParagraphItem): void {
  const forms = [...controlsIn(textsWithDrawings(document))].filter(
    form => form === from || (form.isForm && isControlEditable(form.settings)),
  )
  const next = forms[forms.findIndex(form => form === from) + 1]
  if (next) enterForm(document, next)
}

/**
 * Moves the cursor to the next form or content control that can be filled in, unless it is already in one. After the
 * last one, the search continues at the start of the same text, and then in the other texts of the document. Returns
 * false if there is none.
 */
export function enterFormBehindCursor(document: Document): boolean {
  const text = currentText(document)
  const cursorRun = cursorPlaceIn(text)?.run
  const runsIn = (texts: readonly CBlockContainer[]): readonly CTextRun[] =>
    texts.flatMap(paragraphsOf).flatMap(paragraph => [...runsOf(paragraph)])
  const runs = runsIn([...drawnTexts(text), text])
  const behind = runs.slice(cursorRun && runs.indexOf(cursorRun))
  // Only the parts of a complex form are filled in, not the text between them.
  const run = [...behind, ...runs, ...runsIn(textsWithDrawings(document))].find(
    candidate => mayFillAt({ run: candidate, position: 0 }) && !controlsAround(candidate)[0]?.settings.complexForm,
  )
  if (run && run !== cursorRun) moveCursorToPlace(document, { run, position: 0 })
  return run !== undefined
}

/**
 * Moves the cursor to the next or previous form with the same key, in the order of the pages. After the last one it
 * continues with the first one.
 */
export function moveToAdjacentForm(document: Document, from: CInlineContentControl, isForward: boolean): void {
  const { form } = from.settings
  if (!form) return
  const forms = [...controlsIn(textsWithDrawings(document))].filter(({ settings }) => settings.form?.key === form.key)
  const next = adjacentForm(forms.toSorted(comparePlaces), from, isForward)
  if (next) enterForm(document, next)
}

/** Sorts forms by page, then from top to bottom and from left to right. Forms without a position come last. */
function comparePlaces(a: CInlineContentControl, b: CInlineContentControl): number {
  const [first, second] = [cornerOf(a), cornerOf(b)]
  if (!first || !second) return Number(!first) - Number(!second)
  return first.page - second.page || first.y - second.y || first.x - second.x
}

/** Returns the top left corner of a form's first line, or of the form's box if the box is in a line of text. */
function cornerOf(form: CInlineContentControl): PagePoint | undefined {
  const frame = frameAround(form)
  const isInLine = frame?.isInline === true
  const paragraph = isInLine ? frame.paragraph : form.paragraph
  const runs = new Set<unknown>(isInLine ? [frame.run] : runsOf(form))
  for (let i = 0; paragraph && i < paragraph.parts.length; i++) {
    const [rect] = runRects(paragraph, i, run => runs.has(run))
    if (!rect) continue
    const { page, x, y } = rect
    const transform = transformOf(containerOf(paragraph.parent))
    return transform ? { page, x: transform.mapX(x, y), y: transform.mapY(x, y) } : rect
  }
  return undefined
}

/**
 * Keeps the cursor in its form while forms are filled in. In a form with several parts, it moves from part to part and
 * skips the text between them. Returns false if the cursor has to move normally, for example within a part.
 */
export function stepThroughForm(document: Document, direction: Direction): boolean {
  const text = currentText(document)
  const selected = isSelectionUse(text) ? filledControl(document) : undefined
  if (selected) return leaveSelection(document, selected, direction)
  const place = document.isFillingForms && !isSelectionUse(text) ? cursorPlaceIn(text) : undefined
  if (!place) return false
  const [part, ...around] = controlsAround(place.run).filter(({ isForm }) => isForm)
  const main = around.at(-1) ?? part
  if (!part || !main?.settings.complexForm) return stepInControl(document, place, direction)
  const next = direction > 0 ? elementBehind(place) : elementBefore(place)
  const isPart = !part.settings.complexForm
  if (isPart && !part.isPlaceholder() && next && controlsAround(next.run).includes(part)) return false

  const runs = [...runsOf(main)]
  const parts = [...controlsInParagraph(main)].filter(({ settings }) => !settings.complexForm)
  const here = runs.indexOf(place.run)
  const isAhead = (form: CInlineContentControl): boolean => {
    const [run] = runsOf(form)
    return form !== part && run !== undefined && (runs.indexOf(run) - here) * direction > 0
  }
  const found = direction > 0 ? parts.find(isAhead) : parts.findLast(isAhead)
  const foundRuns = found && [...runsOf(found)]
  const run = direction > 0 || found?.isPlaceholder() ? foundRuns?.[0] : foundRuns?.at(-1)
  // The cursor doesn't leave the form at its ends.
  if (run)
    moveCursorToPlace(document, { run, position: direction > 0 || found?.isPlaceholder() ? 0 : run.elements.length })
  return true
}

/** Moves the cursor by one place, unless that leads out of the controls that are being filled in. */
function stepInControl(document: Document, place: TextPlace, direction: Direction): boolean {
  const controls = filledControls(document)
  if (controls.length === 0) return false
  if (controls[0]?.settings.isPlaceholderShown) return true
  const move = direction > 0 ? moveCursorRight : moveCursorLeft
  move(currentText(document))
  if (!filledControls(document).some(control => controls.includes(control))) moveCursorToPlace(document, place)
  return true
}

/** Moves the cursor to the start or end of the text that is selected in a form. */
function leaveSelection(document: Document, form: CInlineContentControl, direction: Direction): boolean {
  const { paragraph } = form
  if (!paragraph) return false
  const [start, end] = selectionEnds(paragraph)
  const place = placeAt(paragraph, direction > 0 && !form.isPlaceholder() ? end : start)
  if (place) moveCursorToPlace(document, place)
  return place !== undefined
}
