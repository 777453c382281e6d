import type { ItemParent, ParagraphItem } from '../item-contract'
import type { CRunElement } from '../run/run-element'
import { isMarkedRemoved } from '../run/run-review'
import type { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from './paragraph'
import { paragraphItems } from './paragraph-changes'

export function insertContentItem(paragraph: CParagraph, index: number, item: ParagraphItem): void {
  insertContentItems(paragraph, index, [item])
}

/** Inserts items, which must not be in any other place of a text. */
export function insertContentItems(paragraph: CParagraph, index: number, items: readonly ParagraphItem[]): void {
  paragraphItems.insert(paragraph, Math.max(0, Math.min(index, paragraph.content.length)), items)
}

/** Removes items permanently, together with comments that lose a mark. */
export function removeContentItem(paragraph: CParagraph, index: number, count = 1): void {
  const items = paragraph.content.slice(index, index + count)
  for (const item of items) item.prepareForDeletion?.()
  // Removing one mark of a comment has already removed the other one.
  const remaining = items.filter(item => item.parent === paragraph)
  if (remaining[0]) detachContentItems(paragraph, paragraph.content.indexOf(remaining[0]), remaining.length)
}

/** Removes items that will be inserted elsewhere, and returns them. */
export function detachContentItems(paragraph: CParagraph, index: number, count = Infinity): readonly ParagraphItem[] {
  return paragraphItems.remove(paragraph, index, count)
}

/** Removes all items. Afterwards, the caller has to add new ones or discard the paragraph. */
export function clearContent(paragraph: CParagraph): void {
  removeContentItem(paragraph, 0, paragraph.content.length)
}

export function isItemParent(item: ParagraphItem): item is ParagraphItem & ItemParent {
  return 'content' in item
}

/** Whether an item is a run that contains only characters. */
export function isPlainRun(item: ParagraphItem): boolean {
  return isTextRun(item) && item.elements.every(({ codePoint }) => codePoint !== undefined)
}

/** Yields the runs of a paragraph or a container in their order, including those in nested containers. */
export function* runsOf({ content }: Pick<ItemParent, 'content'>): Generator<CTextRun> {
  for (const item of content) {
    if (isTextRun(item)) yield item
    else if (isItemParent(item)) yield* runsOf(item)
  }
}

/** Yields the runs like `runsOf`, but without those whose text is marked as removed. */
export function* remainingRunsOf(parent: Pick<ItemParent, 'content'>): Generator<CTextRun> {
  for (const run of runsOf(parent)) if (!isMarkedRemoved(run)) yield run
}

/**
 * Yields the runs like `runsOf`, but equations as a whole, because the text of their runs alone has a different
 * meaning.
 */
export function* readableItemsOf({ content }: Pick<ItemParent, 'content'>): Generator<ParagraphItem> {
  for (const item of content) {
    if (isTextRun(item) || item.hasOwnText) yield item
    else if (isItemParent(item)) yield* readableItemsOf(item)
  }
}

/** Returns the elements of all runs in their order. */
export function elementsOf(parent: Pick<ItemParent, 'content'>): readonly CRunElement[] {
  return [...runsOf(parent)].flatMap(({ elements }) => elements)
}

/** Returns the run that contains the paragraph's end mark. */
export function endRunOf({ content }: CParagraph): CTextRun | undefined {
  const last = content.at(-1)
  return last && isTextRun(last) ? last : undefined
}
