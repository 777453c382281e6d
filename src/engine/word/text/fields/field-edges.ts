import { cursorPlace, elementBefore, elementBehind, type PlacedElement, type TextPlace } from '../cursor/text-walk'
import type { Direction } from '../item-contract'
import { moveCursorTo } from '../paragraph/content-correction'
import { isInLink } from '../paragraph/neighbour-props'
import type { CParagraph } from '../paragraph/paragraph'
import { continueLook } from '../typing/removed-look'
import type { CFieldCharGroup } from './complex-field'
import { CFieldChar } from './field-char'
import { FieldKind } from './instruction-rows'

/**
 * Moves the cursor out of a field if it is before or after all of the field's text. A paragraph that is split there would
 * otherwise take a part of the field with it, and disappear when the field is updated.
 */
export function leaveFieldAtEdge(paragraph: CParagraph): void {
  const place = cursorPlace(paragraph)
  const outside = place && (beyondFieldEdge(place, -1) ?? beyondFieldEdge(place, 1))
  if (outside) moveCursorTo(paragraph, outside)
}

const startsWithWord = /^[\p{L}\p{M}\p{N}]/u

/**
 * Moves the cursor out of a field if what will be inserted doesn't belong to it, because it would disappear when the
 * field is updated. That is a title before a table of contents and, after any field, everything except text that begins
 * with a letter or digit. Such text isn't added to a page number either, which hides its stored result. `text` is empty
 * if something else is inserted, such as a break or a picture.
 */
export function leaveFieldForInput(paragraph: CParagraph, text = ''): void {
  const place = paragraph.mayHaveFields ? cursorPlace(paragraph) : undefined
  if (!place) return
  const [before, behind] = [beyondFieldEdge(place, -1), beyondFieldEdge(place, 1)]
  const isTitle = before && fieldOfSign(elementBehind(before))?.instruction.kind === FieldKind.Toc
  const isAdded = startsWithWord.test(text) && behind && !fieldOfSign(elementBefore(behind))?.hidesResult
  const outside = isTitle ? before : isAdded ? undefined : behind
  if (!outside) return
  moveCursorTo(paragraph, outside)
  // The cursor is in an empty run if formatting has been chosen for the next text.
  const { run } = place
  if (run.isEmpty()) continueLook(paragraph, { props: run.pr, wasInLink: isInLink(run) })
}

function fieldOfSign({ element }: Partial<PlacedElement> = {}): CFieldCharGroup | undefined {
  return element instanceof CFieldChar ? element.field : undefined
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
