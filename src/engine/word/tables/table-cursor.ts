/*
 * Moves the cursor and the selection through a table, which is in one of two states. While
 * `selection.isOfCells` is false, the cursor is in the text of `currentCell`, and calls are passed
 * on to the content of that cell. While it is true, the cells between `selection.start` and
 * `selection.end` are selected, and the table answers by itself. A step tries the text first and
 * goes to another cell only when the text is at its edge; false tells the caller that the table's
 * edge is reached too. If the selection comes from outside the table, it grows by whole rows.
 */
import * as cursor from '../blocks/container-cursor'
import type { CBlockContainer } from '../blocks/block-container'
import { drawSelectionInColumn as drawTextSelection } from '../blocks/container-drawing'
import { isPointInSelection as isPointInText } from '../blocks/container-hit-tests'
import * as selected from '../blocks/container-selection'
import { getSelectionState as getTextState, setSelectionState as setTextState } from '../blocks/container-states'
import * as lines from '../blocks/line-cursor'
import { moveCursorToPoint as moveInText, turnSelection } from '../blocks/pointer-selection'
import type {
  BlockElement,
  CursorMove,
  CursorPlace,
  DocPos,
  DocPosEdge,
  SelectionBounds,
  SelectionState,
  SelectionTarget,
} from '../text/block-element'
import type { Direction } from '../text/item-contract'
import type { TextMove } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { textColumn } from './cell-layout'
import {
  targetsWholeCells,
  cellAt,
  cellInRowAt,
  enterCell,
  forEachTargetText,
  targetCells,
  placeOf,
  resetCells,
  restoreCells,
  selectCellRange,
  selectRows,
} from './selected-cells'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { boxInPart, getBorderAtPoint, getCellAtPoint } from './table-hit-tests'
import { cellFrom, cellOver, ownCells, startOf } from './table-structure'

/** Methods for the cursor and selection of tables. Those that concern text are passed on to the current cell. */
export const cursorMembers = {
  getCurrentContainer: (table: Table): CBlockContainer | undefined =>
    table.currentCell && cursor.getCurrentContainer(table.currentCell.content),
  getCurrentParagraph,
  visitTargets(table: Table, visit: (paragraph: CParagraph) => void): void {
    forEachTargetText(table, content => selected.visitTargets(content, visit))
  },

  refreshCursorPosition: (table: Table): CursorPlace | undefined =>
    table.currentCell && cursor.refreshCursorPosition(table.currentCell.content, { keepsX: true }),
  isCursorAtStart: (table: Table): boolean => isCursorAt(table, 0, cursor.isCursorAtStart),
  isCursorAtEnd: (table: Table): boolean => isCursorAt(table, -1, cursor.isCursorAtEnd),
  moveCursorToStart(table: Table, { extend = false }: CursorMove = {}): void {
    // Extending leaves the text and takes whole rows: with the cursor in row 3, rows 3 to 0 are
    // selected, and row 3 stays the anchor.
    if (extend) selectRows(table, anchorRow(table), 0)
    else moveInto(table, table.rows[0]?.cells[0], cursor.moveCursorToStart)
  },
  moveCursorToEnd(
    table: Table,
    { extend = false, selectFromEnd = false }: CursorMove & { selectFromEnd?: boolean } = {},
  ): void {
    if (extend) selectRows(table, anchorRow(table), table.rows.length - 1)
    else moveInto(table, ownCells(table).at(-1), content => cursor.moveCursorToEnd(content, { selectFromEnd }))
  },
  moveCursorLeft: (table: Table, move: TextMove = {}): boolean =>
    step(table, -1, move, false, content => cursor.moveCursorLeft(content, move)),
  moveCursorRight: (table: Table, move: TextMove = {}): boolean =>
    step(table, 1, move, false, content => cursor.moveCursorRight(content, move)),
  moveCursorUp: (table: Table, move: CursorMove = {}): boolean =>
    step(table, -1, move, true, content => lines.moveCursorUp(content, move)),
  moveCursorDown: (table: Table, move: CursorMove = {}): boolean =>
    step(table, 1, move, true, content => lines.moveCursorDown(content, move)),
  moveCursorToStartOfLine(table: Table, move?: CursorMove): void {
    if (table.currentCell) lines.moveCursorToStartOfLine(table.currentCell.content, move)
  },
  moveCursorToEndOfLine(table: Table, move?: CursorMove): void {
    if (table.currentCell) lines.moveCursorToEndOfLine(table.currentCell.content, move)
  },
  moveCursorIntoFirstLine(table: Table, x: number, move: CursorMove = {}): void {
    enterFrom(table, 0, x, move, lines.moveCursorIntoFirstLine)
  },
  moveCursorIntoLastLine(table: Table, x: number, move: CursorMove = {}): void {
    enterFrom(table, table.rows.length - 1, x, move, lines.moveCursorIntoLastLine)
  },
  moveCursorToPoint,
  setContentPosition,

  isSelectionUse: (table: Table): boolean =>
    table.selection.isOfCells ||
    (table.currentCell !== undefined && selected.isSelectionUse(table.currentCell.content)),
  // Selected cells count as a selection even if they hold no text. Otherwise the text of the
  // current cell decides, and without a current cell there is nothing selected.
  isSelectionEmpty: (table: Table): boolean =>
    !targetsWholeCells(table) && (!table.currentCell || selected.isSelectionEmpty(table.currentCell.content)),
  // Selecting all text in the only cell of a table is not enough: unless `applyToAll` is set, the
  // selection must be one of cells.
  isSelectedAll: (table: Table): boolean =>
    table.applyToAll || (table.selection.isOfCells && table.selection.cells.length === ownCells(table).length),
  // The direction decides which end is the anchor. With three rows, 1 selects from row 0 to row 2,
  // and -1 from row 2 to row 0, so that further extending moves the other end.
  selectAll(table: Table, direction: Direction): void {
    const last = table.rows.length - 1
    selectRows(table, direction > 0 ? 0 : last, direction > 0 ? last : 0, direction)
  },
  // For cells, only the two ends are swapped and the set of cells stays the same. For text, the
  // call goes to the imported function of the same name, not back to this method.
  turnSelection(table: Table): void {
    const { selection, currentCell } = table
    const { start, end, cells, isOfCells } = selection
    if (isOfCells) restoreCells(table, { isOfCells, cells, start: end, end: start })
    else if (currentCell) turnSelection(currentCell.content)
  },
  removeSelection,
  // Whichever end is named, the row where the selection began stays, and the rows up to the given
  // edge are selected.
  extendSelectionToEdge(table: Table, _end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void {
    selectRows(table, anchorRow(table), edge === 'start' ? 0 : table.rows.length - 1)
  },
  isPointInSelection,
  getSelectionBounds,
  getSelectionState,
  setSelectionState,
  drawSelectionOnPage,
}

/** Returns the index of the row in which the selection began, or of the one with the cursor. */
function anchorRow({ selection, currentCell }: Table): number {
  return selection.isOfCells ? selection.start.row : (currentCell?.row?.index ?? 0)
}

/**
 * `edge` is an index for `at`: 0 is the first cell and -1 the last. While cells are selected there
 * is no text cursor, so the answer is false.
 */
function isCursorAt(table: Table, edge: 0 | -1, test: (content: CBlockContainer) => boolean): boolean {
  const { selection, currentCell } = table
  return (
    !selection.isOfCells &&
    currentCell !== undefined &&
    ownCells(table).at(edge) === currentCell &&
    test(currentCell.content)
  )
}

/**
 * A cell that continues a merged one is replaced by the cell where the merge starts, since that
 * one holds the text. `enterCell` also ends a selection of cells, and `move` runs only if a cell
 * could be entered.
 */
function moveInto(table: Table, cell: CDocTableCell | undefined, move: (content: CBlockContainer) => void): void {
  const entered = enterCell(table, cell && startOf(cell))
  if (entered) move(entered.content)
}

/** Whether the selection continues outside the table, so that it consists of whole rows. */
function isEntered({ parent }: Table): boolean {
  const outer = containerOf(parent)
  // The ends are positions in the outer container. If they are equal, the selection lies within
  // one element there, which can be this table, and the table handles it alone.
  return outer !== undefined && outer.selection.isUsed && outer.selection.start !== outer.selection.end
}

/** Moves the cursor in its text, or from there into the next cell. Returns false at the table's edge. */
function step(
  table: Table,
  direction: Direction,
  { extend = false }: CursorMove,
  isVertical: boolean,
  move: (content: CBlockContainer) => boolean,
): boolean {
  const { selection, currentCell } = table
  if (!currentCell) return false
  if (extend) return extendByStep(table, currentCell, direction, isVertical, move)
  // Without extending, a step only collapses the selected cells to the side it points to: to the
  // right or down, the cursor goes to the end of the last cell, not into the cell after it.
  if (selection.isOfCells) {
    const cells = targetCells(table)
    const edge = direction < 0 ? cells[0] : cells.at(-1)
    moveInto(table, edge, direction < 0 ? cursor.moveCursorToStart : cursor.moveCursorToEnd)
    return true
  }
  if (move(currentCell.content)) return true
  // Taken from the cell that is left and handed to the next one, so that the cursor stays near the
  // same x when it moves through cells of different widths.
  const x = aimOf(currentCell)
  const next = isVertical ? cellBeyond(table, currentCell, direction, x) : neighbourOf(table, currentCell, direction)
  if (!next) return false
  // The next cell is entered from the side the cursor comes from: moving up begins in its last
  // line, moving left at its end.
  moveInto(table, next, content => {
    if (isVertical && direction < 0) lines.moveCursorIntoLastLine(content, x)
    else if (isVertical) lines.moveCursorIntoFirstLine(content, x)
    else if (direction < 0) cursor.moveCursorToEnd(content)
    else cursor.moveCursorToStart(content)
  })
  return true
}

/** Returns the x, in mm, that the cursor keeps when it moves up and down. */
function aimOf({ content }: CDocTableCell): number {
  return cursor.getCurrentParagraph(content)?.cursor.keptX ?? content.cursor.keptX
}

/**
 * Returns the next cell in reading order, or the previous one if `direction` is -1. Cells that continue a merged cell
 * are skipped.
 */
function neighbourOf(table: Table, cell: CDocTableCell, direction: Direction): CDocTableCell | undefined {
  const { rows } = table
  ownCells(table)
  let { row, index } = { row: cell.row!.index, index: cell.index + direction }
  for (;;) {
    // From index 2 in a row of three cells, a step forward gives index 3, finds no cell and goes
    // on at index 0 of the next row. Backwards, index -1 leads to the last cell of the row above.
    // A row without cells is passed over in the same way, and the loop ends when no row is left.
    const next = rows[row]?.cells[index]
    if (next && !next.start) return next
    if (next) index += direction
    else {
      row += direction
      if (!rows[row]) return undefined
      index = direction > 0 ? 0 : rows[row]!.cells.length - 1
    }
  }
}

/** Returns the cell above or below at `x`, in mm on the page. */
function cellBeyond(table: Table, cell: CDocTableCell, direction: Direction, x: number): CDocTableCell | undefined {
  // A merged cell is left below its last row: one that covers rows 1 to 3 leads down to row 4, but
  // up to row 0.
  const row = direction < 0 ? cell.row!.index - 1 : cell.lastRow + 1
  if (!table.rows[row]) return undefined
  const part = table.layout.parts[0]
  // Rotated text has no horizontal position on the page.
  const found = part && !cell.content.transform ? cellInRowAt(table, row, x - part.x) : undefined
  // If no cell is found by position, the one over the same column is taken, and then the first of
  // the row. The result can be inside a merged cell, so its start is returned.
  const next = found ?? cellOver(table.rows[row], cell.column) ?? table.rows[row]?.cells[0]
  return next && startOf(next)
}

function extendByStep(
  table: Table,
  current: CDocTableCell,
  direction: Direction,
  isVertical: boolean,
  move: (content: CBlockContainer) => boolean,
): boolean {
  const { selection, rows } = table
  const isFromOutside = isEntered(table)
  // Text grows within its cell first. This is skipped when cells are already selected or the
  // selection comes from outside, because then single characters no longer count.
  if (!selection.isOfCells && !isFromOutside && move(current.content)) return true
  const last = rows.length - 1
  if (isFromOutside) {
    // The first step from outside takes just the row with the cursor, and later ones move the end
    // row. In a table of three rows with the end in row 2, a step down gives 3: the selected rows
    // stay as they are, and false lets the selection go on outside.
    const next = selection.isOfCells ? selection.end.row + direction : anchorRow(table)
    const isInside = next >= 0 && next <= last
    selectRows(table, anchorRow(table), isInside ? next : selection.isOfCells ? selection.end.row : anchorRow(table))
    return isInside
  }
  const start = selection.isOfCells ? selection.start : placeOf(current)
  const end = selection.isOfCells ? (cellAt(table, selection.end) ?? current) : current
  // Downwards, the search starts below the whole merged cell, not below the row of `end`.
  // Sideways, it is simply the next cell of the same row, even if that continues a merged one.
  const next = isVertical
    ? cellFromOrOver(table, direction < 0 ? end.row!.index - 1 : startOf(end).lastRow + 1, end.column)
    : end.row?.cells[end.index + direction]
  if (next) {
    selectCellRange(table, start, placeOf(next))
    return true
  }
  // Reached when there is no cell in that direction. Sideways, the selection turns into whole rows
  // and includes the neighbouring row. Up or down, or past the first or last row, it is filled up
  // to the table's edge, and false is returned.
  const row = end.row!.index + (isVertical ? 0 : direction)
  if (!isVertical && row >= 0 && row <= last) {
    selectRows(table, start.row, row)
    return true
  }
  selectRows(table, start.row, direction < 0 ? 0 : last, direction)
  return false
}

function cellFromOrOver({ rows }: Table, row: number, column: number): CDocTableCell | undefined {
  // The last cell serves rows that end before this column. The result is undefined only if the row
  // does not exist or has no cells.
  return cellFrom(rows[row], column) ?? cellOver(rows[row], column) ?? rows[row]?.cells.at(-1)
}

function enterFrom(
  table: Table,
  row: number,
  x: number,
  { extend = false }: CursorMove,
  enter: (content: CBlockContainer, x: number) => void,
): void {
  if (extend) {
    // When cells are already selected, their anchor row is kept. Otherwise the selection has just
    // come in from outside and begins with this row alone.
    selectRows(table, table.selection.isOfCells ? table.selection.start.row : row, row)
    return
  }
  // `x` is measured on the page, but the cell is looked up relative to the table, so the left edge
  // of the part is subtracted: the first part for row 0, else the last. The text itself gets the
  // page value.
  const cell = cellInRowAt(table, row, x - (table.layout.parts.at(row === 0 ? 0 : -1)?.x ?? 0))
  moveInto(table, cell, content => enter(content, x))
}

function moveCursorToPoint(
  table: Table,
  x: number,
  y: number,
  partIndex: number,
  { extend = false }: CursorMove = {},
): void {
  const place = getCellAtPoint(table, x, y, partIndex)
  const cell = cellAt(table, place)
  if (!cell) return
  const { selection, currentCell } = table
  const start = selection.isOfCells ? selection.start : currentCell && placeOf(currentCell)
  // Text is selected while the pointer stays in the cell where the selection began. Once it is in
  // another cell, the selection is one of cells, and if it continues outside the table, one of
  // rows, even within the first cell.
  const isInText = !extend || (start && cellAt(table, start) === cell && !isEntered(table))
  if (extend && start && isEntered(table)) {
    selectRows(table, start.row, place.row)
    return
  }
  if (!isInText && start) {
    selectCellRange(table, start, place)
    return
  }
  // The pointer is back in the cell that was pressed, so text is selected again.
  if (currentCell !== cell || selection.isOfCells) enterCell(table, cell)
  moveInText(cell.content, x, y, textColumn(cell, partIndex), { extend })
}

function getCurrentParagraph({ currentCell }: Table): BlockElement | undefined {
  return currentCell && cursor.getCurrentParagraph(currentCell.content)
}

/**
 * Moves the cursor to a path in the document. Two entries of the path belong to a table: the first one gives the row,
 * the second one the cell in that row.
 */
function setContentPosition(table: Table, path: DocPos, level: number, edge?: DocPosEdge): void {
  const { rows } = table
  const [ofTable, ofRow] = [path[level], path[level + 1]]
  // Without an edge, the path must lead through this very table; otherwise the cursor stays where
  // it is.
  if (rows.length === 0 || (!edge && ofTable?.object !== table)) return
  const row = findPlace(rows.length, edge, ofTable)
  const cells = row && rows[row.index]!.cells
  // An edge chosen for the row is carried on to the cell and its text. If the row lies after the
  // last one, the cursor therefore goes to the end of the last cell in the last row, whatever the
  // rest of the path says.
  const cell = row && cells && findPlace(cells.length, row.edge, ofRow)
  const entered = cell && enterCell(table, cells[cell.index])
  if (entered) cursor.setContentPosition(entered.content, path, level + 2, cell.edge)
}

function findPlace(
  count: number,
  edge: DocPosEdge | undefined,
  entry: DocPos[number] | undefined,
): { readonly index: number; readonly edge: DocPosEdge | undefined } | undefined {
  // With a count of 3, position 5 gives index 2 at its end and -1 gives index 0 at its start.
  // Position 1 gives index 1, with no edge if the element still exists, so that the deeper entries
  // of the path are followed, or with its start if it was removed.
  if (edge || !entry) return { index: edge === 'end' ? count - 1 : 0, edge: edge ?? 'start' }
  const { position, isRemoved } = entry
  if (position >= count) return { index: count - 1, edge: 'end' }
  if (position < 0) return { index: 0, edge: 'start' }
  return { index: position, edge: isRemoved ? 'start' : undefined }
}

function removeSelection(table: Table): void {
  const { selection, currentCell } = table
  if (selection.isOfCells) {
    // The cursor stays where the selection ended, not where it began. If that cell no longer
    // exists, the first cell of its row is used, or else the first of the table. `resetCells`
    // comes last, since `selection.end` is still needed here.
    const last = cellAt(table, selection.end)
    table.currentCell = last ? startOf(last) : (table.rows[selection.end.row]?.cells[0] ?? table.rows[0]?.cells[0])
  } else if (currentCell) selected.removeSelection(currentCell.content)
  resetCells(table)
}

function isPointInSelection(table: Table, x: number, y: number, partIndex: number): boolean {
  if (!table.layout.parts[partIndex]) return false
  // A point in the zone of a border is not in the selection, even if the cells on both sides of it
  // are selected.
  const { isRowZone, isColumnZone, isCellZone } = getBorderAtPoint(table, x, y, partIndex)
  if (isRowZone || isColumnZone || isCellZone) return false
  const cell = cellAt(table, getCellAtPoint(table, x, y, partIndex))
  if (!cell) return false
  if (targetsWholeCells(table)) return targetCells(table).includes(cell)
  return cell === table.currentCell && isPointInText(cell.content, x, y, textColumn(cell, partIndex))
}

function getSelectionBounds(table: Table): SelectionBounds | undefined {
  const { selection, currentCell, layout } = table
  if (!selection.isOfCells) return currentCell && selected.getSelectionBounds(currentCell.content)
  const cells = targetCells(table)
  const [first, last] = [cells[0], cells.at(-1)]
  const boxOf = (cell: CDocTableCell | undefined, isEnd: boolean) => {
    const row = cell && (isEnd ? table.rows[cell.lastRow] : cell.row)
    // A row can be split over several parts. The start is taken from the first part of the row,
    // the end from the last: with `firstPart` 2 and three parts, the end is in part 4. A row
    // without parts counts as having one.
    const partIndex = row && row.firstPart + (isEnd ? Math.max(row.parts.length - 1, 0) : 0)
    const box = cell && partIndex !== undefined ? boxInPart(table, cell, partIndex) : undefined
    if (!box || partIndex === undefined) return { x: 0, y: 0, width: 0, height: 0, page: 0 }
    const { left, top, right, bottom } = box
    return { x: left, y: top, width: right - left, height: bottom - top, page: layout.parts[partIndex]!.page }
  }
  const { start, end } = selection
  // The two boxes follow the order of the cells in the table, so a selection made backwards can be
  // told only by this direction.
  const isBackwards = start.row > end.row || (start.row === end.row && start.cell > end.cell)
  return { start: boxOf(first, false), end: boxOf(last, true), direction: isBackwards ? -1 : 1 }
}

interface TableState {
  readonly tableId: string
  readonly current: CellPlace
  readonly selection: Readonly<Table['selection']>
}

/**
 * The table's own entry is recognised by the presence of `tableId`; the id is not compared, so the
 * state also fits a table with another one.
 */
function isTableState(state: unknown): state is TableState {
  return typeof state === 'object' && state !== null && 'tableId' in state
}

function getSelectionState({ id: tableId, currentCell, selection }: Table): SelectionState {
  // The selection is copied into a new object, so that later assignments to the fields of the
  // table's selection do not alter the saved state.
  const ownState: TableState = {
    tableId,
    current: currentCell ? placeOf(currentCell) : { row: 0, cell: 0 },
    selection: Object.assign({}, selection),
  }
  // The table's entry follows those of its text. In nested tables, the outermost is therefore
  // last, and `setSelectionState` reads from the end and passes `index - 1` inwards.
  return [...(currentCell ? getTextState(currentCell.content) : []), ownState]
}

function setSelectionState(table: Table, state: SelectionState, index = state.length - 1): void {
  const ownState = state[index]
  if (!isTableState(ownState)) return
  removeSelection(table)
  const { current, selection } = ownState
  // The table may have become smaller since the state was saved. With row 5 saved and three rows
  // left, the first cell of row 2 is used.
  const cell = cellAt(table, current) ?? table.rows[Math.min(current.row, table.rows.length - 1)]?.cells[0]
  const entered = enterCell(table, cell)
  if (entered) setTextState(entered.content, state, index - 1)
  // Must follow `enterCell`, which returns the table to selecting text and would undo the restored
  // cells.
  if (selection.isOfCells) restoreCells(table, selection)
}

function drawSelectionOnPage(table: Table, partIndex: number, target: SelectionTarget): void {
  const { selection, currentCell, layout } = table
  const part = layout.parts[partIndex]
  if (!part) return
  if (!selection.isOfCells) {
    if (currentCell) drawTextSelection(currentCell.content, textColumn(currentCell, partIndex), target)
    return
  }
  // A cell that runs over several pages gets one rectangle for each part it is drawn in. Cells
  // without a box in this part are left to the calls for other parts.
  for (const cell of targetCells(table)) {
    const box = boxInPart(table, cell, partIndex)
    if (!box) continue
    const { left, top, right, bottom } = box
    target.addSelectionRect({ x: left, y: top, width: right - left, height: bottom - top, page: part.page })
  }
}
