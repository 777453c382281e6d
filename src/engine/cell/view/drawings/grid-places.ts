/*
 * Translates between cells and millimetres for the drawings on a sheet, based on what the grid
 * view shows. Both axes offer the same operations: `start` and `size` follow the screen, `lineAt`
 * goes back from an offset to a line, and the exact sizes are free of zoom. `fullSize` also gives
 * hidden lines a size, with `shownSize` telling whether a line is hidden.
 */
import { millimetresPerInch } from '../../../common/base/constants/units'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPlaces, LinePlaces, LineSize } from '../../model/drawings/cell-places'
import { cellAtPoint } from '../sheet/cell-hit-tests'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import {
  defaultRowScale,
  fullWidthOf,
  nextColumnWidth,
  nextRowHeight,
  rowScaleOf,
  unzoomedWidthOf,
} from '../sheet/sheet-metrics'
import { layoutResolution } from '../text/drawing-context'

const columnPixel = millimetresPerInch / layoutResolution
/**
 * A point is 1/72 inch, about 0.353 mm.
 */
const point = millimetresPerInch / 72

/** Returns the positions and sizes of cells as the view shows them, for the drawings on the sheet. */
export function gridPlaces(view: SheetGridView): CellPlaces {
  const { model, cellCanvas, columnRecords } = view
  return {
    isRightToLeft: view.isRightToLeft,
    touchScale: rowScaleOf(view),
    columns: {
      lastLine: lastSheetColumn,
      // Offsets count from the edge of the cell area, without the headers.
      start: column => (view.columnLeft(column) - view.cellsLeft) * cellCanvas.millimetresPerPixelX,
      size: column => view.columnWidth(column) * cellCanvas.millimetresPerPixelX,
      lineAt(offset) {
        const x = offset / cellCanvas.millimetresPerPixelX
        // In a right-to-left view the offset runs from the right edge, so it is mirrored for the
        // hit test. Where no column is hit, the first one is used.
        return cellAtPoint(view, view.isRightToLeft ? cellCanvas.width - x : x, 0, { skipRows: true }).column ?? 0
      },
      exactSize: column =>
        (column < view.columnCount ? columnRecords.unzoomedWidth(column) : unzoomedWidthOf(view, column)) * columnPixel,
      nextSize: column => unzoomedWidthOf(view, column, nextColumnWidth(view)) * columnPixel,
      fullSize(column) {
        const exact = fullWidthOf(view, column) * columnPixel
        // `this` is the `columns` object, so the method must be called on it and not detached.
        return shownSize(this, column) ?? { displayed: exact, exact }
      },
    },
    rows: {
      lastLine: lastSheetRow,
      start: row => (view.rowTop(row) - view.cellsTop) * cellCanvas.millimetresPerPixelY,
      size: row => view.rowHeight(row) * cellCanvas.millimetresPerPixelY,
      lineAt: offset => cellAtPoint(view, 0, offset / cellCanvas.millimetresPerPixelY, { skipColumns: true }).row ?? 0,
      exactSize: row => view.rowPoints(row) * point,
      nextSize: row => (model.rows.getShownHeight(row, model.allRows.hidden) ?? nextRowHeight(view)) * point,
      fullSize(row) {
        const height = model.rows.getFullHeight(row)
        const exact = (height ?? nextRowHeight(view)) * point
        // Also on paper, a hidden row counts with its height on the screen, so that the same drawings are hidden.
        const isScaled = height === undefined && !model.allRows.customHeight
        return shownSize(this, row) ?? { displayed: isScaled ? exact * defaultRowScale : exact, exact }
      },
    },
  }
}

/** Returns the sizes of a line, or undefined if it is hidden. */
function shownSize(lines: LinePlaces, line: number): LineSize | undefined {
  // An exact size of 0 marks a hidden line.
  const exact = lines.exactSize(line)
  return exact > 0 ? { displayed: lines.size(line), exact } : undefined
}
