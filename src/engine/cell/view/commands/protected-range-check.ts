/**
 * Checks whether protected cells may be changed. Cells can have their own password, for which the user is asked once.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { isLockedFormat } from '../../format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import { isRangeLocked, isRangeUnlocked, maySelectCells } from '../../model/protection/sheet-protection'
import type { Worksheet } from '../../model/worksheet'
import { findDrawingObjects } from '../drawings/sheet-drawing-objects'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'

interface CheckOptions {
  /** Whether parts of a range may have different passwords, or none. */
  readonly splitsRanges?: boolean
  /** Called before the user sees an error or a question. */
  readonly beforeMessage?: () => void
}

/**
 * Checks whether these cells may be changed, and passes the result to `done`. This can take a while, because the user
 * may be asked for a password. `done` is never called if no cell of the sheet may be selected, so callers must not
 * depend on it.
 */
export function checkProtectedRanges(
  { model, bookView }: SheetGridView,
  ranges: readonly CellRectangle[],
  done: (isAllowed: boolean) => void,
  { splitsRanges = false, beforeMessage }: CheckOptions = {},
): void {
  const { ProtectedSheetCellError, RangePasswordWrongError } = c_oZylError.ID
  const refuse = (error: typeof ProtectedSheetCellError | typeof RangePasswordWrongError): void => {
    bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
    done(false)
  }
  if (ranges.length === 0 || !model.isForbidden()) return done(true)
  if (!maySelectCells(model)) return
  const parts = splitsRanges ? ranges.flatMap(range => partsByPassword(model, range)) : ranges
  const locked = parts.filter(range => isRangeLocked(model, range))
  const passwordCells: CellPosition[] = []
  for (const range of locked) {
    const covering = model.passwordRanges.filter(each => each.ranges?.some(cells => cells.contains(range)))
    if (covering.length === 0) {
      beforeMessage?.()
      return refuse(ProtectedSheetCellError)
    }
    if (!covering.some(each => isRangeUnlocked(model, each))) passwordCells.push({ row: range.r1, column: range.c1 })
  }
  const [cell, ...others] = passwordCells
  if (!cell) return done(true)
  beforeMessage?.()
  if (others.length > 0) return refuse(ProtectedSheetCellError)
  const reply = (isAccepted: boolean, isCancelled = false): void => {
    if (isAccepted || isCancelled) done(isAccepted)
    else refuse(RangePasswordWrongError)
  }
  bookView.bus.trigger('zyl_onConfirmAction', 'RangeUnlockConfirm', reply, cell)
}

/** Splits the range into its parts within each range that has a password, and the rest. */
function partsByPassword({ passwordRanges }: Worksheet, range: CellRectangle): readonly CellRectangle[] {
  const parts: CellRectangle[] = []
  let rest: readonly CellRectangle[] = [range]
  for (const cells of passwordRanges.flatMap(({ ranges = [] }) => ranges)) {
    parts.push(...rest.flatMap(piece => piece.intersection(cells) ?? []))
    rest = rest.flatMap(piece => piece.difference(cells))
  }
  return [...parts, ...rest]
}

/**
 * Called when the protection of the sheet has changed. If only unlocked cells may be selected, selects the first one in
 * the selected range, or else on the sheet. Deselects the drawings if they are protected.
 */
export function refreshAfterProtectionChange(view: SheetGridView): void {
  const { model } = view
  if (model.isForbidden() && model.isForbidden('selectLockedCells') && !model.isForbidden('selectUnlockedCells')) {
    const cell = firstUnlockedCell(model, model.selection.activeRange) ?? firstUnlockedCell(model)
    if (cell) setSelection(view, model.getRangeByIndexes(cell.row, cell.column).rectangle)
  }
  if (model.isForbidden('objects')) findDrawingObjects(view)?.leave()
  view.bookView.bus.trigger('selectionMoved', true)
}

/** Returns the first unlocked cell of the range or, without a range, of the used part of the sheet. */
function firstUnlockedCell(sheet: Worksheet, range?: CellRectangle): CellPosition | undefined {
  const { cellRowCount, cellColumnCount, rows, columns } = sheet
  // Includes one row and one column after the used ones. They have the formats that apply to all rows and columns.
  const used = new CellRectangle(
    0,
    0,
    Math.min(lastSheetColumn, Math.max(cellColumnCount, columns.length)),
    Math.min(lastSheetRow, Math.max(cellRowCount, rows.lastRow + 1)),
  )
  const cells = range ? (range.intersection(used) ?? range) : used
  const isUnlocked = (row: number, column: number): boolean => {
    const format = sheet.visitCell(row, column, cell => (cell ? (cell.format ?? null) : undefined))
    const shown = format === undefined ? (sheet.getRowFormat(row) ?? sheet.getColumnFormat(column)) : format
    return !isLockedFormat(shown ?? undefined)
  }
  const lastRow = Math.min(cells.r2, Math.max(used.r2, cells.r1))
  const lastColumn = Math.min(cells.c2, Math.max(used.c2, cells.c1))
  for (let row = cells.r1; row <= lastRow; row++) {
    for (let column = cells.c1; column <= lastColumn; column++) if (isUnlocked(row, column)) return { row, column }
  }
  return undefined
}
