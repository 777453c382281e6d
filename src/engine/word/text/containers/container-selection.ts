import type { DocPos, DocPosEdge, DocPosLevel } from '../block-element'
import type { Direction, ParagraphItem } from '../item-contract'
import { correctItemCursor } from '../paragraph/content-correction'
import { CParagraphContentPos, isParagraphItem, isTextRun } from '../cursor/content-pos'
import { isItemParent } from '../paragraph/paragraph-content'
import { selectBetween, selectedItems } from '../cursor/paragraph-selection'
import { followIntoItem } from '../cursor/selection-states'
import { skipAnchorsInSelection as skipAnchorsInRun } from '../run/run-text'
import type { CTextRun } from '../run/text-run'
import type { CInlineContainer } from './inline-container'

/**
 * Selects the content between two positions, or all of it if the container can only be selected as a whole. The
 * positions' indexes at `level` refer to the items of the container.
 */
export function selectContent(
  container: CInlineContainer,
  start: CParagraphContentPos,
  end: CParagraphContentPos,
  level: number,
): void {
  container.removeSelection()
  if (container.content.length === 0) return
  if (container.isSelectedWhole) {
    container.selectAll(start.compare(end) <= 0 ? 1 : -1)
    return
  }
  Object.assign(container.selection, selectBetween(container.content, start, end, level), { isUsed: true })
}

/** Moves the cursor away from the edges of hyperlinks inside the container, and out of marks. */
export function correctCursorPos(container: CInlineContainer): void {
  const { content, cursor, selection } = container
  if (selection.isUsed || content.length === 0) return
  correctItemCursor(container)
  content[cursor.index]?.correctCursorPos?.()
}

/**
 * Moves the cursor to the place that a path through the document leads to. `level` is the index of the container's
 * entry in the path. With `edge`, moves the cursor to the container's first or last place instead.
 */
export function setContentPosFromDocPos(
  container: CInlineContainer,
  path: DocPos,
  level: number,
  edge?: DocPosEdge,
): void {
  const { content, cursor } = container
  const entry = path[level]
  if (content.length === 0 || (!edge && entry?.object !== container)) return
  const last = content.length - 1
  const index = edge === 'start' ? 0 : edge === 'end' ? last : (entry?.position ?? 0)
  const itemEdge = !edge && entry?.isRemoved ? (index > last ? 'end' : 'start') : edge
  cursor.index = Math.max(0, Math.min(index, last))
  const item = content[cursor.index]
  if (itemEdge === 'end') item?.moveCursorToEnd()
  else if (item && (itemEdge || !followIntoItem(item, path, level + 1))) item.moveCursorToStart()
}

/** Returns the path from the paragraph to an item: the objects that hold it, with the index in each. */
export function getDocPosFromObject(item: ParagraphItem): DocPos {
  const path: DocPosLevel[] = []
  let next: ParagraphItem | undefined = item
  while (next?.parent) {
    const { parent }: ParagraphItem = next
    path.unshift({ object: parent, position: parent.content.indexOf(next) })
    next = isParagraphItem(parent) ? parent : undefined
  }
  return path
}

/**
 * Deselects anchored drawings at the beginning of the selection. `direction` is that of the selection. Returns true if
 * the caller has to continue with the next item, because nothing else is selected in this container.
 */
export function skipAnchorsInSelection(container: CInlineContainer, direction: Direction): boolean {
  const { content, selection } = container
  if (!selection.isUsed || container.isEmpty({ anchoredDrawings: true })) return true
  const [first, last] = selectedItems(container)
  if (!content.slice(0, first).every(item => item.isEmpty({ anchoredDrawings: true }))) return false
  for (let index = first; index <= last; index++) {
    const item = content[index]
    if (item && isTextRun(item) ? !skipAnchorsInRun(item) : !item?.isEmpty({ anchoredDrawings: true })) return false
    item?.removeSelection()
    if (direction > 0) selection.start = Math.min(index + 1, content.length - 1)
    else selection.end = Math.min(index + 1, content.length - 1)
  }
  return last === content.length - 1
}

/** Returns the run that contains the cursor. */
export function runAtCursor(container: CInlineContainer): CTextRun | undefined {
  const position = new CParagraphContentPos()
  container.getContentPos('cursor', position, 0)
  let item: ParagraphItem | undefined = container
  for (let level = 0; item && isItemParent(item); level++) item = item.content[position.get(level)]
  return item && isTextRun(item) ? item : undefined
}
