import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import { pointerState } from '../../../common/input/pointer-state'
import { type FingerTrack, TouchMode } from '../../../common/input/touch/gestures'
import {
  type DocumentRect,
  type MenuPlace,
  menuPlaceWithin,
  MobileTouchDelegateBase,
  type ScrollArea,
  type SelectionBounds,
  TouchMenuKind,
} from '../../../common/input/touch/touch-delegate'
import type { ScrollerState, TouchScroller } from '../../../common/input/touch/touch-scroller'
import { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { BookView } from '../book/book-view'
import type { ViewSize } from '../book/view-canvases'
import { openCellEditor } from '../book/cell-editing'
import { selectionRect } from '../book/selection-rect'
import { moveSelectionPoint } from '../book/selection-moves'
import { maySelect, rangeAtPoint } from '../selection/selection-from-pointer'
import {
  dragTextEnd,
  fingerTrackAt,
  isOnSelectedShapeText,
  pressDrawings,
  selectedDrawingsBox,
  selectedTextEnds,
  shapeCaretPlace,
  shapeCaretRect,
  watchShapeCaret,
} from '../drawings/drawing-gestures'
import { drawingSelection } from '../drawings/drawing-requests'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { forEachLine } from '../cell-editor/editor-drawing'
import { pickWritten } from '../cell-editor/picked-references'
import { isOverEditor } from '../cell-editor/editor-pointer'
import { pressLayer } from '../sheet-painting/pane-elements'
import { paneAtPoint, rangeArea } from '../sheet/cell-geometry'
import {
  horizontalScrollRange,
  scrollPosition,
  scrollStep,
  scrollTo,
  verticalScrollRange,
} from '../sheet/visible-range'
import { tableAtCorner, tableResizeDrag } from '../filters/table-resize'
import { DragScroll } from './drag-scroll'
import { type GridDrag, resizeDrag } from './grid-drags'
import { isOnActiveCell, isSelectedAt, startPress, targetAtPoint } from './grid-press'
import type { GridTouchManager } from './grid-touch-manager'
import { PinchZoom } from './pinch-zoom'
import { tapTiming } from './tap-timing'

const noKeys = { shiftKey: false, ctrlKey: false, metaKey: false }

/** Carries out the touch gestures on the grid. Points are in layout pixels of the view. */
export class GridTouchDelegate extends MobileTouchDelegateBase {
  private readonly view: BookView
  private readonly getManager: () => GridTouchManager
  private readonly pinch: PinchZoom
  private drag: GridDrag | undefined
  private readonly dragScroll = new DragScroll((columns, rows) => this.scrollBy(columns, rows))
  /** The active cell before a selection handle was grabbed. Undefined if none was. */
  private anchor: CellPosition | undefined
  /** Whether the gesture has changed the selection, which is reported when the last finger leaves. */
  private isSelecting = false
  /**
   * Whether a grabbed corner of a formula's range is at the bottom left or top right, where other selections have no
   * handle.
   */
  private isRising = false
  /** Whether releasing the finger opens the context menu, after a tap on something that was selected already. */
  private opensMenu = false
  private endX = 0
  /** Whether a drawing was tapped. Its menu opens when the finger leaves. */
  private isTapOnDrawing = false
  /** Returns whether a tap on a drawing was on the cursor in its text. Undefined if it can't have been. */
  private wasOnCaret: (() => boolean) | undefined
  /** Moves the grabbed end of the selected text in a drawing. Undefined if no such end is grabbed. */
  private moveTextEnd: ((point: Point) => void) | undefined

  constructor(view: BookView, getManager: () => GridTouchManager) {
    super()
    this.view = view
    this.getManager = getManager
    this.pinch = new PinchZoom(view)
  }

  private toCanvas({ x, y }: Point): Point {
    const { pixelRatio } = platform.screen
    return { x: x * pixelRatio, y: y * pixelRatio }
  }

  // Presses

  override pointerDown(_event: PointerEvent, point: Point): void {
    const { mode } = this.getManager()
    this.releaseHandle()
    if (mode === TouchMode.EdgeTrack) this.drag = this.startResize(point)
    else this.press(point, mode !== TouchMode.LongPressDrag)
  }

  /** Handles a tap, or a long press if `isTap` is false. */
  private press(point: Point, isTap: boolean): void {
    const { view } = this
    const canvasPoint = this.toCanvas(point)
    const isFirstTap = isTap && pointerState.clickCount === 1 && !view.cellEditor.isOpen
    this.opensMenu = isFirstTap && isOnSelectedShapeText(view, point)
    if (this.opensMenu) return
    this.wasOnCaret = isFirstTap ? watchShapeCaret(view, point) : undefined
    const drawingDrag = isOverEditor(view.cellEditor, canvasPoint)
      ? undefined
      : pressDrawings(view, canvasPoint, true, !isTap)
    if (drawingDrag) {
      this.drag = drawingDrag
      this.isTapOnDrawing = isTap
      return
    }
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
    const isOnSelection = !isInText && !view.cellEditor.isOpen && this.isOnSelection(canvasPoint, isTap)
    this.opensMenu = isTap && isOnSelection
    if (this.opensMenu) return this.activateCell(canvasPoint)
    if (isOnSelection) {
      this.drag = this.selectOnMove(canvasPoint)
      return
    }
    this.isSelecting = true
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
    this.isSelecting = true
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
          this.isSelecting = true
          drag = startPress(this.view, canvasPoint, 1, noKeys)
        }
        return drag?.move(point)
      },
      end: () => (drag ? drag.end() : this.activateCell(canvasPoint)),
      cancel: () => drag?.cancel(),
    }
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    if (this.drag) this.dragScroll.follow(this.drag, this.toCanvas(point))
  }

  /** Scrolls by steps of the scroll bars. This goes through the scroller, so that it knows the new position. */
  private scrollBy(columns: number, rows: number): void {
    const { scroller } = this.getManager()
    const side = this.view.activeSheetView.isRightToLeft ? 1 : -1
    scroller?.scrollTo(scroller.offset.x + side * columns * scrollStep, scroller.offset.y - rows * scrollStep)
  }

  override pointerUp(): void {
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    drag?.end()
    const isTapOnDrawing = this.isTapOnDrawing && !this.getManager().gesture?.isMoved
    const isSelected = this.getSelectedObject() !== undefined || selectedTextEnds(this.view) !== undefined
    const opensDrawingMenu = isTapOnDrawing && (isSelected || this.wasOnCaret?.())
    this.isTapOnDrawing = false
    if (!this.opensMenu && !opensDrawingMenu) return
    this.opensMenu = false
    this.getManager().showMenu()
  }

  override pointerCancel(): void {
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    this.opensMenu = this.isTapOnDrawing = false
    drag?.cancel()
  }

  /** Called when the last finger has left the screen. */
  gestureEnded(): void {
    const { view } = this
    this.pinch.finish()
    this.releaseHandle()
    if (!this.isSelecting) return
    this.isSelecting = false
    view.bus.trigger('refreshSelectionName')
    view.bus.trigger('selectionChanged')
  }

  drawingTrackAt(point: Point): FingerTrack | undefined {
    return fingerTrackAt(this.view, this.toCanvas(point))
  }

  isDrawingToolInUse(): boolean {
    return !drawingObjectsOf(this.view).controller.isIdle
  }

  isOnTableCorner(point: Point): boolean {
    const { cellEditor, activeSheetView, isDrawingSelected } = this.view
    return (
      !cellEditor.isOpen &&
      !isDrawingSelected &&
      tableAtCorner(activeSheetView, this.toCanvas(point), { isFinger: true }) !== undefined
    )
  }

  /**
   * Whether a tap or long press at the point is on the selection. If the whole sheet is selected, only taps on its
   * corner count, because other taps couldn't end the selection. For the same reason, taps on cells don't count if all
   * visible ones are selected.
   */
  private isOnSelection(canvasPoint: Point, isTap: boolean): boolean {
    if (!isSelectedAt(this.view, canvasPoint)) return false
    if (!isTap) return true
    const { RangeMax, RangeCells } = c_oZylSelectionType
    const { type, isOneCell } = this.describeSelection()
    const touched = rangeAtPoint(this.view.activeSheetView, canvasPoint.x, canvasPoint.y)?.getType()
    if (type === RangeMax && touched !== RangeMax) return false
    return isOneCell || touched !== RangeCells || !this.coversView()
  }

  private coversView(): boolean {
    const { shownSelection, activeSheetView } = this.view
    const { visibleCellRange, frozenRows, frozenColumns } = activeSheetView
    const { c1, r1, c2, r2 } = visibleCellRange
    return shownSelection.containsRange(new CellRectangle(frozenColumns ? 0 : c1, frozenRows ? 0 : r1, c2, r2))
  }

  /**
   * Whether a tap near the edge of the selection is one on the cell or header there. Selected cells can't be tapped in
   * formulas, and those beside the selection can't be tapped if the finger is on a handle.
   */
  isTapOnCells(point: Point, isOnHandle: boolean): boolean {
    const { activeSheetView, shownSelection, isDrawingSelected, cellEditor } = this.view
    const { x, y } = this.toCanvas(point)
    const range = isDrawingSelected ? undefined : rangeAtPoint(activeSheetView, x, y)
    if (!range) return false
    return shownSelection.containsRange(range) ? !cellEditor.isOpen : !isOnHandle
  }

  /**
   * Returns where the last selected column and row end, in layout pixels. `selected` is the position of the selection.
   */
  lastEdges(selected: DocumentRect | undefined): Point | undefined {
    if (!selected) return undefined
    const { x, y, width, height } = selected
    return { x: this.view.activeSheetView.isRightToLeft ? x : x + width, y: y + height }
  }

  private startResize(point: Point): GridDrag | undefined {
    const { view } = this
    const canvasPoint = this.toCanvas(point)
    const tap = (): void => {
      this.press(point, true)
      this.drag?.end()
      this.drag = undefined
    }
    const table = tableAtCorner(view.activeSheetView, canvasPoint, { isFinger: true })
    if (table) return tableResizeDrag(view, table, tap)
    const { RangeRow } = c_oZylSelectionType
    const { type } = this.describeSelection()
    const { c2, r2 } = view.activeSheetView.model.selection.activeRange
    const edges = this.lastEdges(this.getManager().endHandle)
    if (!edges) return undefined
    const edge = this.toCanvas(edges)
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
    this.isSelecting = true
    // As after other taps, the focus moves from the formula bar to the cell, where typing continues.
    this.view.cellEditor.isInBar = false
    moveSelectionPoint(this.view, x, y, { isStart: true, isPointer: true })
  }

  // Handles

  /**
   * Grabs the corner of a reference in the edited formula if the point is nearer to it than `reach`, in layout pixels.
   * Its cells can then be changed as if they had just been picked. Returns the selection handle on that side.
   */
  grabFormulaCorner(point: Point, reach: number): 1 | 2 | undefined {
    const { view } = this
    const { cellEditor, activeSheetView, picked } = view
    const { model, isRightToLeft, pixelRatio } = activeSheetView
    this.isRising = false
    if (!cellEditor.isOpen) return undefined
    const { x, y } = this.toCanvas(point)
    const canvasX = activeSheetView.toCanvasX(x)
    const pane = paneAtPoint(activeSheetView, canvasX, y)
    let handle: 1 | 2 = 1
    const isAtCorner = (range: CellRectangle): boolean => {
      if (!pane?.range.intersects(range)) return false
      const { left, top, right, bottom } = rangeArea(activeSheetView, range, pane)
      const [isFirst, isTop] = [canvasX - left < right - canvasX, y - top < bottom - y]
      if (Math.hypot(canvasX - (isFirst ? left : right), y - (isTop ? top : bottom)) >= reach * pixelRatio) return false
      handle = isFirst === isRightToLeft ? 2 : 1
      this.isRising = isTop === (handle === 2)
      return true
    }
    if (cellEditor.picked && picked) {
      return picked.sheet === model && isAtCorner(picked.selection.activeRange) ? handle : undefined
    }
    // After an operator, a tap picks other cells instead. After a suggested range, it can also grab a corner.
    const canGrab = cellEditor.picked !== undefined || !view.isPickingReferences
    const written = canGrab ? pickWritten(cellEditor, model, isAtCorner) : undefined
    if (!written) return undefined
    view.picked = written
    return handle
  }

  override getSelectionEnds(bounds?: SelectionBounds): ReturnType<MobileTouchDelegateBase['getSelectionEnds']> {
    const ends = super.getSelectionEnds(bounds)
    if (!ends || !this.isRising || !this.view.cellEditor.picked) return ends
    const { start, end } = ends
    return { start: { ...start, y: end.y }, end: { ...end, y: start.y } }
  }

  override grabHandle(handle: 1 | 2): void {
    this.moveTextEnd = this.view.isDrawingSelected ? dragTextEnd(this.view, handle) : undefined
    if (this.moveTextEnd) return
    const { shownSelection: selection, activeSheetView } = this.view
    const { r1, c1, r2, c2 } = selection.activeRange
    this.anchor = selection.activeCell
    // The range is extended from the corner that stays fixed. Handle 1 is on the left in every sheet, also in
    // right-to-left ones.
    const isLast = (handle === 1) !== activeSheetView.isRightToLeft
    selection.activeCell = { row: (handle === 1) === this.isRising ? r1 : r2, column: isLast ? c2 : c1 }
  }

  /** Makes the cell active again that was so before a handle was grabbed, or the first one if it was deselected. */
  private releaseHandle(): void {
    const { view, anchor } = this
    if (!anchor) return
    this.anchor = undefined
    const selection = view.shownSelection
    const { activeRange } = selection
    const isInside = activeRange.containsCell(anchor.row, anchor.column)
    selection.activeCell = isInside ? anchor : { row: activeRange.r1, column: activeRange.c1 }
    view.requestMarks()
  }

  override moveHandle(point: Point): void {
    if (this.moveTextEnd) return this.moveTextEnd(point)
    const { x, y } = this.toCanvas(point)
    this.isSelecting = true
    moveSelectionPoint(this.view, x, y, { isStart: false, isPointer: true })
  }

  /**
   * Returns the area near whose edges a dragged handle scrolls the sheet. It doesn't include the headers. Selected
   * columns scroll only sideways, and selected rows only up and down.
   */
  override getScrollArea({ width, height }: ViewSize): ScrollArea {
    const { RangeCol, RangeRow } = c_oZylSelectionType
    const { cellsLeft, cellsTop, isRightToLeft, pixelRatio } = this.view.activeSheetView
    const { type } = this.describeSelection()
    const headers = cellsLeft / pixelRatio
    const x = isRightToLeft ? ([0, width - headers] as const) : ([headers, width] as const)
    const y = [cellsTop / pixelRatio, height] as const
    return { ...(type !== RangeRow && { x }), ...(type !== RangeCol && { y }) }
  }

  // Selection

  describeSelection(): { readonly type: SelectionType; readonly isOneCell: boolean } {
    const { shownSelection, activeSheetView } = this.view
    const { activeRange } = shownSelection
    const drawings = drawingSelection(this.view)
    if (drawings) return { type: drawings.type, isOneCell: false }
    const merge = activeSheetView.model.getMergedArea(activeRange.r1, activeRange.c1)
    return { type: activeRange.getType(), isOneCell: activeRange.isOneCell() || merge?.isEqual(activeRange) === true }
  }

  override hasSelection(): boolean {
    const { cellEditor, isDrawingSelected } = this.view
    if (isDrawingSelected) return shapeCaretPlace(this.view) === undefined
    return !cellEditor.isOpen || cellEditor.anchor !== undefined || cellEditor.picked !== undefined
  }

  override getCaret(): DocumentRect | undefined {
    const { cellEditor, isDrawingSelected } = this.view
    if (isDrawingSelected) return shapeCaretRect(this.view)
    let caret: DocumentRect | undefined
    forEachLine(cellEditor, cellEditor.caret, cellEditor.caret, (x, top, _right, bottom) => {
      const [from, to] = [this.fromEditor(x, top), this.fromEditor(x, bottom)]
      caret = from && to && { ...from, width: 0, height: to.y - from.y }
    })
    return caret
  }

  override getSelectedObject() {
    return selectedDrawingsBox(this.view)
  }

  /** Whether a selection handle is visible. A hidden handle can't be grabbed. */
  isHandleShown(handle: 1 | 2): boolean {
    const rect = selectionRect(this.view, { visibleOnly: true })
    return !rect || (handle === 1 ? rect.isStartShown : rect.isEndShown)
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    const { view } = this
    const { cellEditor } = view
    if (cellEditor.isOpen && !view.pickedSelection) return undefined
    if (view.isDrawingSelected) return selectedTextEnds(view)
    const rect = selectionRect(view, { visibleOnly: true })
    return rect && { start: rect, end: rect }
  }

  /**
   * Returns the position of the context menu, which is always inside the view: at the upper edge if the selection
   * begins above it, and in the top left corner if the whole sheet is selected.
   */
  override getContextMenuPosition(): MenuPlace {
    const corner = { x: 0, y: 0, height: 0 }
    // A menu would cover cells that the formula still needs.
    if (this.view.cellEditor.picked) return { ...corner, kind: TouchMenuKind.None }
    if (this.describeSelection().type === c_oZylSelectionType.RangeMax) return { ...corner, kind: TouchMenuKind.Text }
    return menuPlaceWithin(super.getContextMenuPosition(), this.view.canvases.viewSize)
  }

  private fromEditor(x: number, y: number): Point | undefined {
    const { box } = this.view.cellEditor
    const { pixelRatio } = platform.screen
    return box && { x: (box.left + x) / pixelRatio, y: (box.top + y) / pixelRatio }
  }

  // Scrolling and zoom

  override scrollByOffset({ x, y, endX, direction }: ScrollerState): void {
    const { view } = this
    const sheetView = view.activeSheetView
    this.endX = endX
    const left = sheetView.isRightToLeft ? x - endX : -x
    const isMoved = scrollTo(sheetView, {
      vertical: direction === 'h' ? undefined : -y / scrollStep,
      horizontal: direction === 'v' ? undefined : left / scrollStep,
    })
    if (isMoved) view.requestDraw()
  }

  /**
   * Passes the sheet's size to the scroller, because it grows as more rows are laid out. If `isIdle`, neither a finger
   * nor momentum moves the sheet, and its position is passed too.
   */
  followSheet(scroller: TouchScroller | undefined, isIdle: boolean): void {
    if (!scroller) return
    const { view } = this
    const sheetView = view.activeSheetView
    const { width, height } = view.canvases.viewSize
    const contentWidth = width + horizontalScrollRange(sheetView) * scrollStep
    const contentHeight = height + verticalScrollRange(sheetView) * scrollStep
    scroller.setSizes({ width, height }, { width: contentWidth, height: contentHeight })
    if (!isIdle) return
    const { horizontal, vertical } = scrollPosition(sheetView)
    this.endX = Math.min(0, width - contentWidth)
    const x = sheetView.isRightToLeft ? this.endX + horizontal * scrollStep : -horizontal * scrollStep
    const y = -vertical * scrollStep
    if (Math.abs(scroller.offset.x - x) > 0.5 || Math.abs(scroller.offset.y - y) > 0.5) scroller.setOffset(x, y)
  }

  override getZoom(): number {
    return Math.round(this.pinch.shownZoom * 100)
  }

  override setZoom(zoom: number, from: Point, to: Point): void {
    this.pinch.move(zoom / 100, from, to)
  }
}
