/** Draws lines on the overlay while a frozen line, or the edge of a column or row, is dragged. */
import { devicePixelsToLayout } from '../../../common/base/platform'
import { charactersOfPixels } from '../../model/sheet-format'
import { eraseSelectionMarks, redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { columnAtX, rowAtY } from './cell-hit-tests'
import type { SheetGridView } from './sheet-grid-view'
import { pointsOfPixels } from './sheet-metrics'
import { viewSettings } from './view-settings'

/** Kinds of drags about which the interface shows information. */
interface MouseMoveKinds {
  none: true
  ResizeColumn: true
  ResizeRow: true
}

/** Information that the interface shows beside the pointer. */
export interface MouseMoveInfo {
  readonly kind: keyof MouseMoveKinds
  /** Width of a column in characters, or height of a row in points. */
  readonly sizeInUnits: number
  readonly sizeInPixels: number
  /** Horizontal position in layout pixels. */
  readonly x: number
  /** Vertical position in layout pixels. */
  readonly y: number
}

/** Draws the frozen line where it would be if it were dropped. */
export function drawFrozenLineGuide(
  view: SheetGridView,
  x: number,
  y: number,
  target: 'FrozenColumnsLine' | 'FrozenRowsLine',
): void {
  clearGuides(view)
  const options = { noExtrapolation: true, snapToAnchor: true }
  if (target === 'FrozenColumnsLine') {
    const column = columnAtX(view, x, options)
    if (!column || column.column + 1 >= view.columnCount) return
    drawVerticalGuide(view, column.right - 1)
  } else {
    const row = rowAtY(view, y, options)
    if (!row || row.row + 1 >= view.rowCount) return
    drawHorizontalGuide(view, row.bottom - 1)
  }
}

/**
 * Draws the new edges of a column and returns the width that it would have. `dx` is the distance from the pointer to
 * the column's edge.
 */
export function drawColumnResizeGuide(view: SheetGridView, column: number, x: number, dx: number): MouseMoveInfo {
  const { visibleCellRange, frozenColumns, columnZoom, cellCanvas, isRightToLeft, model } = view
  const pointer = x + dx
  // Frozen columns don't scroll.
  const scrolled =
    column < frozenColumns ? 0 : view.horizontalOffset(visibleCellRange.c1) - view.frozenOffsets().offsetX
  const left = view.columnLeft(column) - scrolled - 1
  const distance = isRightToLeft ? cellCanvas.width - left - pointer : pointer - left
  const width = Math.max(0, Math.round(distance / columnZoom))
  clearGuides(view)
  drawVerticalGuide(view, left)
  drawVerticalGuide(view, view.toCanvasX(pointer))
  return {
    kind: 'ResizeColumn',
    sizeInUnits: charactersOfPixels(width, model.workbook.maxDigitWidth),
    sizeInPixels: width,
    x: devicePixelsToLayout(isRightToLeft ? cellCanvas.width - left : left + view.columnWidth(column)),
    y: devicePixelsToLayout(view.cellsTop),
  }
}

export function drawRowResizeGuide(view: SheetGridView, row: number, y: number, dy: number): MouseMoveInfo {
  const { visibleCellRange, frozenRows, zoom, cellsLeft } = view
  const pointer = y + dy
  const scrolled = row < frozenRows ? 0 : view.verticalOffset(visibleCellRange.r1) - view.frozenOffsets().offsetY
  const top = view.rowTop(row) - scrolled - 1
  const height = Math.max(0, Math.round((pointer - top) / zoom))
  clearGuides(view)
  drawHorizontalGuide(view, top)
  drawHorizontalGuide(view, pointer)
  return {
    kind: 'ResizeRow',
    sizeInUnits: pointsOfPixels(view, height),
    sizeInPixels: height,
    x: devicePixelsToLayout(view.toCanvasX(cellsLeft)),
    y: devicePixelsToLayout(top + view.rowHeight(row)),
  }
}

function clearGuides(view: SheetGridView): void {
  eraseSelectionMarks(view)
  redrawSelectionMarks(view)
}

/** Draws a vertical line. In a right-to-left sheet, x is measured from the right edge of the canvas. */
function drawVerticalGuide(view: SheetGridView, x: number): void {
  const { overlayCanvas } = view
  overlayCanvas?.setFillColor(viewSettings().resizeGuideColor)
  overlayCanvas?.fillRect(view.toCanvasX(x, 1), 0, 1, overlayCanvas.height)
}

function drawHorizontalGuide({ overlayCanvas }: SheetGridView, y: number): void {
  overlayCanvas?.setFillColor(viewSettings().resizeGuideColor)
  overlayCanvas?.fillRect(0, y, overlayCanvas.width, 1)
}
