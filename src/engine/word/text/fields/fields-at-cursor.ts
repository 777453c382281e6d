import { parentsOf } from '../containers/item-rows'
import { CSimpleField } from '../containers/simple-field'
import { CComplexFieldState, isFieldCharacter } from '../layout/field-state'
import { startInfoOf } from '../layout/recalc-state'
import { isInBody } from '../layout/page-ends'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { selectedItems } from '../cursor/paragraph-selection'
import { cursorPlace, type TextPlace } from '../cursor/text-walk'
import { CFieldCharGroup } from './complex-field'
import { collectFields, type TextField } from './field-manager'

/**
 * Returns the fields made of field characters that contain one of the places, the innermost last. Each run can have
 * only one place.
 */
export function complexFieldsAt(paragraph: CParagraph, ...places: readonly TextPlace[]): readonly CFieldCharGroup[] {
  const state = new CComplexFieldState()
  const positions = new Map(places.map(({ run, position }) => [run, position]))
  const found = new Set<CFieldCharGroup>()
  // The layout stores the fields that are open before a paragraph, but only in the main text. Other texts are short.
  if (isInBody(paragraph)) state.reset(startInfoOf(paragraph).fields)
  else passFieldsBefore(paragraph, state)
  for (const run of runsOf(paragraph)) {
    const position = positions.get(run)
    for (let i = 0; i <= run.elements.length; i++) {
      if (i === position) {
        for (const { field } of state.stack) if (field instanceof CFieldCharGroup) found.add(field)
        positions.delete(run)
        if (positions.size === 0) return [...found]
      }
      const element = run.elements[i]
      if (element && isFieldCharacter(element)) state.onFieldChar(element)
    }
  }
  return [...found]
}

/** Updates the state with the field characters in all paragraphs before this one in its container. */
function passFieldsBefore(paragraph: CParagraph, state: CComplexFieldState): void {
  const before: CParagraph[] = []
  for (let next: CDocElementBase | undefined = paragraph.previous; next; next = next.previous) {
    if (next instanceof CParagraph) before.push(next)
  }
  for (const previous of before.toReversed()) {
    for (const { elements } of runsOf(previous))
      for (const element of elements) if (isFieldCharacter(element)) state.onFieldChar(element)
  }
}

/**
 * Returns all fields that begin in the paragraph. With `isSelectedOnly`, returns those in the selection or around the
 * cursor.
 */
export function fieldsOfParagraph(paragraph: CParagraph, { isSelectedOnly = false } = {}): readonly TextField[] {
  const { content, selection, applyToAll } = paragraph
  if (!isSelectedOnly) return collectFields(content)
  if (applyToAll) return collectFields(content, { withDrawings: true })
  if (selection.isUsed) {
    const [first, last] = selectedItems(paragraph)
    return collectFields(content.slice(first, last + 1), { withDrawings: true })
  }
  const place = cursorPlace(paragraph)
  if (!place) return []
  const simple = parentsOf(place.run).filter(parent => parent instanceof CSimpleField)
  return [...complexFieldsAt(paragraph, place), ...simple.toReversed()]
}
