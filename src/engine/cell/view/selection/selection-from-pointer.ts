/** Calculates what a pointer selects at a point of the canvas. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../../model/cell-rectangle'
import { isRangeLocked } from '../../model/protection/sheet-protection'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import { expandOverMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { shownColumn, shownRow } from './reachable-lines'

/**
 * Returns the cell at a point, or the column, row or whole sheet whose header is there. Undefined if the sheet has no
 * visible cells.
 */
export function rangeAtPoint(view: SheetGridView, x: number, y: number): CellRectangle | undefined {
  const isInRowHeaders = view.toCanvasX(x) < view.cellsLeft
  const isInColumnHeaders = y < view.cellsTop
  if (isInRowHeaders && isInColumnHeaders) return wholeSheet
  const column = columnAtX(view, x)?.column
  const row = rowAtY(view, y)?.row
  if (isInColumnHeaders) return column === undefined ? undefined : new CellRectangle(column, 0, column, lastSheetRow)
  if (isInRowHeaders) return row === undefined ? undefined : new CellRectangle(0, row, lastSheetColumn, row)
  return column === undefined || row === undefined ? undefined : new CellRectangle(column, row)
}

/** Whether the sheet's protection lets the user select the cell. */
export function maySelect(sheet: Worksheet, { row, column }: CellPosition): boolean {
  if (sheet.isForbidden('selectUnlockedCells')) return false
  return !sheet.isForbidden('selectLockedCells') || !isRangeLocked(sheet, new CellRectangle(column, row))
}

/** Selects the cell, column or row at the point as the active range. Returns false if nothing there can be selected. */
export function selectAtPoint(
  view: SheetGridView,
  x: number,
  y: number,
  selection: SheetSelection = view.model.selection,
): boolean {
  const range = rangeAtPoint(view, x, y)
  if (!range || !maySelect(view.model, { row: range.r1, column: range.c1 })) return false
  putActiveRange(selection, range, firstShownCell(view, range))
  expandOverMerges(view, undefined, selection.growsCellsOnly || !view.bookView.isPickingReferences, selection)
  return true
}

/**
 * Returns the cell of a range that typed text is written to: for whole columns or rows, the frozen cell for their name if
 * that is blank, and otherwise the first shown one outside the names.
 */
export function firstShownCell(view: SheetGridView, range: CellRectangle): CellPosition {
  return findBlankNameCell(view, range) ?? firstCellOutsideNames(view, range)
}

/**
 * Returns the cell where drawings and functions are inserted: the active one or, if that is for the name of a whole column
 * or row, the first shown one outside the names.
 */
export function cellForInsertion(view: SheetGridView): CellPosition {
  const { activeRange, activeCell } = view.model.selection
  const nameCell = findNameCell(view, activeRange)
  const isForName = nameCell?.row === activeCell.row && nameCell.column === activeCell.column
  return isForName ? firstCellOutsideNames(view, activeRange) : activeCell
}

/**
 * Returns the first cell of a range that isn't hidden. For whole columns or rows, it is the first one on the screen that
 * isn't frozen, because frozen cells often contain names. If all cells are hidden, returns the first one.
 */
function firstCellOutsideNames(view: SheetGridView, range: CellRectangle): CellPosition {
  const { model, visibleCellRange } = view
  const { RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  const type = range.getType()
  const rowFrom = (line: number): number => shownRow(model, line, 1) ?? Infinity
  const columnFrom = (line: number): number => shownColumn(model, line, 1) ?? Infinity
  let row = rowFrom(type === RangeCol || type === RangeMax ? visibleCellRange.r1 : range.r1)
  let column = columnFrom(type === RangeRow || type === RangeMax ? visibleCellRange.c1 : range.c1)
  // A title above several columns, or beside several rows, belongs to none of them.
  const mergeHere = () => model.merges.at(row, column)?.range
  for (let merge = mergeHere(); merge && !range.contains(merge); merge = mergeHere()) {
    if (type === RangeCol) row = rowFrom(merge.r2 + 1)
    else if (type === RangeRow) column = columnFrom(merge.c2 + 1)
    else break
  }
  return { row: row <= range.r2 ? row : range.r1, column: column <= range.c2 ? column : range.c1 }
}

/** Returns the frozen cell for the name of a whole column or row. Undefined if there is none, or if it isn't blank. */
function findBlankNameCell(view: SheetGridView, range: CellRectangle): CellPosition | undefined {
  const { model } = view
  const cell = findNameCell(view, range)
  const cells = cell && (model.getMergedArea(cell.row, cell.column) ?? new CellRectangle(cell.column, cell.row))
  return cells && model.hasContents(cells) ? undefined : cell
}

/** Returns the frozen cell for the name of a whole column or row, or undefined if there is none. */
function findNameCell(view: SheetGridView, range: CellRectangle): CellPosition | undefined {
  const { model, frozenRows, frozenColumns } = view
  const type = range.getType()
  const isColumn = type === c_oZylSelectionType.RangeCol
  if (!isColumn && type !== c_oZylSelectionType.RangeRow) return undefined
  // Titles can be above the names of columns.
  const row = isColumn ? shownRow(model, frozenRows - 1, -1) : shownRow(model, range.r1, 1)
  const column = shownColumn(model, isColumn ? range.c1 : 0, 1)
  if (row === undefined || column === undefined || !range.containsCell(row, column)) return undefined
  if (!isColumn && column >= frozenColumns) return undefined
  return { row, column }
}

export function putActiveRange(selection: SheetSelection, range: CellRectangle, activeCell: CellPosition): void {
  selection.ranges = selection.ranges.with(selection.activeIndex, range)
  selection.activeCell = activeCell
}

/**
 * Returns the active range after its end was dragged to the point. The selection itself doesn't change. With
 * `fromActiveRange`, a drag that began with whole columns or rows continues with them, wherever the pointer is.
 */
export function extendToPoint(
  view: SheetGridView,
  x: number,
  y: number,
  fromActiveRange: boolean,
  selection: SheetSelection = view.model.selection,
): CellRectangle {
  const { activeRange, activeCell } = selection
  const column = columnAtX(view, x)?.column ?? activeCell.column
  const row = rowAtY(view, y)?.row ?? activeCell.row
  const { RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  const kind = fromActiveRange ? activeRange.getType() : (rangeAtPoint(view, x, y) ?? activeRange).getType()
  if (kind === RangeMax) return fromActiveRange ? activeRange : wholeSheet
  const isColumns = kind === RangeCol
  const isRows = kind === RangeRow
  const range = new CellRectangle(
    isRows ? 0 : activeCell.column,
    isColumns ? 0 : activeCell.row,
    isRows ? lastSheetColumn : column,
    isColumns ? lastSheetRow : row,
  )
  return expandOverMerges(view, range.normalise(), true, selection)
}
