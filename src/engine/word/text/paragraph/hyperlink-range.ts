import type { ParagraphItem } from '../item-contract'
import { parentsOf, replaceItem } from '../containers/item-rows'
import { isParagraphItem } from '../cursor/content-pos'
import { getContentPos, targetItems, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, cursorPlace, placeAt } from '../cursor/text-walk'
import { correctContent, setContentPos } from './content-correction'
import type { CParagraph } from './paragraph'
import { isItemParent } from './paragraph-content'

/**
 * Returns the items that a hyperlink would enclose. Items at the edges of a selection can have no selected content and
 * are left out.
 */
function enclosedItems(paragraph: CParagraph): readonly ParagraphItem[] {
  const [first, last] = targetItems(paragraph)
  const items = paragraph.content.slice(first, last + 1)
  return paragraph.selection.isUsed ? items.filter(item => !item.isSelectionEmpty()) : items
}

/** Whether the item, or a selected item inside it, can't be in a hyperlink. */
function refusesHyperlink(item: ParagraphItem): boolean {
  if (item.allowsHyperlink === false) return true
  return isItemParent(item) && item.content.some(inner => !inner.isSelectionEmpty() && refusesHyperlink(inner))
}

function refusesHyperlinkAtCursor(paragraph: CParagraph): boolean {
  const place = cursorPlace(paragraph)
  const holders = place ? parentsOf(place.run) : []
  return holders.some(holder => isParagraphItem(holder) && holder.allowsHyperlink === false)
}

/**
 * Whether the selection can become a hyperlink, or a hyperlink can be inserted at the cursor. The selection may contain
 * one hyperlink, which would be replaced. With `checksInside`, it must not contain any.
 */
export function canAddHyperlink(paragraph: CParagraph, { checksInside = false } = {}): boolean {
  const items = enclosedItems(paragraph)
  if (paragraph.selection.isUsed ? items.some(refusesHyperlink) : refusesHyperlinkAtCursor(paragraph)) return false
  return items.filter(item => item.itemKind === 'hyperlink').length <= (checksInside ? 0 : 1)
}

/** Returns the item at the cursor, or the first one of which something is selected. */
function currentItem(paragraph: CParagraph): ParagraphItem | undefined {
  const [first, last] = targetItems(paragraph)
  return first === last ? paragraph.content[first] : enclosedItems(paragraph)[0]
}

/**
 * Turns a hyperlink of the paragraph into ordinary text, by default the one at the cursor or at the start of the
 * selection. Returns false if there is none.
 */
export function removeHyperlink(paragraph: CParagraph, link = currentItem(paragraph)): boolean {
  if (link?.itemKind !== 'hyperlink' || !link.releaseContent) return false
  const isSelected = paragraph.selection.isUsed
  const places = (['cursor', 'selectionStart', 'selectionEnd'] as const).map(which =>
    placeAt(paragraph, getContentPos(paragraph, which)),
  )
  const items = link.releaseContent()
  replaceItem(link, items)
  for (const item of items) item.applyRunProps({ RStyle: null, Underline: null, Color: null, Unifill: null }, true)

  // The places are still valid, because the runs are the same objects as before.
  const [position, start, end] = places.map(place => place && contentPosOf(place))
  if (position) setContentPos(paragraph, position, { isExact: true })
  if (isSelected && start && end) setSelectionContentPos(paragraph, start, end)
  correctContent(paragraph)
  return true
}
