import { CSimpleField } from '../containers/simple-field'
import { RunElementKind } from '../item-contract'
import { elementBefore, elementBehind, type PlacedElement, type TextPlace } from '../cursor/text-walk'
import { runsOf } from '../paragraph/paragraph-content'
import { ReviewType } from '../props/review-info'
import type { TextStretch } from '../revisions/run-revisions'
import type { CRunElement } from '../run/run-element'
import { isMarkedRemoved, isTracked } from '../run/run-review'
import { fieldOf, type CFieldCharGroup } from './complex-field'
import { CFieldChar } from './field-char'
import type { TextField } from './field-manager'
import { FieldKind } from './instruction-rows'

/**
 * Returns what has to be removed together with a text. If a field loses its begin, separator or end character, the
 * others and its instruction are removed too. Its result stays if it is visible.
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
  return [...fields].flatMap(shellOf).filter(sign => !isRemoved(sign))
}

/** Returns all elements of a field except its result, as one range for each element. A hidden result is included. */
export function shellOf({ begin, separator, end, hidesResult }: CFieldCharGroup): readonly TextStretch[] {
  const last = hidesResult ? end : (separator ?? end)
  const endPlace = last !== end && end && placeOf(end)
  return endPlace ? [...signsBetween(begin, last), { ...endPlace, count: 1 }] : signsBetween(begin, last)
}

/**
 * Returns all elements from one field character to another, including both. They end at the end of the paragraph at the
 * latest.
 */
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

/** Returns the place before a field character, or undefined if it isn't in a text. */
export function placeOf(character: CFieldChar): TextPlace | undefined {
  const { run } = character
  return run && { run, position: run.elements.findIndex(element => element === character) }
}

/**
 * Whether deleting skips the element: a character or the instruction of a field, a hidden element, or a drawing with
 * its own place on the page. A field that doesn't show its stored result isn't skipped, but deleted as a whole.
 */
export function isPassedOver(element: CRunElement): boolean {
  if (element instanceof CFieldChar) return fieldOf(element)?.hidesResult !== true
  return !element.isInline || element.isHidden || element.kind === RunElementKind.InstructionText
}

/**
 * Returns the remaining parts of a field whose result has lost its last character at this place. Empty if there is no
 * such field, or if it is a form, which stays.
 */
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

/** Whether all of the field is marked as removed. */
export function isFieldRemoved(field: TextField): boolean {
  const runs = field instanceof CSimpleField ? [...runsOf(field)] : [field.begin.run]
  return runs.length > 0 && runs.every(run => run && isMarkedRemoved(run))
}
