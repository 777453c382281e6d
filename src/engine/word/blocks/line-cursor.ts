import { DocPosType, type BlockElement, type CursorMove, type TextHolder } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { getContentPos, getEndPos } from '../text/cursor/paragraph-selection'
import type { CBlockContainer } from './block-container'
import { moveCursorLeft, moveCursorRight, refreshCursorPosition, settleSelection, stepCursor } from './container-cursor'
import {
  leaveMarkers,
  removeSelection,
  resetSelection,
  selectedDrawings,
  selectedRange,
  setSelectedRange,
} from './container-selection'

/** Moves the cursor one line up. Returns false in the first line, where the move continues outside the container. */
export function moveCursorUp(container: CBlockContainer, move: CursorMove = {}): boolean {
  return moveByLine(container, -1, move)
}

/** Moves the cursor one line down. Returns false in the last line, where the move continues outside the container. */
export function moveCursorDown(container: CBlockContainer, move: CursorMove = {}): boolean {
  return moveByLine(container, 1, move)
}

function moveByLine(container: CBlockContainer, direction: Direction, move: CursorMove): boolean {
  const step = (holder: TextHolder): boolean =>
    direction < 0 ? holder.moveCursorUp(move) : holder.moveCursorDown(move)
  if (leaveMarkers(container)) refreshCursorPosition(container)
  if (move.extend) goBehindMark(container)
  else if (leadsThroughSelection(container, direction)) {
    return direction < 0 ? moveCursorLeft(container) : moveCursorRight(container)
  }
  let x = aimOf(container)
  return stepCursor(
    container,
    direction,
    element => {
      const hasMoved = step(element)
      x = aimOf(container)
      return hasMoved
    },
    {
      extend: move.extend === true,
      enter(element, isShrinking) {
        if (direction < 0) {
          element.moveCursorIntoLastLine(x, move)
          if (move.extend && !isShrinking) selectMark(element, move)
          return
        }
        element.moveCursorIntoFirstLine(x, move)
        // After a table, the selection already reached this place, so the move goes one line further.
        if (move.extend && !isShrinking && !isParagraph(element.previous) && element.isSelectionEmpty()) step(element)
      },
    },
  )
}

/** Whether the move only collapses a selection of several elements, because its moving end is on the other side. */
function leadsThroughSelection(container: CBlockContainer, direction: Direction): boolean {
  const { isUsed, start, end } = container.selection
  return isUsed && !selectedDrawings(container) && (direction < 0 ? start < end : start > end)
}

/**
 * Selects the paragraph's mark if nothing is selected in the paragraph yet, so that the next step continues from there.
 */
function selectMark(element: BlockElement, move: CursorMove): void {
  if (!element.isSelectionEmpty()) return
  element.moveCursorToEnd({ selectFromEnd: true })
  element.moveCursorLeft(move)
}

/**
 * Moves a selection end that is after a paragraph's mark to the start of the next paragraph, where moves by lines
 * begin. An end that such a move has put beyond the end of a line stays in that line.
 */
function goBehindMark(container: CBlockContainer): void {
  const { content, selection } = container
  const [element, next] = [content[selection.end], content[selection.end + 1]]
  if (!selection.isUsed || selectedDrawings(container) || !isParagraph(element) || !isParagraph(next)) return
  const isInLine = element.selection.endLine >= 0
  if (isInLine || getContentPos(element, 'selectionEnd').compare(getEndPos(element)) <= 0) return
  next.moveCursorIntoFirstLine(aimOf(container))
  if (!next.isCursorAtStart()) {
    next.moveCursorToStart()
    next.refreshCursorPosition()
  }
  selection.end++
}

/** Returns the x, in mm, that the cursor keeps when it moves up and down. */
function aimOf({ content, cursor, selection }: CBlockContainer): number {
  const paragraph = content[selection.isUsed ? selection.end : cursor.index]?.getCurrentParagraph()
  return isParagraph(paragraph) ? paragraph.cursor.keptX : cursor.keptX
}

/**
 * Puts the cursor into the last line, at `x`, when it comes from below. With `extend`, the existing selection grows to
 * that place.
 */
export function moveCursorIntoLastLine(container: CBlockContainer, x: number, move: CursorMove = {}): void {
  moveIntoLine(container, 'last', x, move)
}

/**
 * Puts the cursor into the first line, at `x`, when it comes from above. With `extend`, the existing selection grows to
 * that place.
 */
export function moveCursorIntoFirstLine(container: CBlockContainer, x: number, move: CursorMove = {}): void {
  moveIntoLine(container, 'first', x, move)
}

function moveIntoLine(
  container: CBlockContainer,
  side: 'first' | 'last',
  x: number,
  { extend = false }: CursorMove,
): void {
  const { content, cursor, selection } = container
  const reached = side === 'first' ? 0 : content.length - 1
  const element = content[reached]
  if (!element) return
  const enter = (): void => {
    if (side === 'first') element.moveCursorIntoFirstLine(x, { extend })
    else element.moveCursorIntoLastLine(x, { extend })
  }
  cursor.keptX = x
  cursor.type = DocPosType.Content
  if (!extend) {
    removeSelection(container)
    resetSelection(container, reached)
    cursor.index = reached
    enter()
    return
  }
  if (!selection.isUsed) {
    if (side === 'first') element.moveCursorToStart()
    else element.moveCursorToEnd({ selectFromEnd: true })
    setSelectedRange(container, reached, reached)
    enter()
    settleSelection(container)
    return
  }
  // Only the element where the selection began keeps its selected part.
  const anchor = selection.start
  const [first, last] = selectedRange(container)
  for (let i = first; i <= last; i++) if (i !== anchor) content[i]?.removeSelection()
  if (anchor !== reached) {
    const direction: Direction = side === 'first' ? -1 : 1
    if (side === 'first') content[anchor]?.moveCursorToStart({ extend })
    else content[anchor]?.moveCursorToEnd({ extend })
    for (let i = anchor + direction; i !== reached + direction; i += direction) content[i]?.selectAll(direction)
  }
  enter()
  setSelectedRange(container, anchor, reached)
  settleSelection(container)
}

export function moveCursorToStartOfLine(container: CBlockContainer, move: CursorMove = {}): void {
  moveToLineEdge(container, 'start', move)
}

export function moveCursorToEndOfLine(container: CBlockContainer, move: CursorMove = {}): void {
  moveToLineEdge(container, 'end', move)
}

function moveToLineEdge(container: CBlockContainer, edge: 'start' | 'end', { extend = false }: CursorMove): void {
  const { content, cursor, selection } = container
  const toEdge = (
    holder: Pick<BlockElement, 'moveCursorToStartOfLine' | 'moveCursorToEndOfLine'> | undefined,
  ): void => {
    if (edge === 'start') holder?.moveCursorToStartOfLine({ extend })
    else holder?.moveCursorToEndOfLine({ extend })
  }
  const drawings = selectedDrawings(container)
  if (drawings) {
    toEdge(drawings)
    return
  }
  leaveMarkers(container)
  if (extend) {
    if (!selection.isUsed) setSelectedRange(container, cursor.index, cursor.index)
    goBehindMark(container)
    toEdge(content[selection.end])
    settleSelection(container)
    return
  }
  if (selection.isUsed) {
    const [first, last] = selectedRange(container)
    const cursorIndex = edge === 'start' ? first : last
    for (let i = first; i <= last; i++) if (i !== cursorIndex) content[i]?.removeSelection()
    cursor.index = cursorIndex
    resetSelection(container, cursorIndex)
  }
  toEdge(content[cursor.index])
}
