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
 * Moves what stands in another slot into this one. The cursor goes behind it; with `selects`, it is selected. The text at the
 * position has been parted before.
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

/** Puts a new object where text stands in a slot. The run keeps what is in front of it. */
export function createMathObject(
  { run, position }: TextPlace,
  kind: number,
  given: NewMathObject = {},
): CMathObject | undefined {
  const slot = slotOf(run)
  if (!slot) return undefined
  const object = buildMathObject(kind, given, slot.paragraph)
  addToContent(slot, slot.content.indexOf(run) + 1, [object, splitRun(run, position)])
  return object
}
