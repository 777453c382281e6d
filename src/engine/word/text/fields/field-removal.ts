import { RunElementKind } from '../item-contract'
import { elementBefore, elementBehind, type PlacedElement, type TextPlace } from '../paragraph/text-walk'
import type { TextStretch } from '../revisions/run-revisions'
import type { CRunElement } from '../run/run-element'
import { fieldOf, type CFieldCharGroup } from './complex-field'
import { CFieldChar } from './field-char'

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
  const rest = [...fields].flatMap(shellOf).filter(place => !isRemoved(place))
  return rest.map(({ run, position }) => ({ run, position, count: 1 }))
}

/** Everything of a field but its result; that too when it is hidden. */
function shellOf({ begin, separator, end, hidesResult }: CFieldCharGroup): readonly TextPlace[] {
  const places: TextPlace[] = []
  const last = hidesResult ? end : (separator ?? end)
  for (let next = placeOf(begin); next;) {
    places.push(next)
    const behind: PlacedElement | undefined = elementBehind({ run: next.run, position: next.position + 1 })
    next =
      next.run.elements[next.position] === last || behind?.element.kind === RunElementKind.ParagraphEnd
        ? undefined
        : behind
  }
  const endPlace = last !== end && end && placeOf(end)
  return endPlace ? [...places, endPlace] : places
}

function placeOf(character: CFieldChar): TextPlace | undefined {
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

/** What is left of a field when its result has lost its last sign, which stood at the place. */
export function emptiedFieldAt(place: TextPlace): readonly TextStretch[] {
  const [before, behind] = [elementBefore(place)?.element, elementBehind(place)?.element]
  const isEmptied =
    before instanceof CFieldChar &&
    before.charKind === 'separator' &&
    behind instanceof CFieldChar &&
    behind.charKind === 'end'
  const field = isEmptied ? fieldOf(before) : undefined
  return field ? shellOf(field).map(({ run, position }) => ({ run, position, count: 1 })) : []
}
