import { addToContent, dropFromContent, removeFromContent } from '../text/containers/container-items'
import { isTextRun } from '../text/cursor/content-pos'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/cursor/text-walk'
import type { Direction } from '../text/item-contract'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { joinsCharacterBefore } from '../text/run/character-classes'
import { removeText } from '../text/revisions/run-revisions'
import { isRemovedAlready } from '../text/run/run-review'
import type { CTextRun } from '../text/run/text-run'
import type { DeleteDirection } from '../text/typing/typing'
import { MathKind } from './math-kinds'
import { removeObject } from './math-revisions'
import type { CMathObject } from './objects/math-object'
import { besideObject, objectAround, slotEdge, slotOf } from './slot/slot-cursor'
import type { CMathSlot } from './slot/math-slot'
import { isObject } from './slot/slot-layout'

/**
 * Removes the character beside a place in an equation. An object at that place is selected first, and removed by the
 * next press. At the edge of an argument, the object around the argument is selected, but a row of an equation array is
 * joined with the next one. Returns false at the edge of the equation, where the surrounding text is affected.
 */
export function removeInEquation(place: TextPlace, deleteDirection: DeleteDirection): boolean {
  const direction = deleteDirection === 'backwards' ? -1 : 1
  const { run } = place
  const { paragraph } = run
  const slot = slotOf(run)
  if (!paragraph || !slot) return false
  const letter = letterBeside(place, direction)
  if (letter) {
    const behind = removeText(letter.run, letter.position, letter.count)
    moveCursorTo(paragraph, direction > 0 ? behind : { run: letter.run, position: letter.position })
    correctContent(paragraph, paragraph.cursor.index, paragraph.cursor.index)
    return true
  }
  const beside = objectBeside(run, direction)
  if (!beside && joinRows(slot, direction)) return true
  const object = beside ?? objectAround(slot)
  if (!object) return false
  selectObject(object)
  return true
}

/**
 * Joins a row of an equation array with the next one in this direction, and moves the cursor to where they meet.
 * Returns false if there is no such row.
 */
function joinRows(slot: CMathSlot, direction: Direction): boolean {
  const array = objectAround(slot)
  if (array?.kind !== MathKind.EquationArray) return false
  const next = array.arguments[array.arguments.indexOf(slot) + direction]
  if (!next) return false
  const [upper, lower] = direction > 0 ? [slot, next] : [next, slot]
  const end = slotEdge(upper, 'end')
  addToContent(upper, upper.content.length, removeFromContent(lower, 0))
  dropFromContent(array, array.content.indexOf(lower))
  if (array.paragraph && end) moveCursorTo(array.paragraph, end)
  upper.correctContent()
  return true
}

interface Letter extends TextPlace {
  readonly count: number
}

/**
 * Returns the character beside a place, in its run or in the next run with text. Undefined if an object is in between.
 */
function letterBeside({ run, position }: TextPlace, direction: Direction): Letter | undefined {
  const { content = [] } = run.parent ?? {}
  let at = position
  for (let index = content.indexOf(run); ; index += direction) {
    const next = content[index]
    if (!next || !isTextRun(next)) return undefined
    if (next !== run) at = direction > 0 ? 0 : next.elements.length
    if (isRemovedAlready(next)) continue
    const { elements } = next
    if (direction < 0 && at > 0) return { run: next, position: at - 1, count: 1 }
    if (direction > 0 && at < elements.length) {
      let count = 1
      const joins = (i: number): boolean =>
        joinsCharacterBefore(elements[i]?.codePoint ?? 0, distance => elements[i - distance]?.codePoint)
      while (at + count < elements.length && joins(at + count)) count++
      return { run: next, position: at, count }
    }
  }
}

function objectBeside(run: CTextRun, direction: Direction): CMathObject | undefined {
  const { content = [] } = run.parent ?? {}
  let index = content.indexOf(run) + direction
  // These runs contain nothing that could be removed.
  while (content[index] && isTextRun(content[index]!)) index += direction
  const next = content[index]
  return next && isObject(next) ? next : undefined
}

/** Selects the object, from the run before it to the run after it. */
function selectObject(object: CMathObject): void {
  const [start, end] = [besideObject(object, -1), besideObject(object, 1)].map(place => place && contentPosOf(place))
  if (object.paragraph && start && end) setSelectionContentPos(object.paragraph, start, end)
}

/** Removes the selected content of a slot, and returns the place where it was. */
export function removeSelectedIn(slot: CMathSlot): TextPlace | undefined {
  let start: TextPlace | undefined
  for (const item of slot.content.toReversed()) {
    if (isObject(item)) {
      if (item.isSelected) {
        start = besideObject(item, -1) ?? start
        item.removeSelection()
        removeObject(item)
      } else if (item.selection.isUsed) {
        for (const argument of item.arguments) start = removeSelectedIn(argument) ?? start
      }
    } else if (isTextRun(item) && item.isSelected) {
      const [first, last] = item.getSelectedRange()
      item.removeSelection()
      removeText(item, first, last - first)
      start = { run: item, position: first }
    }
  }
  slot.removeSelection()
  return start
}
