import type { Direction, IgnoredContent, ParagraphItem } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { isRunEmpty } from '../run/run-text'
import { CParagraphContentPos, isTextRun } from './content-pos'
import type { ItemRow } from './paragraph-positions'

/** Returns the indexes of the first and last selected item in the order of the text. */
export function selectedItems({ selection }: Pick<ItemRow, 'selection'>): readonly [first: number, last: number] {
  const { start, end } = selection
  return start <= end ? [start, end] : [end, start]
}

/**
 * Returns the indexes of the first and last item that a command applies to: the selected ones, or the one with the
 * cursor.
 */
export function targetItems(row: ItemRow): readonly [first: number, last: number] {
  const { cursor, selection } = row
  return selection.isUsed ? selectedItems(row) : [cursor.index, cursor.index]
}

export function isSelectionUse({ selection }: CParagraph): boolean {
  return selection.isUsed
}

/** Whether nothing is selected. With `ignoresEndMark`, a selected end mark doesn't count. */
export function isSelectionEmpty(paragraph: CParagraph, { ignoresEndMark = false } = {}): boolean {
  if (!paragraph.selection.isUsed) return true
  const [first, last] = selectedItems(paragraph)
  return paragraph.content.slice(first, last + 1).every((item, i) => {
    const isEnd = first + i === paragraph.content.length - 1
    return item.isSelectionEmpty() || (ignoresEndMark && isEnd)
  })
}

export function isEndMarkSelected(paragraph: CParagraph): boolean {
  const [, last] = selectedItems(paragraph)
  const isAtEnd = paragraph.selection.isUsed && last === paragraph.content.length - 1
  return isAtEnd && paragraph.content.at(-1)?.isSelectionEmpty() === false
}

export function removeSelection(paragraph: CParagraph): void {
  const { selection, content } = paragraph
  const [first, last] = selectedItems(paragraph)
  for (const item of content.slice(first, last + 1)) item.removeSelection()
  selection.isUsed = selection.isInProgress = selection.startsBehindMark = selection.isListMarker = false
  selection.start = selection.end = 0
  selection.startLine = selection.startRange = selection.endLine = selection.endRange = -1
}

/** Selects the whole paragraph, including its end mark. */
export function selectAll(paragraph: CParagraph, direction: Direction = 1): void {
  const last = paragraph.content.length - 1
  if (direction > 0) selectItems(paragraph, 0, last)
  else selectItems(paragraph, last, 0)
}

/**
 * Selects whole items, backwards if `start` is the larger index. In the paragraph of a form with a fixed place, always
 * selects the form instead.
 */
export function selectItems(paragraph: CParagraph, start: number, end: number): void {
  removeSelection(paragraph)
  const { selection, content } = paragraph
  const form = fixedFormIn(paragraph)
  selection.isUsed = true
  selection.start = form >= 0 ? form : start
  selection.end = form >= 0 ? form : end
  const [first, last] = selectedItems(paragraph)
  for (const item of content.slice(first, last + 1)) item.selectAll(start <= end ? 1 : -1)
}

export function getContentPos(
  { content, cursor, selection }: CParagraph,
  which: 'cursor' | 'selectionStart' | 'selectionEnd' = 'cursor',
): CParagraphContentPos {
  const index = which === 'cursor' ? cursor.index : which === 'selectionStart' ? selection.start : selection.end
  const position = new CParagraphContentPos(index)
  content[index]?.getContentPos(which, position, 1)
  return position
}

/**
 * Returns the index of the form that the paragraph consists of, if its place on the page is fixed. Otherwise returns
 * -1.
 */
export function fixedFormIn({ content, parent }: CParagraph): number {
  return parent?.isFixedForm ? content.findIndex(item => item.isForm) : -1
}

/**
 * Returns the position or, if it is outside a form with a fixed place, the nearer end of the form. The cursor and
 * selection never leave such a form.
 */
export function keptInForm(paragraph: CParagraph, position: CParagraphContentPos): CParagraphContentPos {
  const form = fixedFormIn(paragraph)
  const item = paragraph.content[form]
  if (!item || position.get(0) === form) return position
  return edgeOf(item, position.get(0) < form ? 'start' : 'end', new CParagraphContentPos(form), 1)
}

export function getStartPos({ content }: CParagraph): CParagraphContentPos {
  const position = new CParagraphContentPos(0)
  content[0]?.getStartPos(position, 1)
  return position
}

/** Returns the position before the end mark, or the one after it if `isBehindMark` is set. */
export function getEndPos({ content }: CParagraph, { isBehindMark = false } = {}): CParagraphContentPos {
  const position = new CParagraphContentPos(Math.max(content.length - 1, 0))
  content.at(-1)?.getEndPos(position, 1)
  if (isBehindMark) position.update(position.get(1) + 1, 1)
  return position
}

/** Content that takes up no place in a line. */
const outsideLines: IgnoredContent = { anchoredDrawings: true, hidden: true }

/** Whether there is no text between the position and the end mark. */
export function isCursorAtEnd(paragraph: CParagraph, position = getContentPos(paragraph)): boolean {
  const { content } = paragraph
  const behind = content.slice(position.get(0) + 1)
  if (!behind.every(item => item.isEmpty({ endMark: true }))) return false
  const item = content[position.get(0)]
  if (!item) return true
  const end = new CParagraphContentPos(position.get(0))
  item.getEndPos(end, 1)
  return position.compare(end) >= 0
}

/** Whether there is no text before the position. Floating drawings and hidden fields don't count as text. */
export function isCursorAtStart(paragraph: CParagraph, position = getContentPos(paragraph)): boolean {
  const { content } = paragraph
  if (!content.slice(0, position.get(0)).every(item => item.isEmpty(outsideLines))) return false
  const item = content[position.get(0)]
  if (!item) return true
  if (isTextRun(item)) return isRunEmpty(item, outsideLines, position.get(1))
  const start = new CParagraphContentPos(position.get(0))
  item.getStartPos(start, 1)
  return position.compare(start) <= 0
}

/** Selects the content between two positions, backwards if `end` comes first. The cursor stays where it is. */
export function setSelectionContentPos(
  paragraph: CParagraph,
  start: CParagraphContentPos,
  end: CParagraphContentPos,
): void {
  removeSelection(paragraph)
  const [from, to] = [start, end].map(position => keptInForm(paragraph, position))
  if (from && to) Object.assign(paragraph.selection, selectBetween(paragraph.content, from, to, 0), { isUsed: true })
}

/**
 * Selects the content between two positions in the items of a paragraph or container. The positions' indexes at `level`
 * refer to these items. Returns the indexes of the items that contain the ends.
 */
export function selectBetween(
  items: readonly ParagraphItem[],
  start: CParagraphContentPos,
  end: CParagraphContentPos,
  level: number,
): { readonly start: number; readonly end: number } {
  const indexOf = (position: CParagraphContentPos): number =>
    Math.max(0, Math.min(position.get(level), items.length - 1))
  const indexes = { start: indexOf(start), end: indexOf(end) }
  const [startItem, endItem] = [items[indexes.start], items[indexes.end]]
  if (!startItem || !endItem) return indexes
  if (startItem === endItem) {
    startItem.setSelection(start, end, level + 1)
    return indexes
  }
  const isForward = indexes.start < indexes.end
  startItem.setSelection(start, edgeOf(startItem, isForward ? 'end' : 'start', start, level + 1), level + 1)
  endItem.setSelection(edgeOf(endItem, isForward ? 'start' : 'end', end, level + 1), end, level + 1)
  const between = isForward ? items.slice(indexes.start + 1, indexes.end) : items.slice(indexes.end + 1, indexes.start)
  for (const item of between) item.selectAll(isForward ? 1 : -1)
  return indexes
}

/** Returns the first or last position in an item. `inItem` is any position in it, and `level` that of its own indexes. */
function edgeOf(
  item: ParagraphItem,
  edge: 'start' | 'end',
  inItem: CParagraphContentPos,
  level: number,
): CParagraphContentPos {
  const position = new CParagraphContentPos()
  for (let outer = 0; outer < level; outer++) position.update(inItem.get(outer), outer)
  if (edge === 'start') item.getStartPos(position, level)
  else item.getEndPos(position, level)
  return position
}
