import { addToContent, removeFromContent } from '../../text/containers/container-items'
import { isTextRun } from '../../text/cursor/content-pos'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { setSelectionContentPos } from '../../text/cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../../text/cursor/text-walk'
import { splitRun } from '../../text/run/run-split'
import { buildMathObject, type CMathObject, type NewMathObject } from '../objects/math-object'
import type { CMathSlot } from './math-slot'
import { slotOf } from './slot-cursor'

/**
 * Moves the content of another slot to an index in this one, and the cursor to its end. With `selects`, the content is
 * also selected. The caller has already split the run at that place.
 */
export function insertSlotItems(slot: CMathSlot, source: CMathSlot, position: number, selects = false): void {
  const items = removeFromContent(source, 0)
  addToContent(slot, position, items)
  const { paragraph } = slot
  const [first, last] = [items.find(isTextRun), items.findLast(isTextRun)]
  if (!paragraph || !first || !last) return
  const end = { run: last, position: last.elements.length }
  if (selects) {
    const [from, to] = [contentPosOf({ run: first, position: 0 }), contentPosOf(end)]
    if (from && to) setSelectionContentPos(paragraph, from, to)
  }
  moveCursorTo(paragraph, end)
}

/** Inserts a new object at a place in the text of a slot. The run keeps the text before it. */
export function createMathObject(
  { run, position }: TextPlace,
  kind: number,
  options: NewMathObject = {},
): CMathObject | undefined {
  const slot = slotOf(run)
  if (!slot) return undefined
  const object = buildMathObject(kind, options, slot.paragraph)
  addToContent(slot, slot.content.indexOf(run) + 1, [object, splitRun(run, position)])
  return object
}
