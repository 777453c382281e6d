import type { CursorMove } from '../block-element'
import type { Direction } from '../item-contract'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import type { CParagraphContentPos } from './content-pos'
import { refreshCursorPosition } from './cursor-point'
import {
  getContentPos,
  getEndPos,
  getStartPos,
  isCursorAtStart,
  isEndMarkSelected,
  isSelectionEmpty,
  removeSelection,
  setSelectionContentPos,
} from './paragraph-selection'
import { getLeftPos, getRightPos, getWordEndPos, getWordStartPos } from './position-search'

/** Options for a cursor move inside a paragraph. */
export interface TextMove extends CursorMove {
  readonly byWord?: boolean
  /** Whether to move to the edge of the paragraph. */
  readonly byParagraph?: boolean
}

/** Returns false if the cursor is at the paragraph's start. The move then continues in the previous element. */
export function moveCursorLeft(paragraph: CParagraph, move: TextMove = {}): boolean {
  return moveCursor(paragraph, -1, move)
}

/** Returns false if the cursor is at the paragraph's end. The move then continues in the next element. */
export function moveCursorRight(paragraph: CParagraph, move: TextMove = {}): boolean {
  return moveCursor(paragraph, 1, move)
}

function moveCursor(paragraph: CParagraph, direction: Direction, move: TextMove): boolean {
  const { selection } = paragraph
  const { extend = false } = move
  if (selection.isUsed && !extend) return collapseSelection(paragraph, direction)
  const from = getContentPos(paragraph, selection.isUsed ? 'selectionEnd' : 'cursor')
  // A selection over several paragraphs continues here, even if nothing in this one is selected.
  const staysEmpty = direction < 0 && paragraph.content.every(item => item.isSelectedAll()) && selection.isUsed
  const found = findPlace(paragraph, from, direction, move)
  if (!found) {
    if (extend && !selection.isUsed) removeSelection(paragraph)
    return false
  }
  if (extend) selectTo(paragraph, found, { staysEmpty })
  else setContentPos(paragraph, found)
  refreshCursorPosition(paragraph)
  return true
}

function findPlace(
  paragraph: CParagraph,
  from: CParagraphContentPos,
  direction: Direction,
  { extend = false, byWord = false, byParagraph = false }: TextMove,
): CParagraphContentPos | undefined {
  if (byParagraph) {
    if (direction < 0) return isCursorAtStart(paragraph, from) ? undefined : getStartPos(paragraph)
    const end = getEndPos(paragraph, { isBehindMark: extend })
    return from.compare(end) < 0 ? end : undefined
  }
  if (direction < 0) return byWord ? getWordStartPos(paragraph, from) : getLeftPos(paragraph, from)
  return (byWord ? getWordEndPos : getRightPos)(paragraph, from, { extend })
}

/** Removes the selection and puts the cursor at its edge in the direction of the move. */
function collapseSelection(paragraph: CParagraph, direction: Direction): boolean {
  const { selection, content } = paragraph
  if (direction > 0 && isEndMarkSelected(paragraph)) {
    moveCursorToEndPos(paragraph)
    return false
  }
  const selectedItem = selection.start === selection.end ? content[selection.start] : undefined
  const { position: edge, line, range } = selectionEdge(paragraph, direction)
  removeSelection(paragraph)
  // The cursor also leaves a content control or an equation, so that no second move is necessary.
  const beside = selectedItem?.isCursorStop ? findPlace(paragraph, edge, direction, {}) : undefined
  if (beside) setContentPos(paragraph, beside)
  else setContentPos(paragraph, edge, { line, range })
  refreshCursorPosition(paragraph)
  return true
}

/**
 * Returns the end of the selection that comes first in the text (-1) or last (1), with the line in which it is shown.
 */
export function selectionEdge(
  paragraph: CParagraph,
  direction: Direction,
): { readonly position: CParagraphContentPos; readonly line: number; readonly range: number } {
  const { startLine, startRange, endLine, endRange } = paragraph.selection
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  const isStart = start.compare(end) > 0 ? direction > 0 : direction < 0
  return isStart
    ? { position: start, line: startLine, range: startRange }
    : { position: end, line: endLine, range: endRange }
}

/**
 * Returns both ends of the selection in the order of the text. A paragraph without a selection of its own counts as
 * completely selected, as in a selected table cell.
 */
export function selectionEnds(paragraph: CParagraph): readonly [CParagraphContentPos, CParagraphContentPos] {
  if (!paragraph.selection.isUsed) return [getStartPos(paragraph), getEndPos(paragraph)]
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  return start.compare(end) > 0 ? [end, start] : [start, end]
}

/**
 * Extends the selection to `position` and moves the cursor there. A new selection begins at the cursor. The selection
 * is removed if it is empty, unless `staysEmpty` is set.
 */
export function selectTo(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  {
    line = -1,
    range = -1,
    staysEmpty = false,
  }: { readonly line?: number; readonly range?: number; readonly staysEmpty?: boolean } = {},
): void {
  const { selection, cursor } = paragraph
  const isUsed = selection.isUsed
  const start = getContentPos(paragraph, isUsed ? 'selectionStart' : 'cursor')
  const [startLine, startRange] = isUsed ? [selection.startLine, selection.startRange] : [cursor.line, cursor.range]
  setSelectionContentPos(paragraph, start, position)
  Object.assign(selection, { startLine, startRange, endLine: line, endRange: range })
  setContentPos(paragraph, position, { isExact: true, line, range })
  if (!staysEmpty && isSelectionEmpty(paragraph)) removeSelection(paragraph)
}

export function moveCursorToStartPos(paragraph: CParagraph, { extend = false }: CursorMove = {}): void {
  const start = getStartPos(paragraph)
  if (extend) selectTo(paragraph, start)
  else {
    removeSelection(paragraph)
    setContentPos(paragraph, start)
  }
}

/**
 * Moves the cursor to the end of the paragraph. An extended selection includes the paragraph's mark. With
 * `selectFromEnd`, an empty selection begins after the mark.
 */
export function moveCursorToEndPos(
  paragraph: CParagraph,
  { extend = false, selectFromEnd = false }: CursorMove & { readonly selectFromEnd?: boolean } = {},
): void {
  const { selection } = paragraph
  const behindMark = getEndPos(paragraph, { isBehindMark: true })
  if (extend) {
    const from = selection.isUsed
      ? getContentPos(paragraph, 'selectionStart')
      : selectFromEnd
        ? behindMark
        : getContentPos(paragraph)
    setSelectionContentPos(paragraph, from, behindMark)
    setContentPos(paragraph, behindMark, { isExact: true })
    return
  }
  removeSelection(paragraph)
  setContentPos(paragraph, getEndPos(paragraph))
  if (selectFromEnd) setSelectionContentPos(paragraph, behindMark, behindMark)
}
