import { History, history } from '../../common/base/history/history'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { parentsOf, removeItem } from '../text/containers/item-rows'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { itemAround, type SelfLaidItem } from '../text/layout/self-laid-item'
import { correctContent, isPlaceHeld } from '../text/paragraph/content-correction'
import { CParagraph } from '../text/paragraph/paragraph'
import type { Document } from './document'
import { currentText } from './position-types'

/** The equation in which the cursor was last. */
const entered = new WeakMap<Document, SelfLaidItem>()

/**
 * An equation goes that the cursor has left empty. That becomes a part of the last undo step: nobody has to undo what he didn't do.
 * As long as something can be redone, which would be lost, the equation stays. Answers whether the text has changed.
 */
export function removeLeftItem(document: Document): boolean {
  const text = currentText(document)
  const paragraph = isSelectionUse(text) ? undefined : getCurrentParagraph(text)
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const item = place && itemAround(place.run)
  const left = entered.get(document)
  if (left && left !== item && isStanding(left) && left.isEmpty()) {
    const canRedo = history instanceof History && history.canRedo()
    if (!history.isOn() || canRedo || document.isRestricted || isPlaceHeld(left)) return false
    const holder = paragraphOf(left)
    removeItem(left)
    if (holder) correctContent(holder)
    entered.delete(document)
    if (item) entered.set(document, item)
    return true
  }
  if (item) entered.set(document, item)
  else entered.delete(document)
  return false
}

/** It may have gone with other text, or come back with an undo. */
function isStanding(item: SelfLaidItem): boolean {
  return item.parent?.content.includes(item) === true && paragraphOf(item)?.parent !== undefined
}

function paragraphOf(item: SelfLaidItem): CParagraph | undefined {
  return parentsOf(item).find(parent => parent instanceof CParagraph)
}
