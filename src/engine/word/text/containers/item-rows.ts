import type { ItemParent, ParagraphItem } from '../item-contract'
import { isParagraphItem } from '../cursor/content-pos'
import { CParagraph } from '../paragraph/paragraph'
import { insertContentItems, removeContentItem, detachContentItems } from '../paragraph/paragraph-content'
import type { TextPlace } from '../cursor/text-walk'
import { splitRun } from '../run/run-split'
import type { CTextRun } from '../run/text-run'
import { addToContent, dropFromContent, removeFromContent } from './container-items'
import { CInlineContainer } from './inline-container'

// Functions for items that are either directly in a paragraph or in a container inside it.

export function insertItems(parent: ItemParent, index: number, items: readonly ParagraphItem[]): void {
  if (parent instanceof CInlineContainer) addToContent(parent, index, items)
  else if (parent instanceof CParagraph) insertContentItems(parent, index, items)
}

/** Removes and returns items that will be used elsewhere. */
export function detachItems(parent: ItemParent, index: number, count = 1): readonly ParagraphItem[] {
  if (parent instanceof CInlineContainer) return removeFromContent(parent, index, count)
  return parent instanceof CParagraph ? detachContentItems(parent, index, count) : []
}

/** Removes an item from its text permanently. */
export function removeItem(item: ParagraphItem): void {
  const { parent } = item
  if (parent instanceof CInlineContainer) dropFromContent(parent, parent.content.indexOf(item))
  else if (parent instanceof CParagraph) removeContentItem(parent, parent.content.indexOf(item))
}

/** Replaces an item by other items. */
export function replaceItem(item: ParagraphItem, items: readonly ParagraphItem[]): void {
  const { parent } = item
  if (!parent) return
  const index = parent.content.indexOf(item)
  detachItems(parent, index)
  insertItems(parent, index, items)
}

/**
 * Splits the run at a place and returns the index, in the run's parent, of what follows the place. At an edge of the
 * run, nothing is split. An empty run stays before the place.
 */
export function partRun({ run, position }: TextPlace): number {
  const { parent, cursor, selectionStart, selectionEnd } = run
  if (!parent) return 0
  const index = parent.content.indexOf(run)
  if (position >= run.elements.length) return index + 1
  if (position <= 0) return index
  insertItems(parent, index + 1, [splitRun(run, position)])
  if (!(parent instanceof CInlineContainer || parent instanceof CParagraph)) return index + 1
  // A cursor or selection after the place moves to the new run.
  const { cursor: parentCursor, selection } = parent
  if (parentCursor.index === index && cursor > position) parentCursor.index++
  if (selection.isUsed && selection.start === index && selectionStart > position) selection.start++
  if (selection.isUsed && selection.end === index && selectionEnd > position) selection.end++
  return index + 1
}

/**
 * Inserts items at a place, and splits the run there. If the place is in an equation, the items are inserted after the
 * equation.
 */
export function insertAtPlace(place: TextPlace, items: readonly ParagraphItem[]): void {
  const { parent } = place.run
  const equation = ownTextAround(place.run)
  if (equation?.parent) insertItems(equation.parent, equation.parent.content.indexOf(equation) + 1, items)
  else if (parent) insertItems(parent, partRun(place), items)
}

/** Returns the equation that contains the run, or undefined if there is none. */
export function ownTextAround(run: CTextRun): ParagraphItem | undefined {
  if (!run.math) return undefined
  for (const parent of parentsOf(run)) if (isParagraphItem(parent) && parent.hasOwnText) return parent
  return undefined
}

/** Returns everything that contains the item, from the inside out. The paragraph comes last. */
export function parentsOf(item: ParagraphItem): readonly ItemParent[] {
  const { parent } = item
  if (!parent) return []
  return isParagraphItem(parent) ? [parent, ...parentsOf(parent)] : [parent]
}
