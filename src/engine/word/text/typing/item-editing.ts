import { contentPosOf, placeAt, type TextPlace } from '../cursor/text-walk'
import { itemBeside, placeBeside } from '../cursor/laid-items'
import { getContentPos, selectedItems, setSelectionContentPos } from '../cursor/paragraph-selection'
import { isSelfLaid, itemAround, type SelfLaidItem } from '../layout/self-laid-item'
import { moveCursorTo } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import type { DeleteDirection } from './typing'

// Items that lay themselves out, such as equations, decide what stands in them.

/**
 * Backspace or Delete inside of such an item, or beside one, which is selected first; the next press removes it. False: only
 * text is concerned.
 */
export function removeWithItem(paragraph: CParagraph, place: TextPlace, direction: DeleteDirection): boolean {
  const around = itemAround(place.run)
  if (around?.removeAt(place, direction)) return true
  const item = around ?? itemBeside(place, direction === 'backwards' ? -1 : 1)
  if (item) selectItem(paragraph, item)
  return item !== undefined
}

/** The cursor goes behind the item in which it stands: there is room for what the item doesn't hold. */
export function leaveItem(paragraph: CParagraph): void {
  const place = placeAt(paragraph, getContentPos(paragraph))
  const item = place && itemAround(place.run)
  const behind = item && placeBeside(item, 1)
  if (behind) moveCursorTo(paragraph, behind)
}

/** From the text before it to that behind. */
function selectItem(paragraph: CParagraph, item: SelfLaidItem): void {
  const [start, end] = [placeBeside(item, -1), placeBeside(item, 1)].map(place => place && contentPosOf(place))
  if (start && end) setSelectionContentPos(paragraph, start, end)
}

/**
 * Removes what is selected in such items. Those that go whole, as `goesWhole` says of an index, are left to the caller. Answers
 * where something was removed.
 */
export function removeSelectedInItems(
  paragraph: CParagraph,
  goesWhole: (index: number) => boolean,
): TextPlace | undefined {
  const [first, last] = selectedItems(paragraph)
  let start: TextPlace | undefined
  for (let index = first; index <= last; index++) {
    const item = paragraph.content[index]
    if (item && isSelfLaid(item) && !goesWhole(index)) start ??= item.removeSelected()
  }
  return start
}
