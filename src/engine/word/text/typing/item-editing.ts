import { removeItem } from '../containers/item-rows'
import { contentPosOf, cursorPlace, type TextPlace } from '../cursor/text-walk'
import { itemBeside, placeBeside } from '../cursor/laid-items'
import { selectedItems, setSelectionContentPos } from '../cursor/paragraph-selection'
import { isSelfLaid, itemAround, type SelfLaidItem } from '../layout/self-laid-item'
import { correctContent, moveCursorTo } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import type { DeleteDirection } from './typing'

// Items with their own layout, such as equations, decide how their content is edited.

/**
 * Handles Backspace or Delete in or beside an item with its own layout, such as an equation. An item beside the cursor
 * is selected first, and the next press removes it. An empty item is removed at once. Returns false if only text is
 * affected.
 */
export function removeWithItem(paragraph: CParagraph, place: TextPlace, direction: DeleteDirection): boolean {
  const around = itemAround(place.run)
  if (around?.removeAt(place, direction)) return true
  const step = direction === 'backwards' ? -1 : 1
  // At the edge of an item that isn't empty, what is beside it is removed.
  const edge = around ? placeBeside(around, step) : place
  const item = around?.isEmpty() ? around : edge && itemBeside(edge, step)
  if (item?.isEmpty()) removeEmptyItem(paragraph, item)
  else if (item) selectItem(paragraph, item)
  return item !== undefined
}

function removeEmptyItem(paragraph: CParagraph, item: SelfLaidItem): void {
  const before = placeBeside(item, -1)
  removeItem(item)
  if (before) moveCursorTo(paragraph, before)
  correctContent(paragraph, paragraph.cursor.index, paragraph.cursor.index)
}

/** Moves the cursor out of an item with its own layout, to the place after it, where other content can be inserted. */
export function leaveItem(paragraph: CParagraph): void {
  const place = cursorPlace(paragraph)
  const item = place && itemAround(place.run)
  const behind = item && placeBeside(item, 1)
  if (behind) moveCursorTo(paragraph, behind)
}

/** Selects the item, from the text before it to the text after it. */
function selectItem(paragraph: CParagraph, item: SelfLaidItem): void {
  const [start, end] = [placeBeside(item, -1), placeBeside(item, 1)].map(place => place && contentPosOf(place))
  if (start && end) setSelectionContentPos(paragraph, start, end)
}

/**
 * Removes what is selected in items with their own layout. Items for whose index `isRemovedWhole` returns true are left
 * to the caller. Returns the first place where something was removed, or undefined if nothing was.
 */
export function removeSelectedInItems(
  paragraph: CParagraph,
  isRemovedWhole: (index: number) => boolean,
): TextPlace | undefined {
  const [first, last] = selectedItems(paragraph)
  let start: TextPlace | undefined
  for (let index = first; index <= last; index++) {
    const item = paragraph.content[index]
    if (item && isSelfLaid(item) && !isRemovedWhole(index)) start ??= item.removeSelected()
  }
  return start
}
