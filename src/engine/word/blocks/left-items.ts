import { history } from '../../common/base/history/history'
import { parentsOf, removeItem } from '../text/containers/item-rows'
import { itemAround, type SelfLaidItem } from '../text/layout/self-laid-item'
import { correctContent, isPlaceHeld } from '../text/paragraph/content-correction'
import { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'
import { cursorPlaceIn } from './container-cursor'
import { isSelectionUse } from './container-selection'

/** The equation that last had the cursor, for each owner of a cursor: a document, a sheet or a slide. */
const entered = new WeakMap<object, SelfLaidItem>()

/**
 * Removes the equation that the cursor has left, if that equation is empty. Returns whether it was removed. `text` is
 * the text that has the cursor now. The removal joins the last undo step, so that the user needn't undo it separately.
 * The equation stays while there is something to redo, because the removal would discard that.
 */
export function removeLeftItem(
  owner: object,
  text: CBlockContainer | undefined,
  { isRestricted = false }: { readonly isRestricted?: boolean | undefined } = {},
): boolean {
  const place = !text || isSelectionUse(text) ? undefined : cursorPlaceIn(text)
  const item = place && itemAround(place.run)
  const leftItem = entered.get(owner)
  if (leftItem && leftItem !== item && isInText(leftItem) && leftItem.isEmpty()) {
    if (!history.isOn() || history.canRedo() || isRestricted || isPlaceHeld(leftItem)) return false
    const holder = paragraphOf(leftItem)
    removeItem(leftItem)
    if (holder) correctContent(holder)
    entered.delete(owner)
    if (item) entered.set(owner, item)
    return true
  }
  if (item) entered.set(owner, item)
  else entered.delete(owner)
  return false
}

/** Whether the equation is still part of a text. It may have been removed with other text, or restored by undo. */
function isInText(item: SelfLaidItem): boolean {
  return item.parent?.content.includes(item) === true && paragraphOf(item)?.parent !== undefined
}

function paragraphOf(item: SelfLaidItem): CParagraph | undefined {
  return parentsOf(item).find(parent => parent instanceof CParagraph)
}
