import type { DocPos, DocPosEdge } from '../block-element'
import type { ParagraphItem } from '../item-contract'
import { correctCursorPos, setContentPos } from '../paragraph/content-correction'
import type { CParagraph, CParagraphCursor, CParagraphSelection } from '../paragraph/paragraph'
import { isTextRun, type CParagraphContentPos } from './content-pos'
import { getContentPos, removeSelection, setSelectionContentPos } from './paragraph-selection'

/** Saved cursor and selection of a paragraph. They can only be restored while the content is the same as before. */
export interface CParagraphSelectionState {
  readonly paragraphId: string
  readonly cursor: Readonly<CParagraphCursor>
  readonly selection: Readonly<CParagraphSelection>
  readonly position: CParagraphContentPos
  readonly start: CParagraphContentPos
  readonly end: CParagraphContentPos
}

export function saveParagraphSelection(paragraph: CParagraph): CParagraphSelectionState {
  return {
    paragraphId: paragraph.id,
    cursor: Object.assign({}, paragraph.cursor),
    selection: Object.assign({}, paragraph.selection),
    position: getContentPos(paragraph),
    start: getContentPos(paragraph, 'selectionStart'),
    end: getContentPos(paragraph, 'selectionEnd'),
  }
}

export function restoreParagraphSelection(paragraph: CParagraph, state: CParagraphSelectionState): void {
  removeSelection(paragraph)
  setContentPos(paragraph, state.position, { isExact: true })
  if (state.selection.isUsed) setSelectionContentPos(paragraph, state.start, state.end)
  const { index } = paragraph.cursor
  const { start, end } = paragraph.selection
  Object.assign(paragraph.cursor, state.cursor, { index })
  Object.assign(paragraph.selection, state.selection, { start, end })
}

export { restoreParagraphSelection as setPositionState, saveParagraphSelection as getPositionState }

/**
 * Returns the cursor and selection as the history stores them: a list with one entry for each level, here only for the
 * paragraph.
 */
export function getDocSelectionState(paragraph: CParagraph): readonly CParagraphSelectionState[] {
  return [saveParagraphSelection(paragraph)]
}

export function setDocSelectionState(
  paragraph: CParagraph,
  states: readonly CParagraphSelectionState[],
  index: number,
): void {
  const state = states[index]
  if (state) restoreParagraphSelection(paragraph, state)
}

/**
 * Moves the cursor along a path through the document. The index at `level` refers to this paragraph. With `edge`, the
 * cursor moves to the paragraph's first or last place.
 */
export function setContentPosFromDocPos(paragraph: CParagraph, path: DocPos, level: number, edge?: DocPosEdge): void {
  const { content, cursor } = paragraph
  const entry = path[level]
  const last = content.length - 1
  if (!edge && entry?.object !== paragraph) return
  let index = edge === 'start' ? 0 : edge === 'end' ? last : (entry?.position ?? 0)
  let itemEdge = edge
  if (!edge && entry?.isRemoved) itemEdge = index > last ? 'end' : 'start'
  if (index >= last && last > 0) {
    index = last - 1
    itemEdge = 'end'
  }
  cursor.index = Math.max(0, Math.min(index, last))
  const item = content[cursor.index]
  if (itemEdge === 'start') item?.moveCursorToStart()
  else if (itemEdge === 'end') item?.moveCursorToEnd()
  else if (item) followIntoItem(item, path, level + 1)
  correctCursorPos(paragraph)
}

/**
 * Moves the cursor along a path inside the item. Returns false if the item isn't a container and the path doesn't lead
 * into it.
 */
export function followIntoItem(item: ParagraphItem, path: DocPos, level: number): boolean {
  const inItem = path[level]
  if (item.setContentPosFromDocPos) item.setContentPosFromDocPos(path, level)
  else if (isTextRun(item) && inItem?.object === item) item.cursor = Math.min(inItem.position, item.lastPosition)
  else return false
  return true
}
