import { RecordedList } from '../../../common/base/history/content-change'
import { reference } from '../../../common/base/records/records'
import type { ItemParent, ParagraphItem } from '../item-contract'
import { isParagraphItem } from '../cursor/content-pos'
import { holdsText } from '../paragraph/paragraph-changes'
import { isItemParent } from '../paragraph/paragraph-content'
import { fixPositionsAfterInsert, fixPositionsAfterRemove } from '../cursor/paragraph-positions'
import { selectedItems } from '../cursor/paragraph-selection'
import type { CopyOptions } from '../run/run-copy'
import { InlineDFH } from './inline-dfh'
import type { CInlineContainer } from './inline-container'

/**
 * Largest number of containers inside each other. Deeper ones are replaced by their content, because damaged files
 * would otherwise cause a stack overflow.
 */
const maxDepth = 64

/** Recorded changes to the items of a container. They also update its cursor, selection and lines. */
export const containerItems = new RecordedList<CInlineContainer, ParagraphItem>({
  addType: InlineDFH.ContainerAddItems,
  removeType: InlineDFH.ContainerRemoveItems,
  isTarget: object => isParagraphItem(object) && isItemParent(object),
  form: reference(isParagraphItem),
  items: container => container.content,
  accepts: (container, item) =>
    item.parent === undefined &&
    !isInside(container, item) &&
    !holdsText(item, container.paragraph) &&
    depthOf(container) + heightOf(item) <= maxDepth,
  insert(container, position, items) {
    const isLast = position >= container.content.length
    container.putIn(position, items)
    container.lineRanges.itemsAdded(position, items.length, isLast)
    fixPositionsAfterInsert(container, position, items.length)
  },
  remove(container, position, count) {
    const removed = container.takeOut(position, count)
    container.lineRanges.itemsRemoved(position, removed)
    fixPositionsAfterRemove(container, position, removed)
  },
  after: container => container.onContentChanged(),
})

/** Adds items that don't belong to a container yet. */
export function addToContent(container: CInlineContainer, index: number, items: readonly ParagraphItem[]): void {
  const { length } = container.content
  containerItems.insert(container, Math.max(0, Math.min(index, length)), withoutTooDeep(container, items))
}

/** Removes and returns items that will be used elsewhere. Without `count`, all items from `index` on are removed. */
export function removeFromContent(
  container: CInlineContainer,
  index: number,
  count = Infinity,
): readonly ParagraphItem[] {
  return containerItems.remove(container, index, count)
}

/** Removes items permanently. */
export function dropFromContent(container: CInlineContainer, index: number, count = 1): void {
  const items = container.content.slice(index, index + count)
  for (const item of items) item.prepareForDeletion?.()
  // Removing one mark of a comment also removes the other one, so some items may be gone already.
  const remaining = items.filter(item => item.parent === container)
  if (remaining[0]) removeFromContent(container, container.content.indexOf(remaining[0]), remaining.length)
}

/** Whether the container is the item itself or is somewhere inside it. */
function isInside(container: CInlineContainer, item: ParagraphItem): boolean {
  let next: ParagraphItem | ItemParent | undefined = container
  while (next && next !== item) next = isParagraphItem(next) ? next.parent : undefined
  return next !== undefined
}

/** Returns how deeply a container is nested: 1 if no other container holds it. */
function depthOf(container: CInlineContainer): number {
  let depth = 0
  let next: ParagraphItem | ItemParent | undefined = container
  for (; next && isParagraphItem(next); next = next.parent) depth++
  return depth
}

/** Returns the number of levels of containers in the item, including itself. */
function heightOf(item: ParagraphItem): number {
  return isItemParent(item) ? 1 + Math.max(0, ...item.content.map(heightOf)) : 0
}

/** Returns the items. Containers that would be nested too deeply are replaced with their content. */
export function withoutTooDeep(container: CInlineContainer, items: readonly ParagraphItem[]): readonly ParagraphItem[] {
  if (!items.some(isItemParent)) return items
  const depth = depthOf(container)
  const fitting = (item: ParagraphItem): readonly ParagraphItem[] => {
    if (depth + heightOf(item) <= maxDepth) return [item]
    return item.releaseContent?.().flatMap(fitting) ?? []
  }
  return items.flatMap(fitting)
}

/**
 * Returns a copy of the container. With `isSelectedOnly`, it holds only the selected content, and undefined is returned
 * if that is empty. A container without a selection is always copied completely.
 */
export function copyContainer(container: CInlineContainer, options: CopyOptions): CInlineContainer | undefined {
  const isPart = options.isSelectedOnly === true && container.selection.isUsed
  const [first, last] = isPart ? selectedItems(container) : [0, container.content.length - 1]
  const items = copyItemsBetween(container, first, last, { ...options, isSelectedOnly: isPart })
  return isPart && items.length === 0 ? undefined : container.createAlike().fill(items)
}

/**
 * Returns copies of the items from the index `first` to `last`. If only the selection is copied, the items at both ends
 * can be selected partly.
 */
export function copyItemsBetween(
  { content }: Pick<ItemParent, 'content'>,
  first: number,
  last: number,
  options: CopyOptions,
): readonly ParagraphItem[] {
  return content.slice(first, last + 1).flatMap((item, i) => {
    const isEdge = i === 0 || first + i === last
    return item.copy({ ...options, isSelectedOnly: options.isSelectedOnly === true && isEdge }) ?? []
  })
}

/** Returns copies of the selected items, without the container itself. Without a selection, copies all items. */
export function copySelectedContent(container: CInlineContainer, options: CopyOptions = {}): readonly ParagraphItem[] {
  const copy = copyContainer(container, { ...options, isSelectedOnly: true })
  if (!copy) return []
  const items = copy.content.slice()
  copy.takeOut(0, items.length)
  return items
}
