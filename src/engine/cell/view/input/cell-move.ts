/** Moves selected cells to another place, also by dragging their border. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { Point } from '../../../common/graphics/matrix-2d'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { keepSizes } from '../../model/lines/copied-sizes'
import { moveBlock } from '../../model/structure/move-block'
import { overwritesContents, refuseFilteredMove, refuseTransfer } from '../../model/structure/structure-checks'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { checkCellRights } from '../book/cell-changes'
import { extendTableTo } from '../filters/table-growth'
import { setSelection } from '../selection/change-selection'
import { autoScrollDirection } from '../selection/selection-scroll'
import { layerAtPoint } from '../sheet-painting/pane-elements'
import { outlineEdgeAt, outlineRange, OutlinePart } from '../sheet-painting/range-outlines'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { paneAtPoint, rangeArea } from '../sheet/cell-geometry'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import { widenForNumbers } from '../sheet/fitted-width'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import type { GridDrag } from './grid-drags'

/**
 * Moves cells into the target on the sheet of `targetView`, and extends the tables there. Returns `No`, or the error
 * because of which nothing was moved.
 */
export function moveCells(
  sheet: Worksheet,
  source: CellRectangle,
  targetView: SheetGridView,
  target: CellRectangle,
): ErrorId {
  const { model: targetSheet } = targetView
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const tables = targetSheet.tables.filter(({ ref }) => sheet !== targetSheet || !ref || !source.contains(ref))
    const error = moveBlock(sheet, source, { row: target.r1, column: target.c1 }, { targetSheet })
    if (error !== c_oZylError.ID.No) return error
    keepSizes({ sheet, source, targetSheet, target })
    widenForNumbers(targetView, target)
    extendTableTo(targetView, target, tables)
    return error
  })
}

/** Moves cells to another place, which can be on another sheet. The user is asked before contents are overwritten. */
export function moveRange(
  view: SheetGridView,
  source: CellRectangle,
  target: CellRectangle,
  targetView: SheetGridView = view,
): void {
  const { model: sheet, bookView } = view
  const { model: targetSheet } = targetView
  if (sheet === targetSheet && source.isEqual(target)) return
  const { c1, r1 } = target
  const targetRange = new CellRectangle(c1, r1, c1 + source.width - 1, r1 + source.height - 1)
  const transfer = { sheet, source, targetSheet, target: targetRange }
  const refuse = (error: ErrorId): void => {
    bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
  }
  const refusal = refuseTransfer(transfer, false) ?? refuseFilteredMove(transfer)
  if (refusal) return refuse(refusal)
  const locks = [
    { sheetId: sheet.id, range: source },
    { sheetId: targetSheet.id, range: targetRange },
  ]
  const move = (): void =>
    void bookView.coEditing.lock(locks, isGranted => {
      if (!isGranted) return
      const error = moveCells(sheet, source, targetView, targetRange)
      if (error) refuse(error)
      else if (sheet === targetSheet) setSelection(view, targetRange)
    })
  checkCellRights(view, [source], undefined, mayLeave => {
    if (!mayLeave) return
    checkCellRights(targetView, [targetRange], undefined, mayCome => {
      if (!mayCome) return
      if (!overwritesContents(transfer)) return move()
      bookView.bus.trigger('zyl_onConfirmAction', 'ReplaceContentsConfirm', isConfirmed => {
        if (isConfirmed) move()
      })
    })
  })
}

/** Whether the border of the selected cells is at a point of the canvas, and can be dragged. */
export function isOnSelectionBorder(view: BookView, { x, y }: Point): boolean {
  const { activeSheetView: sheetView, editor, isDrawingSelected, dialogSelection } = view
  const { selection } = sheetView.model
  if (isDrawingSelected || dialogSelection || !selection.isSingleRange() || !editor.permits('edit')) return false
  if (layerAtPoint(sheetView, x, y)?.layer.press) return false
  return outlineEdgeAt(sheetView, selection.activeRange, OutlinePart.Selection, x, y) !== undefined
}

/**
 * Moves the selected cells along with the pointer, which was pressed on their border. If they are dropped where they
 * were, `tap` is called to handle a tap on the cell below the pointer.
 */
export function moveDrag(view: BookView, press: Point, tap: () => void): GridDrag {
  const { activeSheetView: sheetView } = view
  const source = sheetView.model.selection.activeRange
  const { r1, c1, r2, c2 } = source
  // The border can also be pressed from outside.
  const column = clamp(columnAtX(sheetView, press.x)?.column ?? c1, c1, c2)
  const row = clamp(rowAtY(sheetView, press.y)?.row ?? r1, r1, r2)
  const pane = paneAtPoint(sheetView, sheetView.toCanvasX(press.x), press.y)
  const cell = pane && rangeArea(sheetView, new CellRectangle(column, row), pane)
  // The pressed point counts as the middle of its cell, so that a small movement doesn't reach the next one.
  const gripX = cell ? sheetView.toCanvasX((cell.left + cell.right) / 2) - press.x : 0
  const gripY = cell ? (cell.top + cell.bottom) / 2 - press.y : 0
  let target = source
  return {
    move({ x, y }) {
      const columns = (columnAtX(sheetView, x + gripX)?.column ?? column) - column
      const rows = (rowAtY(sheetView, y + gripY)?.row ?? row) - row
      const left = clamp(c1 + columns, 0, lastSheetColumn - c2 + c1)
      const top = clamp(r1 + rows, 0, lastSheetRow - r2 + r1)
      target = new CellRectangle(left, top, left + c2 - c1, top + r2 - r1)
      redrawSelectionMarks(sheetView)
      outlineRange(sheetView, target, OutlinePart.DragOutline, viewSettings().selectionColor)
      return autoScrollDirection(sheetView, x, y)
    },
    end() {
      redrawSelectionMarks(sheetView)
      if (target.isEqual(source)) tap()
      else moveRange(sheetView, source, target)
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}

const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most)
