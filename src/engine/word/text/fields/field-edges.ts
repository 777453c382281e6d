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

/**
 * Moves the cursor out of a table of contents if it is before the first entry. Text typed there is usually a title, which
 * must stay when the table is updated.
 */
export function leaveContentsAtStart(paragraph: CParagraph): void {
  const place = paragraph.mayHaveFields ? placeAt(paragraph, getContentPos(paragraph)) : undefined
  const outside = place && beyondFieldEdge(place, -1)
  const { element } = (outside && elementBehind(outside)) ?? {}
  const field = element instanceof CFieldChar ? element.field : undefined
  if (outside && field?.instruction.kind === FieldKind.Toc) moveCursorTo(paragraph, outside)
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
