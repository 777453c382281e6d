import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import { itemAround, type SelfLaidItem } from '../layout/self-laid-item'
import { isItemParent } from '../paragraph/paragraph-content'
import { isTextRun } from './content-pos'
import { neighbourRun, type TextPlace } from './text-walk'

// Where the cursor goes into items that lay themselves out, such as equations, and out of them.

/** The item that a step from an edge of the run leads into. */
export function itemBeside({ run, position }: TextPlace, direction: Direction): SelfLaidItem | undefined {
  if (direction > 0 ? position < run.elements.length : position > 0) return undefined
  let next = neighbourRun(run, direction)
  // Empty runs stand between items.
  while (next?.isEmpty() && !next.math) next = neighbourRun(next, direction)
  return next && itemAround(next)
}

/** The first or last place inside. */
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

/** The place beside the item, in the text around it. */
export function placeBeside(item: SelfLaidItem, direction: Direction): TextPlace | undefined {
  const run = neighbourRun(item, direction)
  return run && { run, position: direction > 0 ? 0 : run.elements.length }
}

/** The next place where the way leads through such an item, into one or out of it; undefined in the text around. */
export function placeWithItem(place: TextPlace, direction: Direction, byWord = false): TextPlace | undefined {
  const around = itemAround(place.run)
  if (around) return around.nextPlace(place, direction, byWord) ?? placeBeside(around, direction)
  const beside = itemBeside(place, direction)
  return beside && edgePlace(beside, direction > 0 ? 'start' : 'end')
}
