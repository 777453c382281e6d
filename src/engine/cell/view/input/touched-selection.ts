/** Describes what is selected on the grid, and finds out whether a finger is on it. */
import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { DocumentRect } from '../../../common/input/touch/touch-delegate'
import { CellRectangle } from '../../model/cell-rectangle'
import type { BookView } from '../book/book-view'
import { drawingSelection } from '../drawings/drawing-requests'
import { rangeAtPoint } from '../selection/selection-from-pointer'
import { isSelectedAt } from './grid-press'

/** Converts a point from layout pixels to canvas pixels. */
export function canvasPointOf({ x, y }: Point): Point {
  const { pixelRatio } = platform.screen
  return { x: x * pixelRatio, y: y * pixelRatio }
}

export function describeSelection(view: BookView): { readonly type: SelectionType; readonly isOneCell: boolean } {
  const { shownSelection, activeSheetView } = view
  const { activeRange } = shownSelection
  const drawings = drawingSelection(view)
  if (drawings) return { type: drawings.type, isOneCell: false }
  const merge = activeSheetView.model.getMergedArea(activeRange.r1, activeRange.c1)
  return { type: activeRange.getType(), isOneCell: activeRange.isOneCell() || merge?.isEqual(activeRange) === true }
}

/**
 * Returns where the last selected column and row end, in layout pixels. `selected` is the position of the selection.
 */
export function lastEdges(view: BookView, selected: DocumentRect | undefined): Point | undefined {
  if (!selected) return undefined
  const { x, y, width, height } = selected
  return { x: view.activeSheetView.isRightToLeft ? x : x + width, y: y + height }
}

/**
 * Whether a tap or long press at the point is on the selection. If whole columns or rows or the whole sheet are selected,
 * only taps on their headers count, so that a tap on a cell selects it. Taps don't count either if all visible cells are
 * selected, because they couldn't end the selection otherwise.
 */
export function isOnSelection(view: BookView, canvasPoint: Point, isTap: boolean): boolean {
  if (!isSelectedAt(view, canvasPoint)) return false
  if (!isTap) return true
  const { type, isOneCell } = describeSelection(view)
  if (type === c_oZylSelectionType.RangeCells) return isOneCell || !coversView(view)
  return rangeAtPoint(view.activeSheetView, canvasPoint.x, canvasPoint.y)?.getType() === type
}

function coversView({ shownSelection, activeSheetView }: BookView): boolean {
  const { visibleCellRange, frozenRows, frozenColumns } = activeSheetView
  const { c1, r1, c2, r2 } = visibleCellRange
  return shownSelection.containsRange(new CellRectangle(frozenColumns ? 0 : c1, frozenRows ? 0 : r1, c2, r2))
}

/**
 * Whether a tap near the edge of the selection is one on the cell or header there. Selected cells can't be tapped in
 * formulas, and those beside the selection can't be tapped if the finger is on a handle.
 */
export function isTapOnCells(view: BookView, point: Point, isOnHandle: boolean): boolean {
  const { activeSheetView, shownSelection, isDrawingSelected, cellEditor } = view
  const { x, y } = canvasPointOf(point)
  const range = isDrawingSelected ? undefined : rangeAtPoint(activeSheetView, x, y)
  if (!range) return false
  return shownSelection.containsRange(range) ? !cellEditor.isOpen : !isOnHandle
}
