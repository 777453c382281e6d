/*
 * Builds complex fields from an instruction string and puts them into a paragraph, either before
 * its last item or at the cursor. Both ways create the runs first, insert them, then read the
 * field object back from those same runs and update it, so the update works on a field that is
 * already in the text. Only the cursor variant checks whether insertion is accepted and moves the
 * cursor.
 */
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { insertAtPlace } from '../../text/containers/item-rows'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import { createFieldRuns } from '../../text/fields/field-char'
import { updateField } from '../../text/fields/field-editing'
import { collectFields } from '../../text/fields/field-manager'
import { createTextRun } from '../../text/fields/field-result'
import { calcFieldResult } from '../../text/fields/field-results'
import { correctContent } from '../../text/paragraph/content-correction'
import { propsForTyping } from '../../text/paragraph/neighbour-props'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { insertContentItems } from '../../text/paragraph/paragraph-content'
import { typingPlace } from '../../text/cursor/text-walk'
import type { CRunProps } from '../../text/props/run-props'
import type { CTextRun } from '../../text/run/text-run'
import { leaveItem } from '../../text/typing/item-editing'
import { addItemsByRules } from '../../text/typing/typing'
import { acceptsInsertion } from '../control-rights'
import type { Document } from '../document'
import { moveCursorToPlace } from '../field-edits'
import { makePlaceInTexts } from '../selected-texts'

/**
 * Expects the runs of one new field. Only the first field found counts, and it throws if that is
 * missing or of another class.
 */
function fieldOfRuns(runs: readonly CTextRun[]): CFieldCharGroup {
  const [field] = collectFields(runs)
  if (field instanceof CFieldCharGroup) return field
  throw new Error('A new field has no begin')
}

/**
 * Inserts a field at the end of a paragraph and updates it. If it can't be updated and `wantsResult` is set, its
 * computed result is inserted anyway.
 */
export function insertComplexField(
  paragraph: CParagraph,
  instruction: string,
  { pr, wantsResult = false }: { readonly pr?: Readonly<CRunProps>; readonly wantsResult?: boolean } = {},
): CFieldCharGroup {
  const runs = createFieldRuns(instruction, pr && { pr })
  // The last item stays last: with three items, the runs go in at index 2.
  insertContentItems(paragraph, paragraph.content.length - 1, runs)
  const field = fieldOfRuns(runs)
  const { end } = field
  if (!updateField(field) && wantsResult && end?.run) {
    const result = calcFieldResult(field) ?? ''
    // Position 0 of the run that holds the field end lies before that end, so the result stays
    // inside the field.
    if (result !== '') insertAtPlace({ run: end.run, position: 0 }, [createTextRun(result, pr)])
  }
  return field
}

/**
 * Replaces the selection with a field, and moves the cursor after it. Returns undefined if a field isn't possible
 * there.
 */
export function insertFieldAtCursor(document: Document, instruction: string): CFieldCharGroup | undefined {
  if (!acceptsInsertion(document)) return undefined
  const paragraph = getCurrentParagraph(makePlaceInTexts(document))
  // Stays empty if there is no paragraph or no typing place, which the length check below turns
  // into undefined.
  let runs: readonly CTextRun[] = []
  if (paragraph) {
    addItemsByRules(paragraph, () => {
      leaveItem(paragraph)
      const place = typingPlace(paragraph)
      if (!place) return
      // In the run with the end mark, the field takes the properties of the paragraph mark instead
      // of those for typing.
      runs = createFieldRuns(instruction, { pr: place.run.holdsEndMark() ? paragraph.markPr : propsForTyping(place) })
      insertAtPlace(place, runs)
      correctContent(paragraph)
    })
  }
  if (runs.length === 0) return undefined
  const field = fieldOfRuns(runs)
  updateField(field)
  moveCursorBehind(document, field)
  return field
}

/**
 * An end at index 0 of its run gives position 1. Without an end in a run, the cursor stays.
 */
export function moveCursorBehind(document: Document, { end }: CFieldCharGroup): void {
  if (end?.run) moveCursorToPlace(document, { run: end.run, position: end.run.elements.indexOf(end) + 1 })
}
