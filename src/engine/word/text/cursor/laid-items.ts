import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import { itemAround, type SelfLaidItem } from '../layout/self-laid-item'
import { isItemParent } from '../paragraph/paragraph-content'
import { isTextRun } from './content-pos'
import { neighbourRun, type TextPlace } from './text-walk'

// Cursor moves into and out of items with their own layout, such as equations.

/**
 * Returns the item with its own layout that the cursor enters when it leaves the run in this direction. Undefined if
 * the place isn't at the edge of the run, or if ordinary text follows.
 */
export function itemBeside({ run, position }: TextPlace, direction: Direction): SelfLaidItem | undefined {
  if (direction > 0 ? position < run.elements.length : position > 0) return undefined
  let next = neighbourRun(run, direction)
  // There can be empty runs between items.
  while (next?.isEmpty() && !next.math) next = neighbourRun(next, direction)
  return next && itemAround(next)
}

/** Returns the first or last place in the item. */
function edgePlace(item: SelfLaidItem, edge: 'start' | 'end'): TextPlace | undefined {
  let parent: ItemParent = item
  for (;;) {
    const next: ParagraphItem | undefined = edge === 'start' ? parent.content[0] : parent.content.at(-1)
    if (!next) return undefined
    if (isTextRun(next)) return { run: next, position: edge === 'start' ? 0 : next.elements.length }
    if (!isItemParent(next)) return undefined
    parent = next
  }
}

/** Returns the place next to the item, in the text around it. */
export function placeBeside(item: SelfLaidItem, direction: Direction): TextPlace | undefined {
  const run = neighbourRun(item, direction)
  return run && { run, position: direction > 0 ? 0 : run.elements.length }
}

/**
 * Returns the next place if the move goes into, through or out of an item with its own layout. Undefined if the move
 * stays in ordinary text.
 */
export function placeWithItem(place: TextPlace, direction: Direction, byWord = false): TextPlace | undefined {
  const around = itemAround(place.run)
  if (around) return around.nextPlace(place, direction, byWord) ?? placeBeside(around, direction)
  const beside = itemBeside(place, direction)
  return beside && edgePlace(beside, direction > 0 ? 'start' : 'end')
}
