import type { ParagraphItem, SplitRun } from '../item-contract'

/** Items of a paragraph or of a container in it, with the indexes of the cursor and the selection. */
export interface ItemRow {
  readonly content: readonly ParagraphItem[]
  /** Place of the cursor: `index` belongs to the item that contains it. */
  readonly cursor: { index: number }
  readonly selection: { isUsed: boolean; start: number; end: number }
}

/** Cursor and selection in a list of items or blocks. Only the length of the list matters. */
interface HeldPositions extends Pick<ItemRow, 'cursor' | 'selection'> {
  readonly content: { readonly length: number }
}

/** Updates cursor and selection after an insertion, so that they stay in the same elements. */
export function fixPositionsAfterInsert({ content, cursor, selection }: HeldPositions, index: number, count = 1): void {
  const last = Math.max(content.length - 1, 0)
  const move = (oldIndex: number): number => Math.min(oldIndex >= index ? oldIndex + count : oldIndex, last)
  cursor.index = move(cursor.index)
  selection.start = move(selection.start)
  selection.end = move(selection.end)
}

/**
 * Updates cursor and selection after a removal. If the element with the cursor is gone, the cursor moves to the next
 * one or, at the end, to the last one. The selection shrinks, and ends if nothing of it is left.
 */
export function fixPositionsAfterRemove(
  { content, cursor, selection }: HeldPositions,
  index: number,
  count: number,
): void {
  const last = Math.max(content.length - 1, 0)
  const clamp = (newIndex: number): number => Math.max(0, Math.min(newIndex, last))
  const move = (oldIndex: number, gone: number): number =>
    oldIndex >= index + count ? oldIndex - count : oldIndex >= index ? gone : oldIndex
  cursor.index = clamp(move(cursor.index, index))
  const isForward = selection.start <= selection.end
  const first = move(isForward ? selection.start : selection.end, index)
  const end = move(isForward ? selection.end : selection.start, index - 1)
  if (first > end) {
    selection.isUsed = false
    selection.start = selection.end = 0
    return
  }
  selection.start = clamp(isForward ? first : end)
  selection.end = clamp(isForward ? end : first)
}

/** Inserts the parts that a run has split off. Cursor and selection stay with the middle part, which was formatted. */
export function placeSplitParts(
  { cursor, selection }: ItemRow,
  index: number,
  { left, middle, right }: SplitRun,
  putBehind: (items: readonly ParagraphItem[]) => void,
): void {
  const [current, start, end] = [cursor.index, selection.start, selection.end]
  const added = [left && middle, right].filter(part => part !== undefined)
  putBehind(added)
  const move = (before: number): number =>
    before > index ? before + added.length : before === index && left ? index + 1 : before
  cursor.index = move(current)
  selection.start = move(start)
  selection.end = move(end)
}
