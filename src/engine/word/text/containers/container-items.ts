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

/** Containers stand in each other up to this depth. What lies deeper is text: damaged files would end the stack. */
const maxDepth = 64

/** The items of a container, as changes of its content. Cursor, selection and lines follow them. */
export const containerItems = new RecordedList<CInlineContainer, ParagraphItem>({
  addType: InlineDFH.ContainerAddItems,
  removeType: InlineDFH.ContainerRemoveItems,
  isTarget: object => isParagraphItem(object) && isItemParent(object),
  form: reference(isParagraphItem),
  items: container => container.content,
  accepts: (container, item) =>
    item.parent === undefined &&
    !stands(container, item) &&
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

/** The items stand nowhere else. */
export function addToContent(container: CInlineContainer, index: number, items: readonly ParagraphItem[]): void {
  const { length } = container.content
  containerItems.insert(container, Math.max(0, Math.min(index, length)), withoutTooDeep(container, items))
}

/** Takes items out that will stand elsewhere, all that follow without a count. Answers them. */
export function removeFromContent(
  container: CInlineContainer,
  index: number,
  count = Infinity,
): readonly ParagraphItem[] {
  return containerItems.remove(container, index, count)
}

/** Removes items for good. */
export function dropFromContent(container: CInlineContainer, index: number, count = 1): void {
  const items = container.content.slice(index, index + count)
  for (const item of items) item.prepareForDeletion?.()
  // With one mark of a comment, the other is gone already.
  const left = items.filter(item => item.parent === container)
  if (left[0]) removeFromContent(container, container.content.indexOf(left[0]), left.length)
}

/** The container is the item, or stands somewhere in it. */
function stands(container: CInlineContainer, item: ParagraphItem): boolean {
  let next: ParagraphItem | ItemParent | undefined = container
  while (next && next !== item) next = isParagraphItem(next) ? next.parent : undefined
  return next !== undefined
}

/** How many containers hold what stands in this one. */
function depthOf(container: CInlineContainer): number {
  let depth = 0
  let next: ParagraphItem | ItemParent | undefined = container
  for (; next && isParagraphItem(next); next = next.parent) depth++
  return depth
}

/** How many containers stand in each other from the item on. */
function heightOf(item: ParagraphItem): number {
  return isItemParent(item) ? 1 + Math.max(0, ...item.content.map(heightOf)) : 0
}

/** What stands in a container that would lie too deep takes its place. */
export function withoutTooDeep(container: CInlineContainer, items: readonly ParagraphItem[]): readonly ParagraphItem[] {
  if (!items.some(isItemParent)) return items
  const depth = depthOf(container)
  const fitting = (item: ParagraphItem): readonly ParagraphItem[] => {
    if (depth + heightOf(item) <= maxDepth) return [item]
    return item.releaseContent?.().flatMap(fitting) ?? []
  }
  return items.flatMap(fitting)
}

/** Undefined when nothing was selected of what is to be copied. */
export function copyContainer(container: CInlineContainer, options: CopyOptions): CInlineContainer | undefined {
  const isPart = options.isSelectedOnly === true && container.selection.isUsed
  const [first, last] = isPart ? selectedItems(container) : [0, container.content.length - 1]
  const items = container.content.slice(first, last + 1).flatMap((item, i) => {
    const isEdge = i === 0 || first + i === last
    return item.copy({ ...options, isSelectedOnly: isPart && isEdge }) ?? []
  })
  return isPart && items.length === 0 ? undefined : container.createAlike().fill(items)
}

/** Copies of what is selected in the container, without the container. */
export function copySelectedContent(container: CInlineContainer, options: CopyOptions = {}): readonly ParagraphItem[] {
  const copy = copyContainer(container, { ...options, isSelectedOnly: true })
  if (!copy) return []
  const items = copy.content.slice()
  copy.takeOut(0, items.length)
  return items
}
