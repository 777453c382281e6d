import { collectFields, lastRunOf, type TextField } from '../fields/field-manager'
import { isFieldRemoved } from '../fields/field-removal'
import { FieldKind } from '../fields/instruction-rows'
import { RunElementKind } from '../item-contract'
import type { CParagraphContentPos } from '../cursor/content-pos'
import { contentPosOf, elementBehind, placeAt } from '../cursor/text-walk'
import { isMarkedRemoved } from '../run/run-review'
import type { CParagraph } from './paragraph'

/**
 * Returns the last field in the paragraph that counts this sequence, such as that of figures. Without an identifier, it
 * can count any sequence. Fields that are marked as removed are left out.
 */
export function findSeqField({ content }: CParagraph, identifier?: string): TextField | undefined {
  return collectFields(content).findLast(field => {
    const { kind, args } = field.instruction
    if (kind !== FieldKind.Seq || isFieldRemoved(field)) return false
    return identifier === undefined || args[0]?.toLowerCase() === identifier.toLowerCase()
  })
}

/** Returns the position after the number of a caption, or undefined if the paragraph has no number of this sequence. */
export function findSeqFieldEnd(paragraph: CParagraph, identifier: string): CParagraphContentPos | undefined {
  const field = findSeqField(paragraph, identifier)
  const run = field && lastRunOf(field)
  if (!run || run.paragraph !== paragraph) return undefined
  const end = 'end' in field && field.end ? run.elements.indexOf(field.end) + 1 : run.elements.length
  return contentPosOf({ run, position: end })
}

/** Whether anything except breaks follows the number of the caption. */
export function hasTextAfterSeqField(paragraph: CParagraph, identifier: string): boolean {
  const position = findSeqFieldEnd(paragraph, identifier)
  if (!position || !paragraph.parent) return false
  for (let place = placeAt(paragraph, position); place;) {
    const next = elementBehind(place)
    if (next && !passedOver.has(next.element.kind) && !isMarkedRemoved(next.run)) return true
    place = next && { run: next.run, position: next.position + 1 }
  }
  return false
}

const passedOver: ReadonlySet<number> = new Set([RunElementKind.Break, RunElementKind.ParagraphEnd])
