import type { Matrix2D } from '../../common/graphics/matrix-2d'
import {
  BlockElementType,
  DocPosType,
  type BlockElement,
  type CursorMove,
  type CursorPlace,
  type DocPos,
  type DocPosEdge,
  type PageRect,
  type TextHolder,
} from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { TextMove } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { getContentPos, getEndPos } from '../text/cursor/paragraph-selection'
import { cursorPlace, type TextPlace } from '../text/cursor/text-walk'
import type { CBlockContainer } from './block-container'
import {
  leaveMarkers,
  removeSelection,
  resetSelection,
  selectedDrawings,
  selectedRange,
  setSelectedRange,
  singleElement,
} from './container-selection'

/**
 * Computes where the cursor is shown, and remembers the place for moving up and down. Returns undefined if the cursor
 * is not on a page.
 */
export function refreshCursorPosition(container: CBlockContainer, { keepsX = false } = {}): CursorPlace | undefined {
  const { content, cursor } = container
  const drawings = selectedDrawings(container)
  if (!drawings && container.currentColumn > 0 && container.getHeaderFooterKind()) {
    container.currentColumn = 0
    container.viewPort?.setCaret(undefined)
    return undefined
  }
  const place = (drawings ?? content[cursor.index])?.refreshCursorPosition()
  if (place) {
    const column = container.columns.findIndex(candidate => candidate.page === place.page)
    container.currentColumn = Math.max(column, 0)
    cursor.x = place.x
    cursor.y = place.y
    if (!keepsX) cursor.keptX = place.x
  }
  return place
}

/** Shows the caret in the view with the container. */
export function showCursor(container: CBlockContainer): void {
  const { viewPort } = container
  const place = refreshCursorPosition(container, { keepsX: true })
  viewPort?.setCaret(place && caretAt(place), transformAtCursor(container))
}

export function caretAt({ x, y, height, page, isLeftOfText }: CursorPlace): PageRect {
  return { x, y, width: 0, height, page, isLeftOfText }
}

/**
 * Returns the transformation from the text with the cursor to the page. The text can be in a rotated cell, for example.
 */
export function transformAtCursor(container: CBlockContainer): Matrix2D | undefined {
  for (let inner: CBlockContainer | undefined = getCurrentContainer(container); inner; inner = inner.outerContainer) {
    if (inner.transform || inner === container) return inner.transform
  }
  return container.transform
}

/**
 * Selects the elements from `anchor` to `end`, and removes the selection of all others. The element at `anchor` keeps
 * its own selection.
 */
export function selectFrom(container: CBlockContainer, anchor: number, end: number): void {
  const { content, selection } = container
  const direction: Direction = anchor <= end ? 1 : -1
  if (selection.isUsed) {
    const [first, last] = selectedRange(container)
    for (let i = first; i <= last; i++) if (i !== anchor) content[i]?.removeSelection()
  }
  for (let i = anchor + direction; i !== end + direction && anchor !== end; i += direction) {
    content[i]?.selectAll(direction)
  }
  setSelectedRange(container, anchor, end)
}

export function moveCursorToStart(container: CBlockContainer, { extend = false }: CursorMove = {}): void {
  const { content, cursor, selection } = container
  if (extend) {
    if (selectedDrawings(container)) return
    leaveMarkers(container)
    const anchor = selection.isUsed ? selection.start : cursor.index
    selectFrom(container, anchor, 0)
    content[anchor]?.moveCursorToStart({ extend })
    settleSelection(container)
    return
  }
  removeSelection(container)
  cursor.type = DocPosType.Content
  cursor.index = 0
  resetSelection(container)
  content[0]?.moveCursorToStart()
}

export function moveCursorToEnd(
  container: CBlockContainer,
  { extend = false, selectFromEnd = false }: CursorMove & { readonly selectFromEnd?: boolean } = {},
): void {
  const { content, cursor, selection } = container
  const last = content.length - 1
  if (extend) {
    if (selectedDrawings(container)) return
    leaveMarkers(container)
    const anchor = selection.isUsed ? selection.start : cursor.index
    selectFrom(container, anchor, last)
    content[anchor]?.moveCursorToEnd({ extend })
    settleSelection(container)
    return
  }
  removeSelection(container)
  cursor.type = DocPosType.Content
  resetSelection(container)
  cursor.index = last
  content[last]?.moveCursorToEnd({ selectFromEnd })
  if (selectFromEnd) setSelectedRange(container, last, last)
}

/** Moves the cursor to the left. Returns false if the move continues outside the container. */
export function moveCursorLeft(container: CBlockContainer, move: TextMove = {}): boolean {
  return moveCursor(container, -1, move)
}

/** Moves the cursor to the right. Returns false if the move continues outside the container. */
export function moveCursorRight(container: CBlockContainer, move: TextMove = {}): boolean {
  return moveCursor(container, 1, move)
}

function moveCursor(container: CBlockContainer, direction: Direction, move: TextMove): boolean {
  if (leaveMarkers(container) && !move.extend) return true
  const step = (holder: TextHolder): boolean =>
    direction < 0 ? holder.moveCursorLeft(move) : holder.moveCursorRight(move)
  return stepCursor(container, direction, step, {
    extend: move.extend === true,
    enter(element, isShrinking) {
      if (!move.extend) enterAtEdge(element, direction)
      // If the selection has just shrunk by a whole table, the step is complete.
      else if (!isShrinking || isParagraph(direction < 0 ? element.next : element.previous)) step(element)
    },
  })
}

function enterAtEdge(element: BlockElement, direction: Direction): void {
  if (direction < 0) element.moveCursorToEnd()
  else element.moveCursorToStart()
}

/**
 * Called when the cursor or the moving end of the selection enters an element. `isShrinking` is true if the move makes
 * the selection smaller.
 */
type EnterElement = (element: BlockElement, isShrinking?: boolean) => void

/**
 * Moves the cursor one step in its element, or into the next element if the step continues there. Returns false at the
 * edge of the text.
 */
export function stepCursor(
  container: CBlockContainer,
  direction: Direction,
  step: (holder: TextHolder) => boolean,
  { extend, enter }: { readonly extend: boolean; readonly enter: EnterElement },
): boolean {
  const drawings = selectedDrawings(container)
  if (drawings) return step(drawings)
  if (extend) return extendSelection(container, direction, step, enter)
  const { content, cursor } = container
  collapseSelection(container, direction)
  const element = content[cursor.index]
  if (!element || step(element)) return true
  const next = content[cursor.index + direction]
  if (!next) return false
  element.removeSelection()
  cursor.index += direction
  enter(next)
  return true
}

/** Removes the selection, except in the element on the given side, which collapses its selection itself. */
export function collapseSelection(container: CBlockContainer, direction: Direction): void {
  const { content, cursor, selection } = container
  if (!selection.isUsed) return
  const [first, last] = selectedRange(container)
  const cursorIndex = direction < 0 ? first : last
  for (let i = first; i <= last; i++) if (i !== cursorIndex) content[i]?.removeSelection()
  resetSelection(container, cursorIndex)
  cursor.index = cursorIndex
}

function extendSelection(
  container: CBlockContainer,
  direction: Direction,
  step: (holder: TextHolder) => boolean,
  enter: EnterElement,
): boolean {
  const { content, cursor, selection } = container
  if (!selection.isUsed) setSelectedRange(container, cursor.index, cursor.index)
  const element = content[selection.end]
  if (!element) return false
  const beginsBehindMark = isParagraph(element) && isSelectedFromBehindMark(element)
  const hasMoved = step(element)
  const next = content[selection.end + direction]
  if (!hasMoved && next) {
    const isShrinking = direction > 0 ? selection.end < selection.start : selection.end > selection.start
    if (isShrinking) {
      element.removeSelection()
    } else {
      // The selection begins at the border between both elements, so it contains nothing of this one.
      if (element.isSelectionEmpty()) {
        element.removeSelection()
        selection.start = selection.end + direction
      }
      if (direction > 0) next.moveCursorToStart()
      else next.moveCursorToEnd({ selectFromEnd: true })
    }
    selection.end += direction
    enter(next, isShrinking)
  }
  settleSelection(container, { beginsBehindMark: beginsBehindMark && hasMoved })
  return hasMoved || next !== undefined
}

/**
 * Removes elements without selected text from the moving end of the selection. If nothing remains, the selection ends
 * where it began. With `beginsBehindMark`, that is the start of the next element.
 */
export function settleSelection(container: CBlockContainer, { beginsBehindMark = false } = {}): void {
  const { content, cursor, selection } = container
  if (!selection.isUsed) return
  while (selection.end !== selection.start && content[selection.end]?.isSelectionEmpty() !== false) {
    content[selection.end]?.removeSelection()
    selection.end += selection.end < selection.start ? 1 : -1
  }
  cursor.index = selection.end
  const element = content[selection.end]
  if (selection.start !== selection.end || element?.isSelectionEmpty() === false) return
  element?.removeSelection()
  resetSelection(container, cursor.index)
  const next = content[cursor.index + 1]
  if (beginsBehindMark && next) moveCursorToElement(container, next, 'start')
}

function isSelectedFromBehindMark(paragraph: CParagraph): boolean {
  return paragraph.selection.isUsed && getContentPos(paragraph, 'selectionStart').compare(getEndPos(paragraph)) > 0
}

/** Whether the cursor is at the start of the text. With `isParagraphOnly`, the start of a table doesn't count. */
export function isCursorAtStart(container: CBlockContainer, { isParagraphOnly = false } = {}): boolean {
  if (selectedDrawings(container)) return false
  const { cursor, selection, content } = container
  if (isParagraphOnly && singleElement(container)?.elementType === BlockElementType.Table) return false
  return !selection.isUsed && cursor.index === 0 && content[0]?.isCursorAtStart() === true
}

export function isCursorAtEnd(container: CBlockContainer): boolean {
  if (selectedDrawings(container)) return false
  const { cursor, selection, content } = container
  const last = content.length - 1
  return !selection.isUsed && cursor.index === last && content[last]?.isCursorAtEnd() === true
}

/** Moves the cursor to a place in the document. `path[level]` is the part of the path for this container. */
export function setContentPosition(container: CBlockContainer, path: DocPos, level: number, edge?: DocPosEdge): void {
  const { content, cursor } = container
  const entry = path[level]
  if (content.length === 0 || (!edge && entry?.object !== container)) return
  let index = edge === 'start' ? 0 : edge === 'end' ? content.length - 1 : (entry?.position ?? 0)
  let inside = edge
  if (!edge && entry?.isRemoved) {
    // The element that is here now begins where the removed one was.
    if (index < content.length) inside = 'start'
    else if (index > 0) {
      index--
      inside = 'end'
    } else return
  }
  cursor.index = Math.max(0, Math.min(index, content.length - 1))
  content[cursor.index]?.setContentPosition(path, level + 1, inside)
}

/** Which paragraph to return if several are selected. */
interface ParagraphChoice {
  /** Whether to return the paragraph with the cursor, regardless of the selection. */
  readonly ignoresSelection?: boolean
  /** Which end of the selection to use. By default, the one where the selection began. */
  readonly inSelection?: 'first' | 'last'
}

export function getCurrentParagraph(container: CBlockContainer, choice: ParagraphChoice = {}): CParagraph | undefined {
  const { content, cursor, selection } = container
  const drawings = selectedDrawings(container)
  const isSelected = selection.isUsed && !choice.ignoresSelection
  const { inSelection: edge } = choice
  if (edge && (drawings ? drawings.isEditingText() : isSelected)) {
    // If cells are selected, the cursor can be in any of them.
    const selected: CParagraph[] = []
    const holder = drawings ?? content[selectedRange(container)[edge === 'first' ? 0 : 1]]
    holder?.visitTargets(paragraph => selected.push(paragraph))
    return selected.at(edge === 'first' ? 0 : -1)
  }
  const found = (drawings ?? content[isSelected ? selection.start : cursor.index])?.getCurrentParagraph()
  return isParagraph(found) ? found : undefined
}

/** Returns the place of the cursor in a text, or undefined if it is not at any text. */
export function cursorPlaceIn(container: CBlockContainer): TextPlace | undefined {
  const paragraph = getCurrentParagraph(container)
  return paragraph && cursorPlace(paragraph)
}

/** Returns the innermost container with the cursor: this one, or that of a table cell or drawing in it. */
export function getCurrentContainer(container: CBlockContainer): CBlockContainer {
  const drawings = selectedDrawings(container)
  return (drawings ?? singleElement(container))?.getCurrentContainer() ?? container
}

/**
 * Moves the cursor into an element of this container: to the given edge, or to the place that the element has stored.
 */
export function moveCursorToElement(container: CBlockContainer, element: BlockElement, edge?: DocPosEdge): void {
  removeSelection(container)
  resetSelection(container, element.index)
  container.cursor.type = DocPosType.Content
  container.cursor.index = element.index
  if (edge === 'start') element.moveCursorToStart()
  else if (edge === 'end') element.moveCursorToEnd()
}
