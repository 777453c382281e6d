import { isParagraphItem, isTextRun } from '../../text/cursor/content-pos'
import type { TextPlace } from '../../text/cursor/text-walk'
import type { Direction } from '../../text/item-contract'
import { isPunctuation, isSeparator, joinsCharacterBefore } from '../../text/run/character-classes'
import type { CTextRun } from '../../text/run/text-run'
import type { CMathObject } from '../objects/math-object'
import { mathOperatorClasses } from '../text/operator-classes'
import { isObject } from './slot-layout'
import { CMathSlot } from './math-slot'

/** Returns the slot that contains a run or an object. */
export function slotOf({ parent }: CTextRun | CMathObject): CMathSlot | undefined {
  return parent instanceof CMathSlot ? parent : undefined
}

/** Returns the object that contains the slot, or undefined for the root of an equation. */
export function objectAround(slot: CMathSlot): CMathObject | undefined {
  const { parent } = slot
  return parent && isParagraphItem(parent) && isObject(parent) ? parent : undefined
}

/** Returns the first or the last place of a slot. */
export function slotEdge({ content }: CMathSlot, edge: 'start' | 'end'): TextPlace | undefined {
  const run = edge === 'start' ? content.find(isTextRun) : content.findLast(isTextRun)
  return run && { run, position: edge === 'start' ? 0 : run.elements.length }
}

/**
 * Returns the next place for the cursor in a direction. It moves by one character, or with `byWord` by one word, into
 * objects, from argument to argument and out of objects again. Returns undefined at the end of the equation.
 */
export function findNextPlace(place: TextPlace, direction: Direction, byWord = false): TextPlace | undefined {
  const { run, position } = place
  const isAtEdge = direction > 0 ? position >= run.elements.length : position <= 0
  if (!isAtEdge) return { run, position: byWord ? wordEdge(place, direction) : nextPosition(place, direction) }
  const slot = slotOf(run)
  const next = slot?.content[slot.content.indexOf(run) + direction]
  if (!slot) return undefined
  if (!next) return leaveSlot(slot, direction)
  if (isTextRun(next)) {
    // The end of one run and the start of the next look the same to the user.
    return findNextPlace({ run: next, position: direction > 0 ? 0 : next.elements.length }, direction, byWord)
  }
  return (isObject(next) && enterObject(next, direction)) || besideObject(next, direction)
}

function enterObject(object: CMathObject, direction: Direction): TextPlace | undefined {
  const slots = object.arguments.filter(slot => !object.isArgumentHidden(slot))
  const slot = direction > 0 ? slots[0] : slots.at(-1)
  return slot && slotEdge(slot, direction > 0 ? 'start' : 'end')
}

/** Returns the place in the next argument of the object, or beside the object after the last argument. */
function leaveSlot(slot: CMathSlot, direction: Direction): TextPlace | undefined {
  const object = objectAround(slot)
  if (!object) return undefined
  const slots = object.arguments.filter(other => other === slot || !object.isArgumentHidden(other))
  const next = slots[slots.indexOf(slot) + direction]
  return next ? slotEdge(next, direction > 0 ? 'start' : 'end') : besideObject(object, direction)
}

/** Returns the place beside an object, in the run before or after it. */
export function besideObject(
  object: { readonly parent?: CMathObject['parent'] },
  direction: Direction,
): TextPlace | undefined {
  const { content = [] } = object.parent ?? {}
  const run = content[content.findIndex(item => item === object) + direction]
  return run && isTextRun(run) ? { run, position: direction > 0 ? 0 : run.elements.length } : undefined
}

/** Returns the next position in a run. It is never between a letter and its accents. */
function nextPosition({ run, position }: TextPlace, direction: Direction): number {
  const { elements } = run
  const joinsBefore = (index: number): boolean => {
    const code = index > 0 ? elements[index]?.codePoint : undefined
    return code !== undefined && joinsCharacterBefore(code, distance => elements[index - distance]?.codePoint)
  }
  let next = position + direction
  while (next > 0 && next < elements.length && joinsBefore(next)) next += direction
  return next
}

/**
 * Returns the end of the word at a place. Consecutive letters and digits are a word, and so are consecutive operators
 * and punctuation marks.
 */
function wordEdge({ run, position }: TextPlace, direction: Direction): number {
  const { elements } = run
  const kindAt = (index: number): string => {
    const code = elements[index]?.codePoint
    if (code === undefined) return 'none'
    if (isSeparator(code)) return 'separator'
    return isPunctuation(code) || mathOperatorClasses().has(code) ? 'sign' : 'letter'
  }
  const ahead = (index: number): number => (direction > 0 ? index : index - 1)
  const kind = kindAt(ahead(position))
  let next = position
  while (kindAt(ahead(next)) === kind && elements[ahead(next)]) next += direction
  return next
}
