import type {
  BlockElement,
  CursorMove,
  CursorPlace,
  DocPosEdge,
  SelectionBounds,
  SelectionTarget,
} from '../block-element'
import { registerBlockMembers, type BlockMethods } from '../block-members'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { moveCursorToEndPos, moveCursorToStartPos } from './cursor-moves'
import { CParagraph } from './paragraph'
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
} from './paragraph-selection'
import { setContentPosFromDocPos } from './selection-states'

/** What containers ask of a paragraph. Whoever holds paragraphs imports this file. */
const paragraphMembers = {
  getPagesCount: (paragraph: CParagraph): number => paragraph.pages.length,
  drawPage: (_paragraph: CParagraph, _page: number, _renderer: RendererBase): void => {},
  drawSelectionOnPage: (_paragraph: CParagraph, _page: number, _target: SelectionTarget): void => {},

  refreshCursorPosition: (_paragraph: CParagraph): CursorPlace | undefined => undefined,
  isCursorAtStart: (paragraph: CParagraph): boolean => isCursorAtStart(paragraph),
  isCursorAtEnd: (paragraph: CParagraph): boolean => isCursorAtEnd(paragraph),
  moveCursorToStart: moveCursorToStartPos,
  moveCursorToEnd: moveCursorToEndPos,
  moveCursorToStartOfLine: moveCursorToStartPos,
  moveCursorToEndOfLine: (paragraph: CParagraph, move?: CursorMove): void => moveCursorToEndPos(paragraph, move),
  moveCursorIntoFirstLine: (paragraph: CParagraph, _x: number, move?: CursorMove): void =>
    moveCursorToStartPos(paragraph, move),
  moveCursorIntoLastLine: (paragraph: CParagraph, _x: number, move?: CursorMove): void =>
    moveCursorToEndPos(paragraph, move),
  moveCursorToPoint: (paragraph: CParagraph, _x: number, _y: number, _page: number, move?: CursorMove): void =>
    moveCursorToEndPos(paragraph, move),
  setContentPosition: setContentPosFromDocPos,

  isSelectionUse,
  isSelectionEmpty: (paragraph: CParagraph): boolean => isSelectionEmpty(paragraph),
  selectAll,
  removeSelection,
  extendSelectionToEdge,
  isPointInSelection: (_paragraph: CParagraph, _x: number, _y: number, _page: number): boolean => false,
  getSelectionBounds: (_paragraph: CParagraph): SelectionBounds | undefined => undefined,

  getCurrentParagraph,
}

registerBlockMembers(CParagraph, paragraphMembers)
declare module './paragraph' {
  interface CParagraph extends BlockMethods<typeof paragraphMembers> {}
}

function extendSelectionToEdge(paragraph: CParagraph, end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void {
  const which = (asked: typeof end) =>
    paragraph.selection.isUsed ? getContentPos(paragraph, asked) : getContentPos(paragraph)
  const place = edge === 'start' ? getStartPos(paragraph) : getEndPos(paragraph, { isBehindMark: true })
  if (end === 'selectionStart') setSelectionContentPos(paragraph, place, which('selectionEnd'))
  else setSelectionContentPos(paragraph, which('selectionStart'), place)
}

function getCurrentParagraph(paragraph: CParagraph): BlockElement {
  return paragraph
}
