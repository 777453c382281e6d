/** Moving and copying of cells with everything on them, within a sheet or to another one. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { formatProperties } from '../../format/style-manager'
import { releaseFormulas } from '../../formula/changes/structure-changes'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../cell-rectangle'
import { withdrawSpill } from '../cells/array-spill'
import { ZylCH } from '../history/change-kinds'
import { LostCells, RangeMovedData } from '../history/undo-data'
import { isRangeLocked, touchesDeniedUserRange } from '../protection/sheet-protection'
import { changeCellFormats, formatWith } from '../range/cell-formats'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { CellBlock, clearCells } from './cell-block'
import { copiedCells, putCells, transferOffset } from './copied-cells'
import { refuseTransfer } from './structure-checks'
import { callFollowers, type BlockTransfer } from './structure-followers'

interface MoveOptions {
  readonly isCopy?: boolean
  readonly targetSheet?: Worksheet
}

/**
 * Moves or copies a range so that its first cell is at the given position. Returns `No`, or the error because of which
 * nothing was moved.
 */
export function moveBlock(
  sheet: Worksheet,
  range: CellRectangle,
  { row, column }: CellPosition,
  { isCopy = false, targetSheet = sheet }: MoveOptions = {},
): ErrorId {
  const { No, DataRangeError, PasteOutsideSheetError, UserRangeDeniedError } = c_oZylError.ID
  const source = range.normalise().intersection(wholeSheet)
  if (!source) return DataRangeError
  const target = new CellRectangle(column, row, column + source.width - 1, row + source.height - 1)
  if (sheet === targetSheet && source.isEqual(target)) return No
  if (row < 0 || column < 0 || target.r2 > lastSheetRow || target.c2 > lastSheetColumn) return PasteOutsideSheetError
  if (touchesDeniedUserRange(targetSheet, target) || touchesDeniedUserRange(sheet, source)) {
    sheet.workbook.eventBus.trigger('zyl_onError', UserRangeDeniedError, c_oZylError.Level.Ordinary)
    return UserRangeDeniedError
  }
  const transfer = { sheet, source, targetSheet, target }
  const error = refuseTransfer(transfer, isCopy)
  if (error !== undefined) return error
  const { history } = sheet.workbook
  const areas = [
    { on: sheet, range: source },
    { on: targetSheet, range: target },
  ]
  const inputCells = areas.filter(({ on, range }) => on.isForbidden() && !isRangeLocked(on, range))
  history.runAction(ActionDescription.Unnamed, () => {
    const data = new RangeMovedData({
      from: source,
      to: target,
      targetSheetId: sheet === targetSheet ? undefined : targetSheet.id,
      isCopy,
      lost: new LostCells(transferCells(transfer, isCopy)),
    })
    history.addChange(ZylCH.Sheet.RangeMoved, sheet.id, sheet === targetSheet ? source.union(target) : source, data)
    callFollowers(sheet, true, follower => (isCopy ? follower.copy?.(transfer) : follower.move?.(transfer)))
    // On a protected sheet unlocked cells stay unlocked, whatever is moved into or out of them.
    for (const { on, range } of inputCells) {
      if (!isRangeLocked(on, range)) continue
      changeCellFormats(on, range, format => formatWith(format, formatProperties.locked, false), { creates: true })
    }
    // Cut cells are pasted while their new sheet is shown, but the change belongs to the old one.
    if (sheet !== targetSheet) history.setPointUndoSheet(targetSheet.id)
  })
  return No
}

/**
 * Moves or copies cells without recording it, also for redo and for other users' changes. Returns the overwritten
 * cells, or undefined if there were none.
 */
export function transferCells(transfer: BlockTransfer, isCopy: boolean): CellBlock | undefined {
  const overwritten = isCopy ? copyCells(transfer) : moveCells(transfer)
  callFollowers(transfer.sheet, false, follower => (isCopy ? follower.copy?.(transfer) : follower.move?.(transfer)))
  drawTarget(transfer)
  return overwritten.isEmpty() ? undefined : overwritten
}

/** Undoes `transferCells` and restores the overwritten cells. */
export function undoTransfer(transfer: BlockTransfer, isCopy: boolean, overwritten: CellBlock | undefined): void {
  const { sheet, source, targetSheet, target } = transfer
  drawTarget(transfer)
  if (isCopy) {
    replaceCells(targetSheet, target, () => overwritten?.putBack(targetSheet))
    return
  }
  const back = { sheet: targetSheet, source: target, targetSheet: sheet, target: source }
  moveCells(back, overwritten)
  callFollowers(sheet, false, follower => follower.move?.(back))
}

/** Redraws a target on another sheet. The history only makes the view redraw a range of one sheet. */
function drawTarget({ sheet, targetSheet, target }: BlockTransfer): void {
  if (sheet !== targetSheet) sheet.workbook.eventBus.trigger('cleanCellCache', targetSheet.id, [target], true)
}

/** Moves the cells and returns those that were overwritten. `returned` is put back at the old position of the cells. */
function moveCells(transfer: BlockTransfer, returned?: CellBlock): CellBlock {
  const { sheet, source, targetSheet, target } = transfer
  const { dependencyGraph } = sheet.workbook
  const change = dependencyGraph.notifyMove(sheet.id, source, transferOffset(transfer), targetSheet.id)
  const moving = new CellBlock(sheet, source)
  clearCells(sheet, source)
  returned?.putBack(sheet)
  const overwritten = new CellBlock(targetSheet, target)
  clearCells(targetSheet, target)
  moving.putBack(targetSheet, target)
  change.finish()
  if (returned) dependencyGraph.registerFormulas(sheet.id, source)
  return overwritten
}

function copyCells(transfer: BlockTransfer): CellBlock {
  const { sheet, source, targetSheet, target } = transfer
  withdrawSpills(sheet, source)
  const cells = copiedCells(transfer)
  return replaceCells(targetSheet, target, () => putCells(targetSheet, cells))
}

/** Empties the range, calls `put` to fill it again and returns the old cells. */
export function replaceCells(sheet: Worksheet, range: CellRectangle, put: (overwritten: CellBlock) => void): CellBlock {
  const { dependencyGraph } = sheet.workbook
  withdrawSpills(sheet, range)
  const overwritten = new CellBlock(sheet, range)
  releaseFormulas(dependencyGraph, sheet, range)
  clearCells(sheet, range)
  put(overwritten)
  dependencyGraph.registerFormulas(sheet.id, range)
  dependencyGraph.markRangeDirty(sheet.id, range)
  return overwritten
}

export function withdrawSpills({ id, workbook }: Worksheet, range: CellRectangle): void {
  for (const formula of [...workbook.dependencyGraph.arrayFormulas]) {
    if (formula.sheet.id === id && formula.array?.range.intersects(range)) withdrawSpill(formula)
  }
}
