/** How the sheet scrolls with its selection. */
import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { scrollCellIntoView } from '../sheet/visible-range'

/** Rows down and columns to the right, each -1, 0 or 1. */
export interface ScrollDelta {
  readonly rows: number
  readonly columns: number
}

/** In pixels from the edge of the cells, or of the canvas. */
const edgeBand = 2

/** Where the sheet scrolls while the pointer drags at this point. Whole rows don't scroll sideways, whole columns not down. */
export function autoScrollDirection(
  view: SheetGridView,
  x: number,
  y: number,
  selection: SheetSelection = view.model.selection,
): ScrollDelta {
  const { cellsLeft, cellsTop, cellCanvas } = view
  const place = view.toCanvasX(x)
  const rows = y <= cellsTop + edgeBand ? -1 : y >= cellCanvas.height - edgeBand ? 1 : 0
  const columns = place <= cellsLeft + edgeBand ? -1 : place >= cellCanvas.width - edgeBand ? 1 : 0
  return alongRange(selection.activeRange.getType(), { rows, columns })
}

function alongRange(type: SelectionType, { rows, columns }: ScrollDelta): ScrollDelta {
  const { RangeCells, RangeCol, RangeRow } = c_oZylSelectionType
  return {
    rows: type === RangeCells || type === RangeRow ? rows : 0,
    columns: type === RangeCells || type === RangeCol ? columns : 0,
  }
}

/** Scrolls as little as is needed to show the active cell. True when the sheet has to be drawn. */
export function scrollToShowActiveCell(view: SheetGridView, selection: SheetSelection = view.model.selection): boolean {
  const { row, column } = selection.activeCell
  const merge = view.model.getMergedArea(row, column)
  return scrollAlong(view, selection, { row: merge?.r1 ?? row, column: merge?.c1 ?? column })
}

/** The same for another cell of the selection, such as the end that moves. */
export function scrollAlong(view: SheetGridView, selection: SheetSelection, cell: CellPosition): boolean {
  const { rows, columns } = alongRange(selection.activeRange.getType(), { rows: 1, columns: 1 })
  if (!rows && !columns) return false
  const { r1, c1 } = view.visibleCellRange
  return scrollCellIntoView(view, rows ? cell.row : r1, columns ? cell.column : c1)
}
