import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { parentsOf } from '../containers/item-rows'
import { getContentPos, selectedItems } from '../cursor/paragraph-selection'
import { placeAt } from '../cursor/text-walk'
import type { ParagraphItem } from '../item-contract'
import type { CParagraph } from './paragraph'
import { isItemParent } from './paragraph-content'
import { isParagraphItem } from '../cursor/content-pos'

/** An item of the paragraph, such as a content control, forbids what a command of that kind would change. */
export function refusesChange(paragraph: CParagraph, kind: LockCheckKind): boolean {
  if (kind === LockCheckKind.CheckNone) return false
  const { selection, applyToAll, content } = paragraph
  if (applyToAll) return content.some(item => refusesInside(item, kind, true))
  if (selection.isUsed) {
    const [first, last] = selectedItems(paragraph)
    const items = content.slice(first, last + 1).filter(item => !item.isSelectionEmpty())
    // What is typed over more than one item takes them away.
    const meant = kind === LockCheckKind.CheckAddText && items.length > 1 ? LockCheckKind.CheckRemove : kind
    return items.some(item => refusesInside(item, meant, false))
  }
  const place = placeAt(paragraph, getContentPos(paragraph))
  return (
    place !== undefined && parentsOf(place.run).some(holder => isParagraphItem(holder) && holder.refuses?.(kind, false))
  )
}

/** Only what is selected counts, unless all is meant. */
function refusesInside(item: ParagraphItem, kind: LockCheckKind, isWhole: boolean): boolean {
  if (item.itemKind === 'run' || !isItemParent(item) || (!isWhole && item.isSelectionEmpty())) return false
  const isAll = isWhole || item.isSelectedAll()
  return item.refuses?.(kind, isAll) === true || item.content.some(inner => refusesInside(inner, kind, isAll))
}
