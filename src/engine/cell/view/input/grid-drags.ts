/** Drags that follow a pointer which was pressed on the grid. Points are in pixels of the canvas. */
import type { Point } from '../../../common/graphics/matrix-2d'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { getPromotedRange } from '../../model/fill/promote'
import { Range } from '../../model/range/range'
import { setColumnsHidden, setColumnWidth, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import { getFrozenCell } from '../../model/sheet-settings'
import type { BookView } from '../book/book-view'
import { moveSelectionPoint } from '../book/selection-moves'
import { pointerMove } from '../cell-editor/editor-pointer'
import { leaveHiddenCells } from '../selection/change-selection'
import { autoScrollDirection, type ScrollDelta } from '../selection/selection-scroll'
import { outlineRange, OutlinePart } from '../sheet-painting/range-outlines'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import { setFrozenCell } from '../sheet/freeze-panes'
import {
  drawColumnResizeGuide,
  drawFrozenLineGuide,
  drawRowResizeGuide,
  type MouseMoveInfo,
} from '../sheet/resize-guides'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import { fillFrom } from './cell-fill'

/**
 * A running drag on the grid. There is only one at a time, which ends with exactly one call of `end()` or `cancel()`.
 */
export interface GridDrag {
  /** Moves the drag to a point. Returns the direction in which the sheet scrolls while the pointer stays there. */
  move(point: Point): ScrollDelta | undefined
  end(): void
  /** Restores the state before the press. */
  cancel(): void
}

/** Moves the end of the selection. `before` restores the previous selection. */
export function selectionDrag(view: BookView, before: () => void): GridDrag {
  return {
    move: ({ x, y }) => moveSelectionPoint(view, x, y, { isStart: false, isPointer: true }),
    end() {
      // The name box has shown the size of the selection during the drag.
      view.bus.trigger('refreshSelectionName')
      view.bus.trigger('selectionChanged')
    },
    cancel: before,
  }
}

/** Selects text in the cell editor. */
export function textDrag({ cellEditor }: BookView): GridDrag {
  return {
    move(point) {
      pointerMove(cellEditor, point)
      return undefined
    },
    end() {},
    cancel() {},
  }
}

// Sizes of rows and columns

/**
 * Returns the rows or columns to resize, as pairs of the first and last index. These are all selected ones if `line` is
 * one of them and they are selected as a whole; otherwise only `line`.
 */
function chosenLines({ model }: SheetGridView, line: number, areRows: boolean): readonly (readonly [number, number])[] {
  const spans = model.selection.ranges.map(({ r1, c1, r2, c2 }): readonly [number, number] =>
    areRows ? [r1, r2] : [c1, c2],
  )
  const { RangeRow, RangeCol, RangeMax } = c_oZylSelectionType
  const areWhole = model.selection.ranges.every(range => {
    const type = range.getType()
    return type === RangeMax || type === (areRows ? RangeRow : RangeCol)
  })
  return areWhole && spans.some(([first, last]) => first <= line && line <= last) ? spans : [[line, line]]
}

/**
 * Resizes a row or column. `grip` is the distance from the pointer to the edge of the row or column, in pixels of the
 * canvas.
 */
export function resizeDrag(view: BookView, line: number, areRows: boolean, grip: number): GridDrag {
  const { activeSheetView: sheetView } = view
  let size: MouseMoveInfo | undefined
  // The grid line is the last pixel of a column or row.
  const distance = grip + (sheetView.isRightToLeft && !areRows ? 1 : -1)
  return {
    move({ x, y }) {
      size = areRows
        ? drawRowResizeGuide(sheetView, line, y, distance)
        : drawColumnResizeGuide(sheetView, line, x, distance)
      view.bus.trigger('zyl_onMouseMove', [size])
      return undefined
    },
    end() {
      redrawSelectionMarks(sheetView)
      if (size) resizeLines(view, sheetView, line, areRows, size)
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}

function resizeLines(
  view: BookView,
  sheetView: SheetGridView,
  line: number,
  areRows: boolean,
  { sizeInUnits, sizeInPixels }: MouseMoveInfo,
): void {
  const { model } = sheetView
  if (!view.editor.permits('edit')) return view.editor.refuse()
  if (model.isForbidden(areRows ? 'formatRows' : 'formatColumns')) return
  view.coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (!isGranted) return
    model.workbook.history.runAction(ActionDescription.Unnamed, () => {
      for (const [first, last] of chosenLines(sheetView, line, areRows)) {
        if (sizeInPixels === 0) (areRows ? setRowsHidden : setColumnsHidden)(model, true, first, last)
        else if (areRows) setRowHeight(model, sizeInUnits, first, last, true)
        else setColumnWidth(model, sizeInPixels / model.workbook.maxDigitWidth, first, last)
      }
      leaveHiddenCells(sheetView)
    })
  })
}

type LineFit = (view: SheetGridView, line: number, areRows: boolean) => void

let lineFit: LineFit | undefined

/** Sets the function that fits a row or column to its contents. */
export function registerLineFit(fit: LineFit): void {
  lineFit = fit
}

/** Fits a row or column to its contents. Called for a double click on its edge, also in read-only mode. */
export function fitLine({ activeSheetView }: BookView, line: number, areRows: boolean): void {
  lineFit?.(activeSheetView, line, areRows)
}

/**
 * Moves the line after the frozen rows or columns. If it is dropped before the first one, none of them are frozen any
 * more.
 */
export function frozenLineDrag(view: BookView, target: 'FrozenColumnsLine' | 'FrozenRowsLine'): GridDrag {
  const { activeSheetView: sheetView } = view
  let last: Point | undefined
  return {
    move(point) {
      last = point
      drawFrozenLineGuide(sheetView, point.x, point.y, target)
      return undefined
    },
    end() {
      redrawSelectionMarks(sheetView)
      if (!last) return
      if (!view.editor.permits('edit')) return view.editor.refuse()
      const { c1, r1 } = getFrozenCell(sheetView.model)
      const options = { noExtrapolation: true, snapToAnchor: true }
      const columns = (columnAtX(sheetView, last.x, options)?.column ?? -1) + 1
      const rows = (rowAtY(sheetView, last.y, options)?.row ?? -1) + 1
      if (target === 'FrozenColumnsLine') setFrozenCell(sheetView, columns, r1)
      else setFrozenCell(sheetView, c1, rows)
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}

// Filling

/**
 * Distance from the edge of a cell, in layout pixels, that the pointer must reach to fill the cell. In small cells, it
 * is enough to reach their middle. The fill handle is at a corner, so that somebody who drags it along an edge or to
 * another corner doesn't mean the cells behind it.
 */
const fillReach = 8

/**
 * Repeats the selected cells, or continues them as a series, up to the pointer. Only one direction is filled. If the
 * pointer is inside the selection, the selected cells after it are emptied.
 */
export function fillDrag(view: BookView, isCopy: () => boolean): GridDrag {
  const { activeSheetView: sheetView } = view
  const { model } = sheetView
  const source = model.selection.activeRange
  const reachIn = (size: number): number => Math.min(fillReach * sheetView.pixelRatio, size / 2)
  const columnAt = (x: number): number => {
    const hit = columnAtX(sheetView, x)
    if (!hit || hit.column <= source.c2) return hit?.column ?? source.c2
    const reach = reachIn(hit.right - hit.left)
    const before = columnAtX(sheetView, x + (sheetView.isRightToLeft ? reach : -reach))
    return Math.max(before?.column ?? 0, source.c2)
  }
  const rowAt = (y: number): number => {
    const hit = rowAtY(sheetView, y)
    if (!hit || hit.row <= source.r2) return hit?.row ?? source.r2
    return Math.max(rowAtY(sheetView, y - reachIn(hit.bottom - hit.top))?.row ?? 0, source.r2)
  }
  let fill = { isVertical: true, count: 0 }
  return {
    move({ x, y }) {
      const [column, row] = [columnAt(x), rowAt(y)]
      const along = (at: number, first: number, last: number): number =>
        at < first ? at - first : at > last ? at - first : at === last ? 0 : at - first + 1
      const [rows, columns] = [along(row, source.r1, source.r2), along(column, source.c1, source.c2)]
      const down = distance(row, source.r1, source.r2)
      const aside = distance(column, source.c1, source.c2)
      // Within the selection, the pointer shortens it in the direction in which more cells are removed.
      const isVertical = down + aside > 0 ? down >= aside : source.r2 - row >= source.c2 - column
      fill = { isVertical, count: isVertical ? rows : columns }
      redrawSelectionMarks(sheetView)
      const range = getPromotedRange(source, fill.isVertical, fill.count)
      outlineRange(sheetView, range, OutlinePart.DragOutline, viewSettings().selectionColor)
      return autoScrollDirection(sheetView, x, y)
    },
    end() {
      redrawSelectionMarks(sheetView)
      fillFrom(view, new Range(model, source), { ...fill, isCopy: isCopy() })
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}

const distance = (at: number, first: number, last: number): number => Math.max(first - at, at - last, 0)
