import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { Point } from '../../../common/graphics/matrix-2d'
import { pointerState } from '../../../common/input/pointer-state'
import { isOnSelectedText, selectedTextEnds } from '../../../common/page/text-ends'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { BookView } from '../book/book-view'
import { openCellEditor } from '../book/cell-editing'
import { moveSelectionPoint } from '../book/selection-moves'
import { isOverEditor } from '../cell-editor/editor-pointer'
import {
  drawingCursorAt,
  isBesideDrawings,
  pressDrawings,
  selectedDrawingsBox,
  watchShapeCaret,
} from '../drawings/drawing-gestures'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { tableAtCorner, tableResizeDrag } from '../filters/table-resize'
import { maySelect, rangeAtPoint } from '../selection/selection-from-pointer'
import { layerAtPoint, pressLayer } from '../sheet-painting/pane-elements'
import { scrollStep } from '../sheet/visible-range'
import { DragScroll } from './drag-scroll'
import { type GridDrag, resizeDrag } from './grid-drags'
import { isOnActiveCell, startPress, targetAtPoint } from './grid-press'
import type { GridTouchManager } from './grid-touch-manager'
import { tapTiming } from './tap-timing'
import { canvasPointOf, describeSelection, isOnSelection, lastEdges } from './touched-selection'

const noKeys = { shiftKey: false, ctrlKey: false, metaKey: false }

/** Taps, long presses and drags of a finger on the grid. Points are in layout pixels of the view. */
export class FingerPress {
  private readonly view: BookView
  private readonly getManager: () => GridTouchManager
  /** Called when the finger changes the selection. */
  private readonly onSelect: () => void
  private drag: GridDrag | undefined
  private readonly dragScroll = new DragScroll((columns, rows) => this.scrollBy(columns, rows))
  /** Whether releasing the finger opens the context menu, after a tap on something that was selected already. */
  private opensMenu = false
  /** Whether a drawing was tapped. Its menu opens when the finger leaves. */
  private isTapOnDrawing = false
  /**
   * Point of a tap beside all drawings while one is selected, or undefined. If the tap hits a handle, it is meant for
   * the cell there, unless the finger drags the handle.
   */
  private tapBeside: Point | undefined
  /** Returns whether a tap on a drawing was on the cursor in its text. Undefined if it can't have been. */
  private wasOnCaret: (() => boolean) | undefined

  constructor(view: BookView, getManager: () => GridTouchManager, onSelect: () => void) {
    this.view = view
    this.getManager = getManager
    this.onSelect = onSelect
  }

  /** Begins a tap, or a long press if `isTap` is false. */
  begin(point: Point, isTap: boolean): void {
    const { view } = this
    const canvasPoint = canvasPointOf(point)
    const isFirstTap = isTap && pointerState.clickCount === 1 && !view.cellEditor.isOpen
    this.opensMenu = isFirstTap && isOnSelectedText(drawingObjectsOf(view).controller, point)
    if (this.opensMenu) return
    this.wasOnCaret = isFirstTap ? watchShapeCaret(view, point) : undefined
    // While a drawing is selected, the selected cells aren't marked, and a touch on them begins a new selection.
    const wereCellsMarked = !view.isDrawingSelected
    const isForDrawings = !isOverEditor(view.cellEditor, canvasPoint) && !(isTap && isOnButton(view, canvasPoint))
    this.tapBeside = isTap && isForDrawings && isBesideDrawings(view, canvasPoint) ? canvasPoint : undefined
    const drawingDrag = isForDrawings ? pressDrawings(view, canvasPoint, true, !isTap) : undefined
    if (drawingDrag) {
      this.drag = drawingDrag
      this.isTapOnDrawing = isTap
      return
    }
    this.pressCells(canvasPoint, isTap, wereCellsMarked)
  }

  private pressCells(canvasPoint: Point, isTap: boolean, wereCellsMarked: boolean): void {
    const { view } = this
    if (isTap && !view.cellEditor.isOpen && pressLayer(view.activeSheetView, canvasPoint.x, canvasPoint.y)) return
    const { kind } = targetAtPoint(view, canvasPoint)
    if (kind === 'outline') {
      this.drag = isTap ? startPress(view, canvasPoint, 1, noKeys) : undefined
      return
    }
    const isDouble = isTap && (tapTiming()?.cell_isDoubleClick() ?? pointerState.clickCount === 2)
    const isInText = isOverEditor(view.cellEditor, canvasPoint)
    if (isDouble && !isInText && !view.isPickingReferences && isOnActiveCell(view, canvasPoint)) {
      openCellEditor(view, { press: canvasPoint })
      return
    }
    const isSelected =
      wereCellsMarked && !isInText && !view.cellEditor.isOpen && isOnSelection(view, canvasPoint, isTap)
    this.opensMenu = isTap && isSelected
    if (this.opensMenu) return this.activateCell(canvasPoint)
    if (isSelected) {
      this.drag = this.selectOnMove(canvasPoint)
      return
    }
    this.onSelect()
    if (isTap && !isDouble && (kind === 'ColumnResize' || kind === 'RowResize')) this.selectAt(canvasPoint)
    else this.drag = startPress(view, canvasPoint, isDouble ? 2 : 1, noKeys)
    if (isTap && tapTiming()?.cell_shouldRefocusOnSelection()) view.textInput?.showKeyboard()
  }

  /**
   * Makes the touched cell the active one, so that typing goes there. The selection stays as it is. Does nothing for a
   * touch on a header.
   */
  private activateCell({ x, y }: Point): void {
    const { activeSheetView } = this.view
    const { selection } = activeSheetView.model
    const touched = rangeAtPoint(activeSheetView, x, y)
    if (!touched?.isOneCell()) return
    const { r1: row, c1: column } = touched
    const { activeCell } = selection
    if (activeCell.row === row && activeCell.column === column) return
    if (!selection.containsRange(touched) || !maySelect(activeSheetView.model, { row, column })) return
    const isTouched = (range: CellRectangle): boolean => range.contains(touched)
    if (!isTouched(selection.activeRange)) selection.activeIndex = selection.ranges.findIndex(isTouched)
    selection.activeCell = { row, column }
    this.onSelect()
    this.view.requestMarks()
  }

  /**
   * Returns the drag after a long press on selected cells. They stay selected for the menu that opens next, unless the
   * finger moves to select others.
   */
  private selectOnMove(canvasPoint: Point): GridDrag {
    let drag: GridDrag | undefined
    return {
      move: point => {
        if (!drag && this.getManager().gesture?.isMoved) {
          this.onSelect()
          drag = startPress(this.view, canvasPoint, 1, noKeys)
        }
        return drag?.move(point)
      },
      end: () => (drag ? drag.end() : this.activateCell(canvasPoint)),
      cancel: () => drag?.cancel(),
    }
  }

  /** Begins to resize the selected columns or rows, or the table whose corner was touched. */
  beginResize(point: Point): void {
    this.drag = this.resizeAt(point)
  }

  private resizeAt(point: Point): GridDrag | undefined {
    const { view } = this
    const canvasPoint = canvasPointOf(point)
    const tap = (): void => {
      this.begin(point, true)
      this.drag?.end()
      this.drag = undefined
    }
    const table = tableAtCorner(view.activeSheetView, canvasPoint, { isFinger: true })
    if (table) return tableResizeDrag(view, table, tap)
    const { RangeRow } = c_oZylSelectionType
    const { type } = describeSelection(view)
    const { c2, r2 } = view.activeSheetView.model.selection.activeRange
    const edges = lastEdges(view, this.getManager().endHandle)
    if (!edges) return undefined
    const edge = canvasPointOf(edges)
    const resize =
      type === RangeRow
        ? resizeDrag(view, r2, true, edge.y - canvasPoint.y)
        : resizeDrag(view, c2, false, edge.x - canvasPoint.x)
    const end = (): void => {
      if (this.getManager().gesture?.isMoved) return resize.end()
      resize.cancel()
      tap()
    }
    return { ...resize, end }
  }

  /** Selects what is at the point. Used for a tap on an edge that only a dragging finger moves. */
  private selectAt({ x, y }: Point): void {
    this.onSelect()
    // As after other taps, the focus moves from the formula bar to the cell, where typing continues.
    this.view.cellEditor.isInBar = false
    moveSelectionPoint(this.view, x, y, { isStart: true, isPointer: true })
  }

  move(point: Point): void {
    if (this.drag) this.dragScroll.follow(this.drag, canvasPointOf(point))
  }

  /** Scrolls by steps of the scroll bars. This goes through the scroller, so that it knows the new position. */
  private scrollBy(columns: number, rows: number): void {
    const { scroller } = this.getManager()
    const side = this.view.activeSheetView.isRightToLeft ? 1 : -1
    scroller?.scrollTo(scroller.offset.x + side * columns * scrollStep, scroller.offset.y - rows * scrollStep)
  }

  end(): void {
    const isTapOnDrawing = this.isTapOnDrawing && !this.getManager().gesture?.isMoved
    if (isTapOnDrawing && this.tapBeside) {
      this.cancel()
      drawingObjectsOf(this.view).deselect()
      this.pressCells(this.tapBeside, true, false)
      return this.end()
    }
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    drag?.end()
    const { controller } = drawingObjectsOf(this.view)
    const isSelected = selectedDrawingsBox(this.view) !== undefined || selectedTextEnds(controller) !== undefined
    const opensDrawingMenu = isTapOnDrawing && (isSelected || this.wasOnCaret?.())
    this.isTapOnDrawing = false
    if (!this.opensMenu && !opensDrawingMenu) return
    this.opensMenu = false
    this.getManager().showMenu()
  }

  cancel(): void {
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    this.opensMenu = this.isTapOnDrawing = false
    drag?.cancel()
  }
}

/**
 * Whether a finger at this point means a button over the cells, such as that of a filter, and not a drawing beside it.
 * Fingers hit drawings from a distance. If a drawing is selected, the finger can also be about to drag a handle.
 */
function isOnButton(view: BookView, point: Point): boolean {
  const hit = view.isDrawingSelected ? undefined : layerAtPoint(view.activeSheetView, point.x, point.y)
  return hit?.layer.press !== undefined && !hit.isBeside && drawingCursorAt(view, point) === undefined
}
