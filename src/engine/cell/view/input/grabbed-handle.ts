import type { Point } from '../../../common/graphics/matrix-2d'
import type { DocumentPoint } from '../../../common/input/touch/touch-delegate'
import { dragTextEnd } from '../../../common/page/text-ends'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { BookView } from '../book/book-view'
import { moveSelectionPoint } from '../book/selection-moves'
import { pickWritten } from '../cell-editor/picked-references'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { paneAtPoint, rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { canvasPointOf } from './touched-selection'

interface SelectionEnds {
  readonly start: DocumentPoint
  readonly end: DocumentPoint
}

/**
 * The handle that a finger has grabbed: that of selected cells or text, or the corner of a range in the edited formula.
 */
export class GrabbedHandle {
  private readonly view: BookView
  /** Called when the finger changes which cells are selected. */
  private readonly onSelect: () => void
  /** The active cell before a selection handle was grabbed. Undefined if none was. */
  private anchor: CellPosition | undefined
  /**
   * Whether a grabbed corner of a formula's range is at the bottom left or top right, where other selections have no
   * handle.
   */
  private isRising = false
  /** Moves the grabbed end of the selected text in a drawing. Undefined if no such end is grabbed. */
  private moveTextEnd: ((point: Point) => void) | undefined

  constructor(view: BookView, onSelect: () => void) {
    this.view = view
    this.onSelect = onSelect
  }

  /**
   * Grabs the corner of a reference in the edited formula if the point is nearer to it than `reach`, in layout pixels.
   * Its cells can then be changed as if they had just been picked. Returns the selection handle on that side.
   */
  grabFormulaCorner(point: Point, reach: number): 'start' | 'end' | undefined {
    const { view } = this
    const { cellEditor, activeSheetView, picked } = view
    const { model } = activeSheetView
    this.isRising = false
    if (!cellEditor.isOpen) return undefined
    const findCorner = (range: CellRectangle) => cornerNear(activeSheetView, range, point, reach)
    let cells = cellEditor.picked && picked
    if (!cells) {
      // After an operator, a tap picks other cells instead. After a suggested range, it can also grab a corner.
      const canGrab = cellEditor.picked !== undefined || !view.isPickingReferences
      cells = canGrab ? pickWritten(cellEditor, model, range => findCorner(range) !== undefined) : undefined
      if (cells) view.picked = cells
    }
    const corner = cells?.sheet === model ? findCorner(cells.selection.activeRange) : undefined
    if (!corner) return undefined
    this.isRising = corner.isRising
    return corner.handle
  }

  /** Returns the places of both handles. `corners` are the first and the last corner of the selection. */
  placesFor(corners: SelectionEnds): SelectionEnds {
    if (!this.isRising || !this.view.cellEditor.picked) return corners
    const { start, end } = corners
    return { start: { ...start, y: end.y }, end: { ...end, y: start.y } }
  }

  grab(handle: 'start' | 'end'): void {
    this.moveTextEnd = this.view.isDrawingSelected
      ? dragTextEnd(drawingObjectsOf(this.view).controller, handle)
      : undefined
    if (this.moveTextEnd) return
    const { shownSelection: selection, activeSheetView } = this.view
    const { r1, c1, r2, c2 } = selection.activeRange
    this.anchor = selection.activeCell
    // The range is extended from the corner that stays fixed. The start handle is on the left in every sheet, also in
    // right-to-left ones.
    const isLast = (handle === 'start') !== activeSheetView.isRightToLeft
    selection.activeCell = { row: (handle === 'start') === this.isRising ? r1 : r2, column: isLast ? c2 : c1 }
  }

  /** Makes the former active cell active again after a handle was dragged, or the first one if that was deselected. */
  release(): void {
    const { view, anchor } = this
    if (!anchor) return
    this.anchor = undefined
    const selection = view.shownSelection
    const { activeRange } = selection
    const isInside = activeRange.containsCell(anchor.row, anchor.column)
    selection.activeCell = isInside ? anchor : { row: activeRange.r1, column: activeRange.c1 }
    view.requestMarks()
  }

  move(point: Point): void {
    if (this.moveTextEnd) return this.moveTextEnd(point)
    const { x, y } = canvasPointOf(point)
    this.onSelect()
    moveSelectionPoint(this.view, x, y, { isStart: false, isPointer: true })
  }
}

/** Returns the corner of a range that is nearer to the point than `reach`, in layout pixels. Undefined if none is. */
function cornerNear(
  sheetView: SheetGridView,
  range: CellRectangle,
  point: Point,
  reach: number,
): { readonly handle: 'start' | 'end'; readonly isRising: boolean } | undefined {
  const { x, y } = canvasPointOf(point)
  const canvasX = sheetView.toCanvasX(x)
  const pane = paneAtPoint(sheetView, canvasX, y)
  if (!pane?.range.intersects(range)) return undefined
  const { left, top, right, bottom } = rangeArea(sheetView, range, pane)
  const [isFirst, isTop] = [canvasX - left < right - canvasX, y - top < bottom - y]
  const distance = Math.hypot(canvasX - (isFirst ? left : right), y - (isTop ? top : bottom))
  if (distance >= reach * sheetView.pixelRatio) return undefined
  const isEnd = isFirst === sheetView.isRightToLeft
  return { handle: isEnd ? 'end' : 'start', isRising: isTop === isEnd }
}
