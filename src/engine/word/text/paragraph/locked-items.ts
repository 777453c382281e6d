import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { parentsOf } from '../containers/item-rows'
import { selectedItems } from '../cursor/paragraph-selection'
import { cursorPlace } from '../cursor/text-walk'
import type { ParagraphItem } from '../item-contract'
import type { CParagraph } from './paragraph'
import { isItemParent } from './paragraph-content'
import { isParagraphItem } from '../cursor/content-pos'

/** Changes that put something in the place of the selection. */
export const replacingKinds: ReadonlySet<LockCheckKind> = new Set([
  LockCheckKind.CheckAddText,
  LockCheckKind.CheckInsertion,
])

/**
 * Whether an item of the paragraph, such as a content control, forbids a change of this kind at the cursor or in the
 * selection.
 */
export function refusesChange(paragraph: CParagraph, kind: LockCheckKind): boolean {
  if (kind === LockCheckKind.CheckNone) return false
  const { selection, applyToAll, content } = paragraph
  // What replaces whole paragraphs or several items removes them.
  const removal = replacingKinds.has(kind) ? LockCheckKind.CheckRemove : kind
  if (applyToAll) return content.some(item => refusesInside(item, removal, true))
  if (selection.isUsed) {
    const [first, last] = selectedItems(paragraph)
    const items = content.slice(first, last + 1).filter(item => !item.isSelectionEmpty())
    return items.some(item => refusesInside(item, items.length > 1 ? removal : kind, false))
  }
  const place = cursorPlace(paragraph)
  return (
    place !== undefined && parentsOf(place.run).some(holder => isParagraphItem(holder) && holder.refuses?.(kind, false))
  )
}

/** Whether the item or an item inside it forbids the change. Only selected items count, unless `isWhole` is set. */
function refusesInside(item: ParagraphItem, kind: LockCheckKind, isWhole: boolean): boolean {
  if (item.itemKind === 'run' || !isItemParent(item) || (!isWhole && item.isSelectionEmpty())) return false
  const isAll = isWhole || item.isSelectedAll()
  return item.refuses?.(kind, isAll) === true || item.content.some(inner => refusesInside(inner, kind, isAll))
}
