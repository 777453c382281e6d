import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { ItemParent, ParagraphItem } from '../item-contract'
import { CTextRun } from '../run/text-run'
import { CParagraphContentPos, isTextRun } from '../cursor/content-pos'
import type { ItemRow } from '../cursor/paragraph-positions'
import { fixedFormIn, getContentPos, keptInForm } from '../cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../cursor/text-walk'
import { propsForTextAt } from './neighbour-props'
import type { CParagraph } from './paragraph'
import { insertContentItem, isItemParent, removeContentItem, runsOf } from './paragraph-content'

/**
 * Corrects the content after a change from item `first` to item `last`. Afterwards, every item that is not a run has a
 * run on both sides, and empty runs and containers that are not needed are removed. An item with the cursor is kept,
 * unless it is a simple field. An item in which a place is held is kept too. With `keepsEmpty`, no item is removed.
 */
export function correctContent(
  paragraph: CParagraph,
  first = 0,
  last = paragraph.content.length - 1,
  { keepsEmpty = false } = {},
): void {
  const { content, cursor } = paragraph
  for (let index = Math.min(last + 1, content.length - 1); index >= Math.max(first - 1, 0); index--) {
    const item = content[index]
    if (!item) continue
    item.correctContent?.({ keepsEmpty })
    const isKept = keepsEmpty || (index === cursor.index && keepsCursor(item))
    if (!isKept && isSuperfluous(paragraph, index, item) && !isPlaceHeld(item)) removeContentItem(paragraph, index)
    else if (!isTextRun(item)) putBetweenRuns(paragraph, index)
  }
  const before = content.at(-2)
  if (!before || !isTextRun(before)) insertEmptyRun(paragraph, content.length - 1)
  correctCursorPos(paragraph)
}

/**
 * Whether an item with the cursor is kept even if it is empty. A simple field is not, because text that is typed into
 * its result would be lost in the next update.
 */
export function keepsCursor({ itemKind }: ParagraphItem): boolean {
  return itemKind !== 'simpleField'
}

/**
 * Inserts an empty run with the formatting of the text around it or, if there is no text, that of the paragraph mark.
 */
export function insertEmptyRun(paragraph: CParagraph, index: number): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = propsForTextAt(paragraph, index) ?? paragraph.markPr
  insertContentItem(paragraph, index, run)
  return run
}

function isSuperfluous({ content }: CParagraph, index: number, item: ParagraphItem): boolean {
  if (!item.isEmpty()) return false
  if (!isTextRun(item)) return item.canHoldCursor() && item.staysWhenEmpty !== true
  const next = content[index + 1]
  return index > 0 && index < content.length - 2 && next !== undefined && isTextRun(next)
}

/** Whether a place in the item's text is being tracked, for example by a `CParagraphNearPos`. */
export function isPlaceHeld(item: ParagraphItem): boolean {
  if (isTextRun(item)) return coEditing.positions.isHeld(item)
  return isItemParent(item) && [...runsOf(item)].some(run => coEditing.positions.isHeld(run))
}

function putBetweenRuns(paragraph: CParagraph, index: number): void {
  const { content } = paragraph
  const isRun = (item: ParagraphItem | undefined): boolean => item !== undefined && isTextRun(item)
  // The run with the end mark contains nothing else.
  if (!isRun(content[index + 1]) || index + 1 === content.length - 1) insertEmptyRun(paragraph, index + 1)
  if (!isRun(content[index - 1])) insertEmptyRun(paragraph, index)
}

/**
 * Moves the cursor into an item that can hold it. At the edge of a hyperlink, it is moved outside; in a paragraph with
 * a fixed form, it is moved into the form. Nothing changes while text is selected.
 */
export function correctCursorPos(paragraph: CParagraph): void {
  const { content, cursor, selection } = paragraph
  if (selection.isUsed || content.length === 0) return
  const form = fixedFormIn(paragraph)
  if (form >= 0) {
    if (cursor.index !== form) setContentPos(paragraph, getContentPos(paragraph), { isExact: true })
    return
  }
  correctItemCursor(paragraph)
  // Text can't be typed into the run with the end mark.
  const before = content[cursor.index - 1]
  if (cursor.index === content.length - 1 && before?.canHoldCursor()) {
    before.moveCursorToEnd()
    cursor.index--
  }
  content[cursor.index]?.correctCursorPos?.()
}

/**
 * Moves the cursor of a paragraph or a container into an item that can hold it. At the edge of a hyperlink, it is moved
 * outside.
 */
export function correctItemCursor({ content, cursor }: ItemRow): void {
  const canHold = (index: number): boolean => content[index]?.canHoldCursor() ?? false
  const leavesAtEdge = (index: number, isAtEdge: (item: ParagraphItem) => boolean): boolean => {
    const item = content[index]
    return item?.leavesCursorAtEdge === true && isAtEdge(item)
  }

  let index = Math.max(0, Math.min(cursor.index, content.length - 1))
  while (index > 0 && !canHold(index)) content[--index]?.moveCursorToEnd()
  while (index < content.length - 1 && !canHold(index)) content[++index]?.moveCursorToStart()
  while (leavesAtEdge(index, item => item.isCursorAtStart()) && canHold(index - 1)) content[--index]?.moveCursorToEnd()
  while (leavesAtEdge(index, item => item.isCursorAtEnd()) && canHold(index + 1)) content[++index]?.moveCursorToStart()
  cursor.index = index
}

/**
 * Moves the cursor to a position and corrects it, unless `isExact` is set. Indexes that are too large lead to the last
 * item.
 */
export function setContentPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  options: { readonly line?: number; readonly range?: number; readonly isExact?: boolean } = {},
): void {
  const { content, cursor } = paragraph
  const allowedPosition = keptInForm(paragraph, position)
  cursor.index = Math.max(0, Math.min(allowedPosition.get(0), content.length - 1))
  content[cursor.index]?.setContentPos(allowedPosition, 1)
  if (!options.isExact) correctCursorPos(paragraph)
  cursor.line = options.line ?? -1
  cursor.range = options.range ?? -1
}

/** Moves the cursor exactly to the place, even if it would normally be corrected. */
export function moveCursorTo(paragraph: CParagraph, place: TextPlace): void {
  const position = contentPosOf(place)
  if (position) setContentPos(paragraph, position, { isExact: true })
}

/**
 * Returns the position itself if it can hold the cursor, or else the nearest position that can. Positions before it are
 * preferred.
 */
export function correctPosToRun(paragraph: CParagraph, position: CParagraphContentPos): CParagraphContentPos {
  const path = new CParagraphContentPos()
  let parent: ItemParent = paragraph
  for (let level = 0; level <= position.depth; level++) {
    const index = position.get(level)
    const item = parent.content[index]
    if (!item?.canHoldCursor()) return nearestPlace(parent, path, index) ?? position
    if (!isItemParent(item)) break
    path.append(index)
    parent = item
  }
  return position
}

function nearestPlace(
  { content }: ItemParent,
  path: CParagraphContentPos,
  from: number,
): CParagraphContentPos | undefined {
  const canHold = (item: ParagraphItem): boolean => item.canHoldCursor()
  const before = content.slice(0, from).findLastIndex(canHold)
  const index = before >= 0 ? before : content.findIndex(canHold)
  const item = content[index]
  if (!item) return undefined
  const position = path.copy()
  position.append(index)
  if (before >= 0) item.getEndPos(position, position.depth + 1)
  else item.getStartPos(position, position.depth + 1)
  return position
}
