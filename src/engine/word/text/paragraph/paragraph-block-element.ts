/*
 * Gathers the cursor, selection and drawing functions for paragraphs in one table and registers it
 * on `CParagraph` together with the table of commands. Registration runs when the module is
 * loaded, while the module declaration at its end tells the compiler about the same members. Each
 * function takes the paragraph as its first argument and keeps its state there, so the table
 * itself holds none.
 */
import type { BlockElement, CursorMove, DocPosEdge, PageRect, SelectionTarget } from '../block-element'
import { registerBlockMembers, type BlockMethods } from '../block-members'
import { drawParagraphPart } from '../drawing/draw-paragraph'
import { moveCursorToEndPos, moveCursorToStartPos } from '../cursor/cursor-moves'
import { refreshCursorPosition } from '../cursor/cursor-point'
import {
  moveCursorIntoLine,
  moveCursorToEndOfLine,
  moveCursorToPoint,
  moveCursorToStartOfLine,
} from '../cursor/line-moves'
import {
  getContentPos,
  getEndPos,
  getStartPos,
  isCursorAtEnd,
  isCursorAtStart,
  isSelectionEmpty,
  isSelectionUse,
  removeSelection,
  selectAll,
  setSelectionContentPos,
} from '../cursor/paragraph-selection'
import { turnSelection } from '../cursor/pointer-places'
import { selectionBounds, selectionRects } from '../cursor/selection-shapes'
import { setContentPosFromDocPos } from '../cursor/selection-states'
import { CParagraph } from './paragraph'
import { paragraphCommands } from './paragraph-commands'

/**
 * Members of a paragraph that containers use. Code that works with paragraphs in containers has to import this file.
 */
const paragraphMembers = {
  getPartCount: (paragraph: CParagraph): number => paragraph.parts.length,
  drawPart: drawParagraphPart,
  drawSelectionOnPage,

  // The line is known if a move put the cursor there and nothing has changed since. The next move up or down then keeps
  // the column of the last one.
  refreshCursorPosition: (paragraph: CParagraph) =>
    refreshCursorPosition(paragraph, { keepsX: paragraph.cursor.line >= 0 }),
  // Passes on the paragraph alone, so further arguments of a caller never reach the imported
  // function. The same goes for the other wrappers of this form.
  isCursorAtStart: (paragraph: CParagraph): boolean => isCursorAtStart(paragraph),
  isCursorAtEnd: (paragraph: CParagraph): boolean => isCursorAtEnd(paragraph),
  moveCursorToStart: moveCursorToStartPos,
  moveCursorToEnd: moveCursorToEndPos,
  moveCursorToStartOfLine,
  moveCursorToEndOfLine,
  moveCursorIntoFirstLine: (paragraph: CParagraph, x: number, move?: CursorMove): void =>
    moveCursorIntoLine(paragraph, 'first', x, move),
  moveCursorIntoLastLine: (paragraph: CParagraph, x: number, move?: CursorMove): void =>
    moveCursorIntoLine(paragraph, 'last', x, move),
  moveCursorToPoint,
  setContentPosition: setContentPosFromDocPos,

  isSelectionUse,
  isSelectionEmpty: (paragraph: CParagraph): boolean => isSelectionEmpty(paragraph),
  selectAll,
  turnSelection,
  removeSelection,
  extendSelectionToEdge,
  isPointInSelection,
  getSelectionBounds: selectionBounds,

  getCurrentParagraph,
}

registerBlockMembers(CParagraph, paragraphMembers)
registerBlockMembers(CParagraph, paragraphCommands)
/**
 * This only affects types: it compiles even where the registration above hasn't run. Both
 * interfaces are derived from the tables, so a new entry there needs no change here.
 */
declare module './paragraph' {
  interface CParagraph extends BlockMethods<typeof paragraphMembers>, BlockMethods<typeof paragraphCommands> {}
}

function drawSelectionOnPage(paragraph: CParagraph, partIndex: number, target: SelectionTarget): void {
  for (const rect of selectionRects(paragraph, partIndex)) target.addSelectionRect(rect)
}

function isPointInSelection(paragraph: CParagraph, x: number, y: number, partIndex: number): boolean {
  // The left and top edges belong to a rectangle, the right and bottom ones don't. With x 10 and
  // width 5, a point at 10 is inside and one at 15 is not, so it counts only for a rectangle that
  // starts there.
  const holdsPoint = (rect: PageRect): boolean =>
    rect.x <= x && x < rect.x + rect.width && rect.y <= y && y < rect.y + rect.height
  return selectionRects(paragraph, partIndex).some(holdsPoint)
}

function extendSelectionToEdge(paragraph: CParagraph, end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void {
  // Without a selection, the cursor serves as the end that stays, so the selection grows from the
  // cursor.
  const positionOf = (which: typeof end) => getContentPos(paragraph, paragraph.selection.isUsed ? which : 'cursor')
  // The end edge is behind the paragraph mark, so extending to it takes in the mark as well.
  const edgePosition = edge === 'start' ? getStartPos(paragraph) : getEndPos(paragraph, { isBehindMark: true })
  // The two ends aren't put in order. Moving `selectionStart` to the end edge can leave it behind
  // `selectionEnd`.
  if (end === 'selectionStart') setSelectionContentPos(paragraph, edgePosition, positionOf('selectionEnd'))
  else setSelectionContentPos(paragraph, positionOf('selectionStart'), edgePosition)
}

function getCurrentParagraph(paragraph: CParagraph): BlockElement {
  return paragraph
}
