import { isTextRun } from '../../text/cursor/content-pos'
import type { Direction } from '../../text/item-contract'
import type { CMathSlot } from './math-slot'
import { isObject, isSlot } from './slot-layout'

/** Extends a selection that crosses the edge of an object to the whole object, so that it begins and ends in runs. */
export function snapSelectionToRuns(slot: CMathSlot): void {
  const { content, selection } = slot
  const { start, end } = selection
  if (!selection.isUsed || start === end) return
  const direction: Direction = start < end ? 1 : -1
  const snap = (index: number, beyond: Direction): number => {
    const item = content[index]
    const run = content[index + beyond]
    if (!item || !isObject(item) || !run || !isTextRun(run)) return index
    item.selectAll(direction)
    const position = beyond > 0 ? 0 : run.elements.length
    run.select(position, position)
    return index + beyond
  }
  selection.start = snap(start, direction > 0 ? -1 : 1)
  selection.end = snap(end, direction)
}

/** Returns the innermost slot that contains the whole selection. */
export function selectedSlot(slot: CMathSlot): CMathSlot {
  const { start, end, isUsed } = slot.selection
  const item = isUsed && start === end ? slot.content[start] : undefined
  if (!item || !isObject(item) || item.isSelected) return slot
  const inner = item.content[item.selection.start]
  return inner && isSlot(inner) ? selectedSlot(inner) : slot
}
