/** Resizes tables by dragging the corner of their last cell. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { Point } from '../../../common/graphics/matrix-2d'
import { CellRectangle } from '../../model/cell-rectangle'
import { resizeTable } from '../../model/filters/table-structure'
import { hasArrayFormula } from '../../model/structure/structure-checks'
import type { TablePart } from '../../model/tables/table-part'
import type { BookView } from '../book/book-view'
import type { GridDrag } from '../input/grid-drags'
import { outlineRange, OutlinePart } from '../sheet-painting/range-outlines'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { paneAtPoint } from '../sheet/cell-geometry'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import { tableResizeCornerAt } from '../sheet/grip-hit-tests'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'

/** Largest distance from the corner, in layout pixels, at which a finger still hits it. */
const fingerReach = 16

/**
 * Returns the table that can be resized by dragging from a point of the canvas. This is the outer corner of the table's
 * last cell.
 */
export function tableAtCorner(
  view: SheetGridView,
  { x, y }: Point,
  { isFinger = false } = {},
): Readonly<TablePart> | undefined {
  const { model, bookView, pixelRatio } = view
  const canvasX = view.toCanvasX(x)
  const pane = paneAtPoint(view, canvasX, y)
  if (!pane || model.tables.length === 0 || model.isForbidden()) return undefined
  if (bookView.bus.trigger('canEdit') === false) return undefined
  const reach = isFinger ? fingerReach * pixelRatio : 0
  const hit = tableResizeCornerAt(view, pane.range, canvasX, y, pane.offsetX, pane.offsetY, reach)
  return hit ? model.tables[hit.tableIndex] : undefined
}

/** Returns the error that prevents a table from having this range, or undefined if there is none. */
export function checkTableResizeRange({ model }: SheetGridView, range: CellRectangle): ErrorId | undefined {
  const { TableResizeRangeError, TableResizeOverlapError, TableResizeContentError } = c_oZylError.ID
  const [table, ...others] = model.tables.filter(({ ref }) => ref?.intersects(range))
  const { ref, hasHeaderRow, hasTotalsRow } = table ?? {}
  if (!ref || range.height === 1 || range.r1 !== ref.r1) return TableResizeRangeError
  if (range.height - Number(hasHeaderRow) - Number(hasTotalsRow) < 1) return TableResizeRangeError
  if (others.length > 0) return TableResizeOverlapError
  const isBlocked = model.merges.meeting(range).length > 0 || hasArrayFormula(model, range)
  if (isBlocked || model.autoFilter?.ref?.intersects(range)) return TableResizeRangeError
  const { c1, c2 } = ref.union(range)
  const totals = new CellRectangle(c1, range.r2, c2, range.r2)
  const landsOnCells = hasTotalsRow && range.r2 !== ref.r2 && model.hasContents(totals)
  return landsOnCells ? TableResizeContentError : undefined
}

/**
 * Starts resizing a table, whose first cell stays. If the pointer doesn't move, `tap` is called to handle a tap on the
 * cell below the pointer.
 */
export function tableResizeDrag(view: BookView, { ref, name }: Readonly<TablePart>, tap: () => void): GridDrag {
  const { activeSheetView: sheetView } = view
  const { model } = sheetView
  let range: CellRectangle | undefined
  let start: Point | undefined
  return {
    move({ x, y }) {
      if (!ref) return undefined
      start ??= { x, y }
      // A finger can begin outside of the table, and hardly ever moves straight.
      const reach = fingerReach * sheetView.pixelRatio
      const column = Math.abs(x - start.x) > reach ? columnAtX(sheetView, x)?.column : undefined
      const row = Math.abs(y - start.y) > reach ? rowAtY(sheetView, y)?.row : undefined
      range = new CellRectangle(ref.c1, ref.r1, Math.max(ref.c1, column ?? ref.c2), Math.max(ref.r1, row ?? ref.r2))
      redrawSelectionMarks(sheetView)
      outlineRange(sheetView, range, OutlinePart.DragOutline, viewSettings().selectionColor)
      return undefined
    },
    end() {
      redrawSelectionMarks(sheetView)
      if (!range || !ref) return tap()
      if (range.isEqual(ref)) return
      if (!view.editor.permits('edit')) return view.editor.refuse()
      const refuse = (error: ErrorId): void => {
        view.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
      }
      const newRange = range
      const error = checkTableResizeRange(sheetView, newRange)
      if (error !== undefined) return refuse(error)
      if (model.touchesDeniedUserRange(newRange.union(ref))) return refuse(c_oZylError.ID.UserRangeDeniedError)
      view.coEditing.lock([{ sheetId: model.id, range: newRange.union(ref) }], isGranted => {
        const table = isGranted ? model.tables.find(each => each.name === name) : undefined
        if (!table) return
        const { history } = model.workbook
        const refusal = history.runAction(ActionDescription.Unnamed, () => {
          const answer = resizeTable(model, table, newRange)
          if (answer) history.refuseAction()
          return answer
        })
        if (refusal) refuse(refusal)
      })
    },
    cancel: () => redrawSelectionMarks(sheetView),
  }
}
