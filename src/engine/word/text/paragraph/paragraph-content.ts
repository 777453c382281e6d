import type { ItemParent, ParagraphItem } from '../item-contract'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from './paragraph'
import { paragraphItems } from './paragraph-changes'

export function insertContentItem(paragraph: CParagraph, index: number, item: ParagraphItem): void {
  insertContentItems(paragraph, index, [item])
}

/** The items stand nowhere else. */
export function insertContentItems(paragraph: CParagraph, index: number, items: readonly ParagraphItem[]): void {
  paragraphItems.insert(paragraph, Math.max(0, Math.min(index, paragraph.content.length)), items)
}

/** Removes items for good. */
export function removeContentItem(paragraph: CParagraph, index: number, count = 1): void {
  const items = paragraph.content.slice(index, index + count)
  for (const item of items) item.prepareForDeletion?.()
  // With one mark of a comment, the other is gone already.
  const left = items.filter(item => item.parent === paragraph)
  if (left[0]) takeContentItems(paragraph, paragraph.content.indexOf(left[0]), left.length)
}

/** Takes items out that will stand elsewhere. */
export function takeContentItems(paragraph: CParagraph, index: number, count = Infinity): readonly ParagraphItem[] {
  return paragraphItems.remove(paragraph, index, count)
}

/** Leaves the paragraph without any item. Whoever does this fills it again, or drops it. */
export function clearContent(paragraph: CParagraph): void {
  removeContentItem(paragraph, 0, paragraph.content.length)
}

export function isItemParent(item: ParagraphItem): item is ParagraphItem & ItemParent {
  return 'content' in item
}

/** The runs of a paragraph or of a container in their order, those in further containers included. */
export function* runsOf({ content }: Pick<ItemParent, 'content'>): Generator<CTextRun> {
  for (const item of content) {
    if (isTextRun(item)) yield item
    else if (isItemParent(item)) yield* runsOf(item)
  }
}

/** The same, but equations come as a whole: their runs alone say something else. */
export function* readableItemsOf({ content }: Pick<ItemParent, 'content'>): Generator<ParagraphItem> {
  for (const item of content) {
    if (isTextRun(item) || item.hasOwnText) yield item
    else if (isItemParent(item)) yield* readableItemsOf(item)
  }
}

/** What stands in these runs, in its order. */
export function elementsOf(parent: Pick<ItemParent, 'content'>): readonly CRunElement[] {
  return [...runsOf(parent)].flatMap(({ elements }) => elements)
}

/** The run that holds the paragraph's end mark. */
export function endRunOf({ content }: CParagraph): CTextRun | undefined {
  const last = content.at(-1)
  return last && isTextRun(last) ? last : undefined
}
