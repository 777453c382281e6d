import { getContentPos } from '../cursor/paragraph-selection'
import { elementBehind, elementBefore, placeAt, type TextPlace } from '../cursor/text-walk'
import type { Direction } from '../item-contract'
import { moveCursorTo } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { CFieldChar } from './field-char'
import { FieldKind } from './instruction-rows'

/**
 * Moves the cursor out of a field if it is before or after all of the field's text. A paragraph that is split there would
 * otherwise take a part of the field with it, and disappear when the field is updated.
 */
export function leaveFieldAtEdge(paragraph: CParagraph): void {
  const place = placeAt(paragraph, getContentPos(paragraph))
  const outside = place && (beyondFieldEdge(place, -1) ?? beyondFieldEdge(place, 1))
  if (outside) moveCursorTo(paragraph, outside)
}

const startsWithWord = /^[\p{L}\p{M}\p{N}]/u

/**
 * Moves the cursor out of a field if the text that will be typed doesn't belong to it, because it would disappear when
 * the field is updated. That is a title before a table of contents, or text that goes on with a space or a punctuation
 * mark after any field.
 */
export function leaveFieldForText(paragraph: CParagraph, text: string): void {
  const place = paragraph.mayHaveFields ? placeAt(paragraph, getContentPos(paragraph)) : undefined
  if (!place) return
  const before = beyondFieldEdge(place, -1)
  const behind = startsWithWord.test(text) ? undefined : beyondFieldEdge(place, 1)
  const outside = before && beginsContents(before) ? before : behind
  if (outside) moveCursorTo(paragraph, outside)
}

function beginsContents(place: TextPlace): boolean {
  const { element } = elementBehind(place) ?? {}
  return element instanceof CFieldChar && element.field?.instruction.kind === FieldKind.Toc
}

/**
 * Returns the place outside the fields that begin or end beside `start`, with nothing visible in between. Text fields of
 * forms aren't left, because people write in them.
 */
function beyondFieldEdge(start: TextPlace, direction: Direction): TextPlace | undefined {
  const [edge, edgeOfOther] = direction > 0 ? ['end', 'begin'] : ['begin', 'end']
  let found: TextPlace | undefined
  for (let place = start; ;) {
    const next = direction > 0 ? elementBehind(place) : elementBefore(place)
    if (!next?.element.isHidden) return found
    const { charKind, field } = next.element instanceof CFieldChar ? next.element : {}
    if (charKind === edgeOfOther || field?.instruction.kind === FieldKind.FormText) return found
    place = direction > 0 ? { run: next.run, position: next.position + 1 } : next
    if (charKind === edge) found = place
  }
}
