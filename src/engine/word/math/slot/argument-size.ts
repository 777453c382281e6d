import { largestArgument, smallestArgument } from '../math-layout'
import { slotArgumentSize, type CMathSlot } from './math-slot'
import { objectAround } from './slot-cursor'

/** Makes the text of an argument larger or smaller by a step. False where it can't be, and in the root of an equation. */
export function stepArgumentSize(slot: CMathSlot, step: 1 | -1): boolean {
  const { argumentSize, compiledArgumentSize } = slot
  const limit = step > 0 ? largestArgument : smallestArgument
  if (!objectAround(slot)?.allowsArgumentSizes || argumentSize === limit || compiledArgumentSize === limit) return false
  slotArgumentSize.set(slot, argumentSize + step)
  return true
}
