import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { cursorPlaceIn, getCurrentContainer, getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse, selectedRange } from '../blocks/container-selection'
import { acceptsItemsAtCursor } from '../blocks/container-typing'
import { holdsLockedControl } from '../blocks/element-controls'
import type { CBlockContentControl } from '../controls/block-control'
import { isControlDeletable, isControlEditable, isTypedInto, refusesInControl } from '../controls/control-locks'
import { isInLine, type ControlWithSettings } from '../controls/control-settings'
import { controlsAround, controlsInParagraph } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import type { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import { ownCells } from '../tables/table-structure'
import type { Direction } from '../text/item-contract'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { isCursorAtEnd, isCursorAtStart } from '../text/cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { replacingKinds } from '../text/paragraph/locked-items'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { Document } from './document'
import { currentText } from './position-types'
import { elementsOf } from './review/change-search'
import { selectedTexts } from './selected-texts'

/** Changes that are possible while forms are filled in. Formatting is not one of them. */
const fillingKinds: ReadonlySet<LockCheckKind> = new Set([
  LockCheckKind.CheckAddText,
  LockCheckKind.CheckRemove,
  LockCheckKind.CheckDelete,
  LockCheckKind.CheckFormValue,
])

/**
 * Returns the controls around a paragraph or a table, and those around the tables that contain it. The innermost one
 * comes first.
 */
export function blockControlsAround(paragraph: CDocElementBase): readonly CBlockContentControl[] {
  const controls: CBlockContentControl[] = []
  for (let element: CDocElementBase | undefined = paragraph; element;) {
    controls.push(...element.controls.toReversed())
    const owner: object | undefined = containerOf(element.parent)?.owner
    element = owner instanceof CDocTableCell ? owner.table : undefined
  }
  return controls
}

/** Returns the controls around a place, the innermost one first. Returns none if one of them can't be filled in. */
function fillableAt(place: TextPlace | undefined): readonly ControlWithSettings[] {
  const paragraph = place?.run.paragraph
  if (!place || !paragraph) return []
  const controls = [...controlsAround(place.run), ...blockControlsAround(paragraph)]
  const isOpen = controls.every(
    ({ settings }) => isControlEditable(settings) && settings.docPart?.gallery === undefined,
  )
  return isOpen ? controls : []
}

/** Whether a control around the place doesn't allow typing, or shows its placeholder. */
export function isClosedToTyping({ run }: TextPlace): boolean {
  const controls = [...controlsAround(run), ...(run.paragraph ? blockControlsAround(run.paragraph) : [])]
  return controls.some(
    ({ settings }) => settings.isPlaceholderShown || refusesInControl(settings, LockCheckKind.CheckAddText, false),
  )
}

/**
 * Returns the innermost inline control that is being filled in, at the cursor or at the end of the selection. Returns
 * undefined outside form-filling mode.
 */
export function filledControl(document: Document): CInlineContentControl | undefined {
  return filledControls(document).find(isInLine)
}

/** Returns all controls that are being filled in, the innermost one first, including those around paragraphs. */
export function filledControls(document: Document): readonly ControlWithSettings[] {
  const [text] = document.isFillingForms ? selectedTexts(document) : []
  const last = text && isSelectionUse(text) ? getCurrentParagraph(text, { inSelection: 'last' }) : undefined
  return fillableAt(last ? placeAt(last, selectionEnds(last)[1]) : text && cursorPlaceIn(text))
}

/** Whether text can be entered at a place in form-filling mode. */
export function mayFillAt(place: TextPlace): boolean {
  return fillableAt(place).length > 0
}

/**
 * Whether the change affects only one control that can be filled in. The cursor or the whole selection must be in it,
 * and also what a key would delete beside the cursor.
 */
export function isSelectionInControl(document: Document, kind: LockCheckKind): boolean {
  return fillingKinds.has(kind) && selectedTexts(document).every(text => isInControl(text, kind))
}

function isInControl(text: CBlockContainer, kind: LockCheckKind): boolean {
  if (isSelectionUse(text)) {
    const first = getCurrentParagraph(text, { inSelection: 'first' })
    const last = getCurrentParagraph(text, { inSelection: 'last' })
    if (!first || !last) return false
    const others = fillableAt(placeAt(last, selectionEnds(last)[1]))
    return fillableAt(placeAt(first, selectionEnds(first)[0])).some(control => others.includes(control))
  }
  const place = cursorPlaceIn(text)
  const [control] = fillableAt(place)
  if (!place || !control) return false
  // A key beside a placeholder only selects it.
  if (control.settings.isPlaceholderShown) return true
  if (kind === LockCheckKind.CheckRemove) return isTextInControl(control, place, -1, 1)
  return kind !== LockCheckKind.CheckDelete || isTextInControl(control, place, 1, 1)
}

/**
 * Whether the control with the cursor contains the given lengths of text before and after the cursor, in UTF-16 units.
 */
export function isTextAroundInControl(document: Document, before: number, after: number): boolean {
  const place = cursorPlaceIn(currentText(document))
  const [control] = fillableAt(place)
  return (
    !!place && !!control && isTextInControl(control, place, -1, before) && isTextInControl(control, place, 1, after)
  )
}

function isTextInControl(
  control: ControlWithSettings,
  start: TextPlace,
  direction: Direction,
  length: number,
): boolean {
  let place = start
  for (let rest = length; rest > 0;) {
    const next = direction < 0 ? elementBefore(place) : elementBehind(place)
    const paragraph = place.run.paragraph
    const isEnd = !next || next.element.codePoint === undefined
    if (isEnd && paragraph && control.classNumber !== controlsAround(place.run)[0]?.classNumber) {
      // The key would join two paragraphs, so both have to be in the control.
      const beside = direction < 0 ? paragraph.previous : paragraph.next
      return beside?.controls.some(other => other === control) === true
    }
    if (!next || !fillableAt(next).includes(control)) return false
    place = direction < 0 ? next : { run: next.run, position: next.position + 1 }
    rest -= String.fromCodePoint(next.element.codePoint ?? 0).length
  }
  return true
}

/** Whether the cursor is in a control whose text is chosen instead of typed, so that no keyboard is needed. */
export function isCursorInChosenControl(document: Document): boolean {
  const text = currentText(document)
  const [control] = isSelectionUse(text) ? [] : controlsAround(cursorPlaceIn(text)?.run)
  return control !== undefined && !isTypedInto(control.settings)
}

export function isChosenControlSelected(document: Document): boolean {
  const text = currentText(document)
  const paragraph = isSelectionUse(text) ? getCurrentParagraph(text) : undefined
  const ends = paragraph ? selectionEnds(paragraph).map(position => placeAt(paragraph, position)) : []
  return ends.length > 0 && ends.every(end => controlsAround(end?.run).some(({ settings }) => !isTypedInto(settings)))
}

/** Whether a control that can't be deleted would go with these cells, or with the whole table. */
export function isRemovalRefused(table: Table, cells: readonly CDocTableCell[]): boolean {
  const elements = cells.flatMap(({ content }) => [...elementsOf(content.content, 1)])
  const inside = elements.flatMap(element => [
    ...element.controls,
    ...(isParagraph(element) ? controlsInParagraph(element) : []),
  ])
  if (inside.some(({ settings }) => !isControlDeletable(settings))) return true
  return cells.length === ownCells(table).length && holdsLockedControl(table)
}

/**
 * Whether not only text, but also links, fields and drawings can be inserted at the cursor or instead of the selection.
 */
export function acceptsInsertion(document: Document): boolean {
  return (
    !isInLockedControl(document, LockCheckKind.CheckInsertion) &&
    selectedTexts(document).every(text => acceptsItemsAtCursor(text))
  )
}

/** Whether a control around whole paragraphs forbids changing the selection, or the text beside the cursor. */
export function isInLockedControl(document: Document, kind: LockCheckKind): boolean {
  if (kind === LockCheckKind.CheckNone) return false
  return selectedTexts(document).some(text => {
    const paragraph = getCurrentParagraph(text)
    if (isSelectionUse(text) && deletingKinds.has(kind) && isReplacingRefused(getCurrentContainer(text))) return true
    if (!isSelectionUse(text) && paragraph && isJoiningRefused(paragraph, kind)) return true
    return (['first', 'last'] as const).some(inSelection => {
      const edge = getCurrentParagraph(text, { inSelection })
      return edge && blockControlsAround(edge).some(({ settings }) => refusesInControl(settings, kind, false))
    })
  })
}

/** Changes that delete the selection. */
const deletingKinds: ReadonlySet<LockCheckKind> = new Set([
  ...replacingKinds,
  LockCheckKind.CheckRemove,
  LockCheckKind.CheckDelete,
])

/**
 * Whether the selection extends beyond a control that can't be deleted, or beyond a partly selected one whose text
 * can't be changed.
 */
function isReplacingRefused(container: CBlockContainer): boolean {
  const [first, last] = selectedRange(container)
  const elements = container.content.slice(first, last + 1)
  const controls = new Set(elements.flatMap(element => element.controls))
  return [...controls].some(control => {
    const controlElements = elements.filter(element => element.controls.includes(control))
    if (controlElements.length === elements.length) return false
    const isAll = controlElements.every(element => element.isSelectedAll())
    return !isControlDeletable(control.settings) || (!isAll && !isControlEditable(control.settings))
  })
}

/** Whether a key would join paragraphs across the edge of a control whose text can't be changed. */
function isJoiningRefused(paragraph: CParagraph, kind: LockCheckKind): boolean {
  const isBack = kind === LockCheckKind.CheckRemove && isCursorAtStart(paragraph)
  const isForth = kind === LockCheckKind.CheckDelete && isCursorAtEnd(paragraph)
  const beside = isBack ? paragraph.previous : isForth ? paragraph.next : undefined
  if (!beside || paragraph.isEmpty()) return false
  return [...paragraph.controls, ...beside.controls].some(
    control =>
      !isControlEditable(control.settings) &&
      paragraph.controls.includes(control) !== beside.controls.includes(control),
  )
}
