import { RunElementKind } from '../item-contract'
import { elementBefore, elementBehind, type PlacedElement, type TextPlace } from '../cursor/text-walk'
import { ReviewType } from '../props/review-info'
import type { TextStretch } from '../revisions/run-revisions'
import type { CRunElement } from '../run/run-element'
import { isTracked } from '../run/run-review'
import { fieldOf, type CFieldCharGroup } from './complex-field'
import { CFieldChar } from './field-char'
import { FieldKind } from './instruction-rows'

/**
 * What goes with text that is removed: a field that loses one of its characters loses the others too, and its instruction. Its
 * result stays.
 */
export function restOfFields(removed: readonly TextStretch[]): readonly TextStretch[] {
  const isRemoved = ({ run, position }: TextPlace): boolean =>
    removed.some(part => part.run === run && part.position <= position && position < part.position + part.count)
  const fields = new Set<CFieldCharGroup>()
  for (const { run, position, count } of removed) {
    for (const element of run.elements.slice(position, position + count)) {
      const field = element instanceof CFieldChar && fieldOf(element)
      if (field) fields.add(field)
    }
  }
  return [...fields].flatMap(shellOf).filter(place => !isRemoved(place))
}

/** Everything of a field but its result, sign by sign; that too when it is hidden. */
export function shellOf({ begin, separator, end, hidesResult }: CFieldCharGroup): readonly TextStretch[] {
  const last = hidesResult ? end : (separator ?? end)
  const endPlace = last !== end && end && placeOf(end)
  return endPlace ? [...signsBetween(begin, last), { ...endPlace, count: 1 }] : signsBetween(begin, last)
}

/** With both characters. An instruction ends with its paragraph at the latest. */
export function signsBetween(first: CFieldChar, last: CFieldChar | undefined): readonly TextStretch[] {
  const signs: TextStretch[] = []
  for (let next = placeOf(first); next;) {
    signs.push({ run: next.run, position: next.position, count: 1 })
    const behind: PlacedElement | undefined = elementBehind({ run: next.run, position: next.position + 1 })
    next =
      next.run.elements[next.position] === last || behind?.element.kind === RunElementKind.ParagraphEnd
        ? undefined
        : behind
  }
  return signs
}

/** The place in front of a character that stands in a text. */
export function placeOf(character: CFieldChar): TextPlace | undefined {
  const { run } = character
  return run && { run, position: run.elements.findIndex(element => element === character) }
}

/**
 * Deleting passes it over: a field's characters and instruction, and drawings that stand elsewhere on the page. A field that shows
 * something else than its result goes whole.
 */
export function isPassedOver(element: CRunElement): boolean {
  if (element instanceof CFieldChar) return fieldOf(element)?.hidesResult !== true
  return !element.isInline || element.isHidden || element.kind === RunElementKind.InstructionText
}

/** What is left of a field when its result has lost its last sign, which stood at the place. A form stays. */
export function emptiedFieldAt(place: TextPlace): readonly TextStretch[] {
  const tracked = isTracked(place.run.paragraph)
  const isGone = (next: PlacedElement): boolean => tracked && next.run.reviewType === ReviewType.Removed
  let before = elementBefore(place)
  while (before && isGone(before)) before = elementBefore(before)
  let behind = elementBehind(place)
  while (behind && isGone(behind)) behind = elementBehind({ run: behind.run, position: behind.position + 1 })
  const [start, end] = [before?.element, behind?.element]
  const isEmptied =
    start instanceof CFieldChar && start.charKind === 'separator' && end instanceof CFieldChar && end.charKind === 'end'
  const field = isEmptied ? fieldOf(start) : undefined
  return field && field.instruction.kind !== FieldKind.FormText ? shellOf(field) : []
}
