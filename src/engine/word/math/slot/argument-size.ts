import type { TextPlace } from '../../text/cursor/text-walk'
import type { CTextRun } from '../../text/run/text-run'
import { ArgumentAction } from '../math-kinds'
import { largestArgument, smallestArgument } from '../math-layout'
import { mathPropsOf } from '../text/math-run-props'
import { slotArgumentSize, type CMathSlot } from './math-slot'
import { canBreakLines, findOperator, setOperatorBreak } from './operator-breaks'
import { objectAround } from './slot-cursor'

/** Properties of an argument of an equation object that `applyMathMenuProps` can change. */
export interface ArgumentFormat {
  /**
   * Steps by which the text is larger (or smaller, if negative) than usual. Undefined if the size can't be changed, as
   * at the top level of an equation.
   */
  readonly size: number | undefined
  /**
   * Whether a line was made to begin with the operator at the cursor. Undefined if there is no operator, or if lines
   * can't break there.
   */
  readonly startsLine: boolean | undefined
}

/** Returns the properties of the argument `slot`. `run` is the run with the cursor. */
export function describeArgument(slot: CMathSlot, run: CTextRun): ArgumentFormat {
  const operator = canBreakLines(slot) ? findOperator(run) : undefined
  return {
    size: allowsSizes(slot) ? slot.argumentSize : undefined,
    startsLine: operator && operator.position === 0 && mathPropsOf(operator.run).brk !== undefined,
  }
}

const allowsSizes = (slot: CMathSlot): boolean => objectAround(slot)?.allowsArgumentSizes === true

/**
 * Makes the text of an argument larger or smaller by one step. Returns false if that isn't possible, and for the root
 * of an equation.
 */
export function stepArgumentSize(slot: CMathSlot, step: 1 | -1): boolean {
  const { argumentSize, compiledArgumentSize } = slot
  const limit = step > 0 ? largestArgument : smallestArgument
  if (!allowsSizes(slot) || argumentSize === limit || compiledArgumentSize === limit) return false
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
