import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { isControlEditable, isTypedInto } from '../controls/control-locks'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import type { Direction } from '../text/item-contract'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { Document } from './document'
import { currentText } from './position-types'
import { selectedTexts } from './selected-texts'

/** What somebody does who fills in a form. He formats nothing. */
const fillingKinds: ReadonlySet<LockCheckKind> = new Set([
  LockCheckKind.CheckAddText,
  LockCheckKind.CheckRemove,
  LockCheckKind.CheckDelete,
  LockCheckKind.CheckFormValue,
])

/** The control around a place whose text may be changed by who only fills in forms. */
function fillableAt(place: TextPlace | undefined): CInlineContentControl | undefined {
  const controls = controlsAround(place?.run)
  const isOpen = controls.every(
    ({ settings }) => isControlEditable(settings) && settings.docPart?.gallery === undefined,
  )
  return isOpen ? controls[0] : undefined
}

/** Cursor and selection lie in one control that may be filled in, and so does what would be removed beside the cursor. */
export function isSelectionInControl(document: Document, kind: LockCheckKind): boolean {
  return fillingKinds.has(kind) && selectedTexts(document).every(text => isInControl(text, kind))
}

function isInControl(text: CBlockContainer, kind: LockCheckKind): boolean {
  const paragraph = getCurrentParagraph(text)
  if (!paragraph) return false
  if (isSelectionUse(text)) {
    if (getCurrentParagraph(text, { inSelection: 'first' }) !== getCurrentParagraph(text, { inSelection: 'last' })) {
      return false
    }
    const [start, end] = selectionEnds(paragraph).map(position => fillableAt(placeAt(paragraph, position)))
    return start !== undefined && start === end
  }
  const place = placeAt(paragraph, getContentPos(paragraph))
  const control = fillableAt(place)
  if (!place || !control) return false
  if (kind === LockCheckKind.CheckRemove) return isTextInControl(control, place, -1, 1)
  return kind !== LockCheckKind.CheckDelete || isTextInControl(control, place, 1, 1)
}

/** So much text beside the cursor, in UTF-16 units, lies in the control with it. */
export function isTextAroundInControl(document: Document, before: number, after: number): boolean {
  const paragraph = getCurrentParagraph(currentText(document))
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const control = fillableAt(place)
  return (
    !!place && !!control && isTextInControl(control, place, -1, before) && isTextInControl(control, place, 1, after)
  )
}

function isTextInControl(
  control: CInlineContentControl,
  start: TextPlace,
  direction: Direction,
  length: number,
): boolean {
  let place = start
  for (let rest = length; rest > 0;) {
    const next = direction < 0 ? elementBefore(place) : elementBehind(place)
    if (!next || !controlsAround(next.run).includes(control)) return false
    place = direction < 0 ? next : { run: next.run, position: next.position + 1 }
    rest -= String.fromCodePoint(next.element.codePoint ?? 0).length
  }
  return true
}

/** The cursor stands in a control whose text follows from a choice: no keyboard helps there. */
export function isCursorInChosenControl(document: Document): boolean {
  const text = currentText(document)
  const paragraph = isSelectionUse(text) ? undefined : getCurrentParagraph(text)
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const [control] = controlsAround(place?.run)
  return control !== undefined && !isTypedInto(control.settings)
}
