import { partRun } from '../../text/containers/item-rows'
import { isTextRun } from '../../text/cursor/content-pos'
import type { TextPlace } from '../../text/cursor/text-walk'
import { findMathRunMarker } from '../../text/run/math-run'
import type { CTextRun } from '../../text/run/text-run'
import { mathRunFields } from '../text/math-run-props'
import { isOperator } from '../text/operator-classes'
import type { CMathSlot } from './math-slot'
import { objectAround, slotOf } from './slot-cursor'

/**
 * Finds the operator beside the cursor of the run, or the only selected one. At an end of the run, the neighbouring run
 * is also searched.
 */
export function findOperator(run: CTextRun): TextPlace | undefined {
  const { content = [] } = run.parent ?? {}
  const index = content.indexOf(run)
  const [before, behind] = [content[index - 1], content[index + 1]]
  const candidates: readonly (readonly [object | undefined, 'start' | 'end' | 'cursor'])[] = [
    [run, 'cursor'],
    ...(run.isCursorAtStart() && run.isSelectionEmpty() ? [[before, 'end'] as const] : []),
    ...(run.isCursorAtEnd() && run.isSelectionEmpty() ? [[behind, 'start'] as const] : []),
  ]
  for (const [item, where] of candidates) {
    const position =
      item && isTextRun(item) ? findMathRunMarker(item, where, ({ codePoint }) => isOperator(codePoint)) : undefined
    if (item && isTextRun(item) && position !== undefined) return { run: item, position }
  }
  return undefined
}

/** Whether lines can break in a slot. They can't in a fraction, for example. */
export function canBreakLines(slot: CMathSlot): boolean {
  const object = objectAround(slot)
  if (!object) return true
  const around = slotOf(object)
  return object.breakableArgument === object.arguments.indexOf(slot) && around !== undefined && canBreakLines(around)
}

/** Adds or removes a line break before the operator. Splits the run so that a new one begins with the operator. */
export function setOperatorBreak(place: TextPlace, isSet: boolean): void {
  const { parent } = place.run
  const item = parent?.content[partRun(place)]
  if (item && isTextRun(item)) mathRunFields.brk.set(item, isSet ? 0 : undefined)
}
