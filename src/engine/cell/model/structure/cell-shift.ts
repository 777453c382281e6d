/**
 * Insertion and deletion of cells, used by the user's actions, by undo and redo, and for the changes of other users.
 */
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { ChangeDocumentKind } from '../book/workbook-events'
import { CellBlock } from './cell-block'
import { formatsForInsertion } from './inserted-formats'
import { callFollowers } from './structure-followers'

/** Returns the distance by which cells after an inserted or deleted block move. */
export function shiftOffset({ width, height }: CellRectangle, isVertical: boolean, isInsertion: boolean): CellOffset {
  const sign = isInsertion ? 1 : -1
  return isVertical ? { rows: sign * height, columns: 0 } : { rows: 0, columns: sign * width }
}

/** Returns the block and all cells after it: those that are deleted or moved. */
export function shiftedArea({ c1, r1, c2, r2 }: CellRectangle, { rows }: CellOffset): CellRectangle {
  return rows === 0 ? new CellRectangle(c1, r1, lastSheetColumn, r2) : new CellRectangle(c1, r1, c2, lastSheetRow)
}

/** Returns the cells that an insertion pushes off the sheet. */
export function endArea({ c1, r1, c2, r2, width, height }: CellRectangle, { rows }: CellOffset): CellRectangle {
  if (rows === 0) return new CellRectangle(lastSheetColumn + 1 - width, r1, lastSheetColumn, r2)
  return new CellRectangle(c1, lastSheetRow + 1 - height, c2, lastSheetRow)
}

/**
 * Returns the position of a list with headers after an insertion or deletion, like `CellRectangle.shift`. If a list
 * covers whole columns, its first row still moves, because it has the headers.
 */
export function shiftList(list: CellRectangle, block: CellRectangle, offset: CellOffset): CellRectangle | undefined {
  const { c1, r1, c2, r2 } = list
  if (offset.rows === 0 || r1 > 0 || r2 < lastSheetRow) return list.shift(block, offset)
  const first = new CellRectangle(c1, 0, c2, lastSheetRow - 1).shift(block, offset)?.r1 ?? 0
  return first === 0 ? list : new CellRectangle(c1, first, c2, r2)
}

interface ShiftOptions {
  /** Whether this is part of an undo. New cells then don't take over the formats of the row or column before them. */
  readonly isUndo?: boolean
  /** Cells that are put back at their old position. */
  readonly returned?: CellBlock | undefined
}

/**
 * Inserts cells in the block or, with a negative offset, deletes it. Returns the cells that were deleted or pushed off
 * the sheet, or undefined if they were empty.
 */
export function shiftCells(
  sheet: Worksheet,
  block: CellRectangle,
  offset: CellOffset,
  { isUndo = false, returned }: ShiftOptions = {},
): CellBlock | undefined {
  const { dependencyGraph, eventBus, changedLines } = sheet.workbook
  const isInsertion = offset.rows + offset.columns > 0
  const formats = isInsertion && !isUndo ? formatsForInsertion(sheet, block, offset) : undefined
  const hidesNextColumns = !isInsertion && !isUndo && sheet.isColumnHidden(lastSheetColumn)
  const change = dependencyGraph.notifyShift(sheet.id, block, offset)
  const lost = new CellBlock(sheet, isInsertion ? endArea(block, offset) : block, { withLines: true })
  if (offset.rows === 0) shiftSideways(sheet, block, offset.columns)
  else shiftDownOrUp(sheet, block, offset.rows)
  returned?.putBack(sheet)
  formats?.apply()
  if (isInsertion && !isUndo) showNewLines(sheet, block)
  if (hidesNextColumns) hideNewLastColumns(sheet, block)
  change.finish()
  callFollowers(sheet, false, follower => follower.shift?.(sheet, block, offset))
  if (block.width > lastSheetColumn) changedLines.add(sheet, { areRows: true, first: block.r1 })
  if (block.height > lastSheetRow) changedLines.add(sheet, { areRows: false, first: block.c1 })
  eventBus.trigger('changeDocument', ChangeDocumentKind.CellsShifted, sheet, undefined, sheet.id)
  return lost.isEmpty() ? undefined : lost
}

/** Shows inserted rows and columns. They have no records, and many sheets hide such rows and columns. */
function showNewLines(sheet: Worksheet, { c1, r1, c2, r2, width, height }: CellRectangle): void {
  const { rows, allRows, allColumns } = sheet
  if (width > lastSheetColumn && allRows.hidden) {
    for (let row = r1; row <= r2; row++) {
      rows.store(Object.assign(rows.load(row) ?? allRows.newRow(row), { hidden: false }))
    }
  }
  if (height > lastSheetRow && allColumns.hidden) {
    for (let column = c1; column <= c2; column++) sheet.getColumn(column).hidden = false
  }
}

/**
 * Hides the columns that have come in at the end of the sheet for deleted ones. Many sheets hide all columns after the
 * used ones.
 */
function hideNewLastColumns(sheet: Worksheet, { c2, width, height }: CellRectangle): void {
  if (height <= lastSheetRow || c2 === lastSheetColumn) return
  for (let column = lastSheetColumn + 1 - width; column <= lastSheetColumn; column++) {
    sheet.getColumn(column).hidden = true
  }
}

function shiftDownOrUp(sheet: Worksheet, { c1, r1, c2 }: CellRectangle, rows: number): void {
  const stores = sheet.cellColumns.slice(c1, c2 + 1)
  if (c1 === 0 && c2 === lastSheetColumn) stores.push(sheet.rows.records)
  for (const store of stores) {
    if (rows > 0) store?.insertRows(r1, rows)
    else store?.removeRows(r1, -rows)
  }
}

function shiftSideways(sheet: Worksheet, { c1, r1, r2, width, height }: CellRectangle, columns: number): void {
  if (height > lastSheetRow) {
    if (columns > 0) sheet.insertColumnRecords(c1, width)
    else sheet.removeColumnRecords(c1, width)
    return
  }
  const { length } = sheet.cellColumns
  const replaceColumn = (from: number, to: number): void => {
    const source = sheet.cellColumns[from]
    if (source) sheet.getCellColumn(to).copyRows(source, r1, r1, height)
    else sheet.cellColumns[to]?.clearRows(r1, r2 + 1)
  }
  if (columns > 0) {
    for (let to = Math.min(length - 1 + width, lastSheetColumn); to >= c1 + width; to--) replaceColumn(to - width, to)
    for (let column = c1; column < c1 + width; column++) sheet.cellColumns[column]?.clearRows(r1, r2 + 1)
  } else {
    for (let to = c1; to < length; to++) replaceColumn(to + width, to)
  }
}
