import type { ItemParent, ParagraphItem } from '../item-contract'
import { isParagraphItem } from '../cursor/content-pos'
import { CParagraph } from '../paragraph/paragraph'
import { insertContentItems, removeContentItem, takeContentItems } from '../paragraph/paragraph-content'
import type { TextPlace } from '../cursor/text-walk'
import { splitRun } from '../run/run-split'
import type { CTextRun } from '../run/text-run'
import { addToContent, dropFromContent, removeFromContent } from './container-items'
import { CInlineContainer } from './inline-container'

// The items of a paragraph and of a container in it, where it makes no difference which of them it is.

export function insertItems(parent: ItemParent, index: number, items: readonly ParagraphItem[]): void {
  if (parent instanceof CInlineContainer) addToContent(parent, index, items)
  else if (parent instanceof CParagraph) insertContentItems(parent, index, items)
}

/** Takes items out that will stand elsewhere. */
export function takeItems(parent: ItemParent, index: number, count = 1): readonly ParagraphItem[] {
  if (parent instanceof CInlineContainer) return removeFromContent(parent, index, count)
  return parent instanceof CParagraph ? takeContentItems(parent, index, count) : []
}

/** Takes an item out of its text for good. */
export function removeItem(item: ParagraphItem): void {
  const { parent } = item
  if (parent instanceof CInlineContainer) dropFromContent(parent, parent.content.indexOf(item))
  else if (parent instanceof CParagraph) removeContentItem(parent, parent.content.indexOf(item))
}

/** Puts other items where this one stands. */
export function replaceItem(item: ParagraphItem, items: readonly ParagraphItem[]): void {
  const { parent } = item
  if (!parent) return
  const index = parent.content.indexOf(item)
  takeItems(parent, index)
  insertItems(parent, index, items)
}

/**
 * Parts the run at a place, and answers the index of what stands behind it there. At an edge of the run nothing is parted; an
 * empty run stays in front.
 */
export function partRun({ run, position }: TextPlace): number {
  const { parent, cursor, selectionStart, selectionEnd } = run
  if (!parent) return 0
  const index = parent.content.indexOf(run)
  if (position >= run.elements.length) return index + 1
  if (position <= 0) return index
  insertItems(parent, index + 1, [splitRun(run, position)])
  if (!(parent instanceof CInlineContainer || parent instanceof CParagraph)) return index + 1
  // What was held behind the place goes along.
  const { cursor: held, selection } = parent
  if (held.index === index && cursor > position) held.index++
  if (selection.isUsed && selection.start === index && selectionStart > position) selection.start++
  if (selection.isUsed && selection.end === index && selectionEnd > position) selection.end++
  return index + 1
}

/** Puts items where text stands. The run keeps what is in front of them. Behind an equation, where the place lies in one. */
export function insertAtPlace(place: TextPlace, items: readonly ParagraphItem[]): void {
  const { parent } = place.run
  const equation = ownTextAround(place.run)
  if (equation?.parent) insertItems(equation.parent, equation.parent.content.indexOf(equation) + 1, items)
  else if (parent) insertItems(parent, partRun(place), items)
}

/** The equation or the like that holds the run. */
export function ownTextAround(run: CTextRun): ParagraphItem | undefined {
  if (!run.math) return undefined
  for (const parent of parentsOf(run)) if (isParagraphItem(parent) && parent.hasOwnText) return parent
  return undefined
}

/** What holds the item, from the inside out; the paragraph comes last. */
export function parentsOf(item: ParagraphItem): readonly ItemParent[] {
  const { parent } = item
  if (!parent) return []
  return isParagraphItem(parent) ? [parent, ...parentsOf(parent)] : [parent]
}
