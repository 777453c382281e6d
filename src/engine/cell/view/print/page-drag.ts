/** Dragging the edges of pages and print ranges in the page break preview. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { changePageBreak } from '../../model/page/page-breaks'
import type { BookView } from '../book/book-view'
import type { GridDrag } from '../input/grid-drags'
import { outlineRange, OutlinePart } from '../sheet-painting/range-outlines'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import type { PageEdgeHit } from '../sheet/grip-hit-tests'
import { changePrintRange } from './page-options'

const dragColor = 0x0000d0

/**
 * Starts to drag an edge of a page or print range. `tap` is called if the pointer is released without having moved.
 * Returns undefined if `hit` is no such edge, and in read-only mode.
 */
export function pageEdgeDrag(view: BookView, hit: PageEdgeHit, tap: () => void): GridDrag | undefined {
  const { activeSheetView: sheetView } = view
  const { range: start, kind } = hit
  if (!start || !kind || !view.editor.permits('edit')) return undefined
  const [movesColumns, movesRows] = [hit.cursor !== 'ns-resize', hit.cursor !== 'ew-resize']
  let cell: { readonly row: number; readonly column: number } | undefined
  return {
    move({ x, y }) {
      cell = {
        row: rowAtY(sheetView, y)?.row ?? hit.row,
        column: columnAtX(sheetView, x)?.column ?? hit.column,
      }
      redrawSelectionMarks(sheetView)
      outlineRange(sheetView, resized(start, hit, cell, movesColumns, movesRows), OutlinePart.DragOutline, dragColor)
      return undefined
    },
    end() {
      const { model } = sheetView
      if (!cell) return tap()
      if (kind === 'printRange') {
        const end = resized(start, hit, cell, movesColumns, movesRows)
        if (!end.isEqual(start)) {
          model.workbook.history.runAction(ActionDescription.Unnamed, () => changePrintRange(model, start, end))
        }
      } else {
        moveBreak(view, start, movesRows, movesRows ? [hit.row, cell.row] : [hit.column, cell.column])
      }
      redrawSelectionMarks(sheetView)
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}

function resized(
  { r1, c1, r2, c2 }: CellRectangle,
  hit: PageEdgeHit,
  { row, column }: { readonly row: number; readonly column: number },
  movesColumns: boolean,
  movesRows: boolean,
): CellRectangle {
  const columns = !movesColumns ? [c1, c2] : hit.column === c2 ? [c1, column] : [column, c2]
  const rows = !movesRows ? [r1, r2] : hit.row === r2 ? [r1, row] : [row, r2]
  const sorted = ([one = 0, other = 0]: readonly number[]) => [Math.min(one, other), Math.max(one, other)] as const
  const [[left, right], [top, bottom]] = [sorted(columns), sorted(rows)]
  return new CellRectangle(left, top, right, bottom)
}

/**
 * Moves a page break in front of the row or column where it is dropped. On an edge of the print range or outside it,
 * the break is removed.
 */
function moveBreak(
  view: BookView,
  range: CellRectangle,
  areRows: boolean,
  [from, to]: readonly [edge: number, dropped: number],
): void {
  const { model } = view.activeSheetView
  if (from === to) return
  const breaks = areRows ? model.rowBreaks : model.columnBreaks
  const old = breaks.find(from) ?? breaks.find(from + 1)
  const [first, last] = areRows ? [range.r1, range.r2] : [range.c1, range.c2]
  const isInside = to > first && to <= last
  const extent = { min: 0, max: areRows ? lastSheetColumn : lastSheetRow }
  if (old || isInside) {
    changePageBreak(model, !areRows, old?.id, isInside ? { id: to, manual: true, ...(old ? {} : extent) } : undefined)
  }
}
