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

/** How the cursor moves inside a paragraph. */
export interface TextMove extends CursorMove {
  readonly byWord?: boolean
  /** To the edge of the paragraph. */
  readonly byParagraph?: boolean
}

/** False when the cursor stands at the paragraph's start: the move goes on in the element before. */
export function moveCursorLeft(paragraph: CParagraph, move: TextMove = {}): boolean {
  return moveCursor(paragraph, -1, move)
}

/** False when the cursor stands at the paragraph's end. */
export function moveCursorRight(paragraph: CParagraph, move: TextMove = {}): boolean {
  return moveCursor(paragraph, 1, move)
}

function moveCursor(paragraph: CParagraph, direction: Direction, move: TextMove): boolean {
  const { selection } = paragraph
  const { extend = false } = move
  if (selection.isUsed && !extend) return collapseSelection(paragraph, direction)
  const from = getContentPos(paragraph, selection.isUsed ? 'selectionEnd' : 'cursor')
  // One that reaches over several paragraphs goes on here, also when it holds nothing.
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
  const options = { mayPassEnd: extend, endsBehindWord: extend }
  return byWord ? getWordEndPos(paragraph, from, options) : getRightPos(paragraph, from, options)
}

/** The cursor goes to the side of the selection to which it moves. */
function collapseSelection(paragraph: CParagraph, direction: Direction): boolean {
  const { selection, content } = paragraph
  if (direction > 0 && isEndMarkSelected(paragraph)) {
    moveCursorToEndPos(paragraph)
    return false
  }
  const held = selection.start === selection.end ? content[selection.start] : undefined
  const { position: edge, line, range } = selectionEdge(paragraph, direction)
  removeSelection(paragraph)
  // Out of a control or the like, so that it does not take a second move.
  const beside = held?.isCursorStop ? findPlace(paragraph, edge, direction, {}) : undefined
  if (beside) setContentPos(paragraph, beside)
  else setContentPos(paragraph, edge, { line, range })
  refreshCursorPosition(paragraph)
  return true
}

/** The end of the selection that comes first in the text, or last, with the line in which it is shown. */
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

/** In the order of the text. A paragraph without a selection of its own counts as selected with the cell that it stands in. */
export function selectionEnds(paragraph: CParagraph): readonly [CParagraphContentPos, CParagraphContentPos] {
  if (!paragraph.selection.isUsed) return [getStartPos(paragraph), getEndPos(paragraph)]
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  return start.compare(end) > 0 ? [end, start] : [start, end]
}

/**
 * The selection reaches from where it began, or from the cursor, to the place, where the cursor goes. One that holds nothing
 * ends.
 */
export function selectTo(
  paragraph: CParagraph,
  place: CParagraphContentPos,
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
  setSelectionContentPos(paragraph, start, place)
  Object.assign(selection, { startLine, startRange, endLine: line, endRange: range })
  setContentPos(paragraph, place, { isExact: true, line, range })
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

/** A selection reaches behind the paragraph's mark. With `selectFromEnd`, one begins there that is still empty. */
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
