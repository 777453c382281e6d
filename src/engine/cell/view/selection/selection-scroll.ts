/** Scrolls the sheet along with its selection. */
import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { scrollCellIntoView } from '../sheet/visible-range'

/** Direction in which a sheet scrolls: rows down and columns to the right, each -1, 0 or 1. */
export interface ScrollDelta {
  readonly rows: number
  readonly columns: number
}

/** Distance from the edge of the cells or of the canvas within which a drag scrolls the sheet, in pixels. */
const edgeBand = 2

/**
 * Returns where the sheet scrolls while a pointer drags at this point. Selected rows don't scroll it sideways, and
 * selected columns don't scroll it up or down.
 */
export function autoScrollDirection(
  view: SheetGridView,
  x: number,
  y: number,
  selection: SheetSelection = view.model.selection,
): ScrollDelta {
  const { cellsLeft, cellsTop, cellCanvas } = view
  const canvasX = view.toCanvasX(x)
  const rows = y <= cellsTop + edgeBand ? -1 : y >= cellCanvas.height - edgeBand ? 1 : 0
  const columns = canvasX <= cellsLeft + edgeBand ? -1 : canvasX >= cellCanvas.width - edgeBand ? 1 : 0
  return alongRange(selection.activeRange.getType(), { rows, columns })
}

function alongRange(type: SelectionType, { rows, columns }: ScrollDelta): ScrollDelta {
  const { RangeCells, RangeCol, RangeRow } = c_oZylSelectionType
  return {
    rows: type === RangeCells || type === RangeRow ? rows : 0,
    columns: type === RangeCells || type === RangeCol ? columns : 0,
  }
}

/** Scrolls no further than necessary to show the active cell. Returns true if the sheet must be repainted. */
export function scrollToShowActiveCell(view: SheetGridView, selection: SheetSelection = view.model.selection): boolean {
  const { row, column } = selection.activeCell
  const merge = view.model.getMergedArea(row, column)
  return scrollAlong(view, selection, { row: merge?.r1 ?? row, column: merge?.c1 ?? column })
}

/**
 * Scrolls no further than necessary to show a cell of the selection, such as its moving end. Returns true if the sheet
 * must be repainted.
 */
export function scrollAlong(view: SheetGridView, selection: SheetSelection, cell: CellPosition): boolean {
  const { rows, columns } = alongRange(selection.activeRange.getType(), { rows: 1, columns: 1 })
  return scrollCellIntoView(view, rows ? cell.row : undefined, columns ? cell.column : undefined)
}
