/**
 * Insertion and deletion of cells, rows and columns. All functions except `shiftRecorded` return `No`, or the error
 * because of which nothing was changed.
 */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { type CellOffset, CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../cell-rectangle'
import { ZylCH, type ChangeKind } from '../history/change-kinds'
import { BoundsData, LostCells } from '../history/undo-data'
import type { Worksheet } from '../worksheet'
import { shiftCells, shiftedArea, shiftOffset } from './cell-shift'
import { keepMergedContents, returnMergedContents } from './merged-contents'
import { refuseShift } from './structure-checks'
import { callFollowers } from './structure-followers'

/**
 * Inserts cells and moves the existing ones to the right or down. For whole rows and columns `direction` is ignored.
 */
export function insertCells(sheet: Worksheet, range: CellRectangle, direction: 'right' | 'down'): ErrorId {
  return changeStructure(sheet, range, direction === 'down', true)
}

/** Deletes cells and moves those after them to the left or up. For whole rows and columns `direction` is ignored. */
export function deleteCells(sheet: Worksheet, range: CellRectangle, direction: 'left' | 'up'): ErrorId {
  return changeStructure(sheet, range, direction === 'up', false)
}

/** Inserts new rows with the indexes `first` to `last`. */
export function insertRows(sheet: Worksheet, first: number, last = first): ErrorId {
  return insertCells(sheet, new CellRectangle(0, first, lastSheetColumn, last), 'down')
}

export function insertColumns(sheet: Worksheet, first: number, last = first): ErrorId {
  return insertCells(sheet, new CellRectangle(first, 0, last, lastSheetRow), 'right')
}

export function removeRows(sheet: Worksheet, first: number, last = first): ErrorId {
  return deleteCells(sheet, new CellRectangle(0, first, lastSheetColumn, last), 'up')
}

export function removeColumns(sheet: Worksheet, first: number, last = first): ErrorId {
  return deleteCells(sheet, new CellRectangle(first, 0, last, lastSheetRow), 'left')
}

function changeStructure(
  sheet: Worksheet,
  range: CellRectangle,
  wantsVertical: boolean,
  isInsertion: boolean,
): ErrorId {
  const block = range.normalise().intersection(wholeSheet)
  if (!block) return c_oZylError.ID.DataRangeError
  const { width, height } = block
  const isVertical = width > lastSheetColumn || (height <= lastSheetRow && wantsVertical)
  const offset = shiftOffset(block, isVertical, isInsertion)
  const error = refuseShift(sheet, block, offset)
  if (error !== undefined) return error
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (!isInsertion) keepMergedContents(sheet, [block])
    shiftRecorded(sheet, block, offset)
    if (isInsertion) returnMergedContents(sheet, block, offset)
  })
  return c_oZylError.ID.No
}

/**
 * Inserts cells in the block or, with a negative offset, deletes it. Check with `refuseShift` first whether this is
 * possible, and call `keepMergedContents` before a deletion.
 */
export function shiftRecorded(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const data = BoundsData.of(block, new LostCells(shiftCells(sheet, block, offset)))
    history.addChange(kindOf(block, offset), sheet.id, shiftedArea(block, offset), data)
    callFollowers(sheet, true, follower => follower.shift?.(sheet, block, offset))
  })
}

const {
  RowsInserted,
  RowsRemoved,
  ColumnsInserted,
  ColumnsRemoved,
  CellsInsertedDown,
  CellsDeletedUp,
  CellsInsertedRight,
  CellsDeletedLeft,
} = ZylCH.Sheet

function kindOf({ width, height }: CellRectangle, { rows, columns }: CellOffset): ChangeKind<BoundsData> {
  const isInsertion = rows + columns > 0
  if (width > lastSheetColumn) return isInsertion ? RowsInserted : RowsRemoved
  if (height > lastSheetRow) return isInsertion ? ColumnsInserted : ColumnsRemoved
  if (rows !== 0) return isInsertion ? CellsInsertedDown : CellsDeletedUp
  return isInsertion ? CellsInsertedRight : CellsDeletedLeft
}
