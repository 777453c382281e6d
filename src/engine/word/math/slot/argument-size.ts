import type { TextPlace } from '../../text/cursor/text-walk'
import { largestArgument, smallestArgument } from '../math-layout'
import { slotArgumentSize, type CMathSlot } from './math-slot'
import { setOperatorBreak } from './operator-breaks'
import { objectAround } from './slot-cursor'

/** Makes the text of an argument larger or smaller by a step. False where it can't be, and in the root of an equation. */
export function stepArgumentSize(slot: CMathSlot, step: 1 | -1): boolean {
  const { argumentSize, compiledArgumentSize } = slot
  const limit = step > 0 ? largestArgument : smallestArgument
  if (!objectAround(slot)?.allowsArgumentSizes || argumentSize === limit || compiledArgumentSize === limit) return false
  slotArgumentSize.set(slot, argumentSize + step)
  return true
}

/** What the equation menu asks of an argument, as bits. */
export const ArgumentAction = { Larger: 1, Smaller: 2, BreakBefore: 4, JoinBefore: 8 } as const

/** `operator` is the one that a line begins with from now on, or no longer: see `findOperator`. */
export function applyMathMenuProps(slot: CMathSlot, actions: number, operator?: TextPlace): void {
  if (actions & ArgumentAction.Larger) stepArgumentSize(slot, 1)
  if (actions & ArgumentAction.Smaller) stepArgumentSize(slot, -1)
  if (operator && actions & ArgumentAction.BreakBefore) setOperatorBreak(operator, true)
  if (operator && actions & ArgumentAction.JoinBefore) setOperatorBreak(operator, false)
}
