import type { TextPlace } from '../../text/cursor/text-walk'
import { ArgumentAction } from '../math-kinds'
import { largestArgument, smallestArgument } from '../math-layout'
import { slotArgumentSize, type CMathSlot } from './math-slot'
import { setOperatorBreak } from './operator-breaks'
import { objectAround } from './slot-cursor'

/**
 * Makes the text of an argument larger or smaller by one step. Returns false if that isn't possible, and for the root
 * of an equation.
 */
export function stepArgumentSize(slot: CMathSlot, step: 1 | -1): boolean {
  const { argumentSize, compiledArgumentSize } = slot
  const limit = step > 0 ? largestArgument : smallestArgument
  if (!objectAround(slot)?.allowsArgumentSizes || argumentSize === limit || compiledArgumentSize === limit) return false
  slotArgumentSize.set(slot, argumentSize + step)
  return true
}

/**
 * Applies a sum of `ArgumentAction` values. `operator` is the one before which a line break is added or removed: see
 * `findOperator`.
 */
export function applyMathMenuProps(slot: CMathSlot, actions: number, operator?: TextPlace): void {
  if (actions & ArgumentAction.Larger) stepArgumentSize(slot, 1)
  if (actions & ArgumentAction.Smaller) stepArgumentSize(slot, -1)
  if (operator && actions & ArgumentAction.BreakBefore) setOperatorBreak(operator, true)
  if (operator && actions & ArgumentAction.JoinBefore) setOperatorBreak(operator, false)
}
