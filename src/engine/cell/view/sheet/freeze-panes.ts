/** Freezes rows and columns, which then stay in place while the others scroll. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { isNativeEditor } from '../../../common/base/native-host'
import { CellRectangle } from '../../model/cell-rectangle'
import { frozenCellAfter } from '../../model/lines/frozen-cell'
import type { CellPosition } from '../../model/sheet-selection'
import { getFrozenCell, hasFrozenLines, setFrozenCell as setFrozenCellOfSheet } from '../../model/sheet-settings'
import { frozenPaneLock } from '../sheet-painting/header-painter'
import { ScrollUpdate } from './scroll-update'
import type { SheetGridView } from './sheet-grid-view'
import { refreshLayout, updateFrozenCell, updateVisibleRange } from './visible-range'

type FreezeKind = 'firstRow' | 'firstColumn'

/**
 * Freezes the first row or column, or the rows and columns in front of `cell` or of the active cell. If whole rows or
 * columns are selected, the active one is frozen too. If A1 is the active cell, half of the visible rows and columns
 * are frozen. Without `kind` and `cell`, a sheet with frozen cells is unfrozen.
 */
export function freezePanes(view: SheetGridView, kind?: FreezeKind, cell?: CellPosition): void {
  const { bookView, model } = view
  const { c1, r1 } = getFrozenCell(model)
  if (kind === 'firstRow' && c1 === 0 && r1 === 1) return
  if (kind === 'firstColumn' && c1 === 1 && r1 === 0) return
  bookView.coEditing.lock([{ sheetId: model.id, objectId: frozenPaneLock }], isGranted => {
    if (!isGranted) return
    const { column, row } = chooseFrozenCell(view, kind, cell)
    setFrozenCell(view, column, row)
  })
}

function chooseFrozenCell(
  view: SheetGridView,
  kind: FreezeKind | undefined,
  cell: CellPosition | undefined,
): CellPosition {
  if (kind === 'firstRow') return { column: 0, row: 1 }
  if (kind === 'firstColumn') return { column: 1, row: 0 }
  if (cell) return cell
  if (hasFrozenLines(view.model)) return { column: 0, row: 0 }
  const { activeRange, activeCell } = view.model.selection
  const { r1: row, c1: column } = activeRange
  const { RangeRow, RangeCol, RangeMax } = c_oZylSelectionType
  const type = activeRange.getType()
  if (type === RangeRow) return { column: 0, row: row + 1 }
  if (type === RangeCol) return { column: column + 1, row: 0 }
  const first = type === RangeMax ? activeCell : { column, row }
  if (first.column > 0 || first.row > 0) return first
  const { c1, r1, c2, r2 } = view.visibleCellRange
  return { column: Math.trunc((c2 - c1) / 2), row: Math.trunc((r2 - r1) / 2) }
}

/** Freezes the rows and columns in front of a cell and records the change. Row 0 and column 0 unfreeze the sheet. */
export function setFrozenCell(view: SheetGridView, column: number, row: number, noDraw = false): void {
  if (isNativeEditor()) return
  setFrozenCellOfSheet(view.model, { column, row })
  frozenCellChanged(view, { noDraw })
}

/** Updates the view after the sheet's frozen rows and columns have changed, also in undo and redo. */
export function frozenCellChanged(view: SheetGridView, { noDraw = false } = {}): void {
  const { model, bookView } = view
  refreshLayout(view)
  updateFrozenCell(view)
  const { frozenColumns, frozenRows, visibleCellRange } = view
  const { c1, r1 } = getFrozenCell(model)
  // If there is no room for the frozen rows or columns, the scroll position doesn't change.
  const column = c1 > 0 && frozenColumns === 0 ? visibleCellRange.c1 : frozenColumns
  const row = r1 > 0 && frozenRows === 0 ? visibleCellRange.r1 : frozenRows
  view.visibleCellRange = new CellRectangle(column, row)
  view.scrolledX = view.scrolledY = 0
  updateVisibleRange(view)
  view.scrollUpdateFlags |= ScrollUpdate.Vertical | ScrollUpdate.Horizontal
  if (!noDraw) view.draw()
  const isFrozen = hasFrozenLines(model)
  if (isFrozen === view.wasFrozen) return
  view.wasFrozen = isFrozen
  if (!model.workbook.isReplaying) bookView.bus.trigger('updateSheetViewSettings')
}

/**
 * Returns the numbers of frozen rows and columns after whole rows or columns were inserted or deleted. Null if they
 * don't change.
 */
export function frozenCellAfterInsertDelete(
  { model }: SheetGridView,
  kind: 'columns' | 'rows',
  range: CellRectangle,
  isInsert: boolean,
): CellPosition | null {
  return frozenCellAfter(getFrozenCell(model), range, kind === 'rows', isInsert) ?? null
}
