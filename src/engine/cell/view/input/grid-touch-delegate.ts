/*
 * Turns touch gestures into actions on the grid and answers the touch code's questions about the
 * selection, caret and menu. The manager's mode decides what a press means; `FingerPress`,
 * `GrabbedHandle` and `PinchZoom` then carry out presses, handle drags and zooming. The first two
 * set a shared flag when they change the selection, and `gestureEnded` announces the change once.
 * Scrolling runs both ways: `scrollByOffset` applies the scroller's offset to the sheet, and
 * `followSheet` gives the sheet's size and position back to the scroller.
 */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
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
import { selectedTextEnds, textCaretRect } from '../../../common/page/text-ends'
import type { BookView } from '../book/book-view'
import { selectionRect } from '../book/selection-rect'
import type { ViewSize } from '../book/view-canvases'
import { forEachLine } from '../cell-editor/editor-drawing'
import { fingerTrackAt, selectedDrawingsBox } from '../drawings/drawing-gestures'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { tableAtCorner } from '../filters/table-resize'
import {
  horizontalScrollRange,
  scrollPosition,
  scrollStep,
  scrollTo,
  verticalScrollRange,
} from '../sheet/visible-range'
import { FingerPress } from './finger-press'
import { GrabbedHandle } from './grabbed-handle'
import type { GridTouchManager } from './grid-touch-manager'
import { PinchZoom } from './pinch-zoom'
import { canvasPointOf, describeSelection } from './touched-selection'

/** Carries out the touch gestures on the grid. Points are in layout pixels of the view. */
export class GridTouchDelegate extends MobileTouchDelegateBase {
  private readonly view: BookView
  /**
   * A function rather than the manager itself, so the current mode is read at each press.
   */
  private readonly getManager: () => GridTouchManager
  private readonly pinch: PinchZoom
  private readonly press: FingerPress
  private readonly handle: GrabbedHandle
  /** Whether the gesture has changed the selection, which is reported when the last finger leaves. */
  private isSelecting = false

  constructor(view: BookView, getManager: () => GridTouchManager) {
    super()
    this.view = view
    this.getManager = getManager
    this.pinch = new PinchZoom(view)
    // Both helpers get the same callback, so it doesn't matter to `gestureEnded` whether a press
    // or a handle changed the selection.
    const onSelect = (): void => void (this.isSelecting = true)
    this.press = new FingerPress(view, getManager, onSelect)
    this.handle = new GrabbedHandle(view, onSelect)
  }

  override pointerDown(_event: PointerEvent, point: Point): void {
    const { mode } = this.getManager()
    // A handle held from before is let go first, so that it can't take part in the new press.
    this.handle.release()
    if (mode === TouchMode.EdgeTrack) this.press.beginResize(point)
    else this.press.begin(point, mode !== TouchMode.LongPressDrag)
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    this.press.move(point)
  }

  override pointerUp(): void {
    this.press.end()
  }

  override pointerCancel(): void {
    this.press.cancel()
  }

  /** Called when the last finger has left the screen. */
  gestureEnded(): void {
    const { view } = this
    // Zoom and handle are finished even if nothing was selected, so these calls must stay above
    // the early return.
    this.pinch.finish()
    this.handle.release()
    if (!this.isSelecting) return
    // The flag is cleared before the events, so a further call without a new selection reports
    // nothing.
    this.isSelecting = false
    view.bus.trigger('refreshSelectionName')
    view.bus.trigger('selectionChanged')
  }

  drawingTrackAt(point: Point): FingerTrack | undefined {
    return fingerTrackAt(this.view, canvasPointOf(point))
  }

  isDrawingToolInUse(): boolean {
    return !drawingObjectsOf(this.view).controller.isIdle
  }

  isOnTableCorner(point: Point): boolean {
    const { cellEditor, activeSheetView, isDrawingSelected } = this.view
    return (
      !cellEditor.isOpen &&
      !isDrawingSelected &&
      tableAtCorner(activeSheetView, canvasPointOf(point), { isFinger: true }) !== undefined
    )
  }

  // Handles

  grabFormulaCorner(point: Point, reach: number): 'start' | 'end' | undefined {
    return this.handle.grabFormulaCorner(point, reach)
  }

  override getSelectionEnds(bounds?: SelectionBounds): ReturnType<MobileTouchDelegateBase['getSelectionEnds']> {
    const ends = super.getSelectionEnds(bounds)
    // The ends found by the base class go through the handle, which can place them differently.
    // Without ends, undefined is passed on.
    return ends && this.handle.placesFor(ends)
  }

  override grabHandle(handle: 'start' | 'end'): void {
    this.handle.grab(handle)
  }

  override moveHandle(point: Point): void {
    this.handle.move(point)
  }

  /**
   * Returns the area near whose edges a dragged handle scrolls the sheet. It doesn't include the headers. Selected
   * columns scroll only sideways, and selected rows only up and down.
   */
  override getScrollArea({ width, height }: ViewSize): ScrollArea {
    const { RangeCol, RangeRow } = c_oZylSelectionType
    const { cellsLeft, cellsTop, isRightToLeft, pixelRatio } = this.view.activeSheetView
    const { type } = describeSelection(this.view)
    const headers = cellsLeft / pixelRatio
    // `cellsLeft` is measured from the side of the row headers, which is the right side on a
    // right-to-left sheet. With `cellsLeft` 80, a pixel ratio of 2 and a width of 400, the area is
    // 40 to 400, or 0 to 360 if mirrored.
    const x = isRightToLeft ? ([0, width - headers] as const) : ([headers, width] as const)
    const y = [cellsTop / pixelRatio, height] as const
    return { ...(type !== RangeRow && { x }), ...(type !== RangeCol && { y }) }
  }

  // Selection

  override hasSelection(): boolean {
    const { cellEditor, isDrawingSelected } = this.view
    // A caret in a drawing's text means that nothing is selected there. Without one, the drawing
    // itself or a piece of its text is.
    if (isDrawingSelected) return this.getCaret() === undefined
    // A closed editor means that cells are selected. An open one needs a text anchor or cells
    // picked for a formula.
    return !cellEditor.isOpen || cellEditor.anchor !== undefined || cellEditor.picked !== undefined
  }

  override getCaret(): DocumentRect | undefined {
    const { cellEditor, isDrawingSelected } = this.view
    if (isDrawingSelected) return textCaretRect(drawingObjectsOf(this.view).controller)
    let caret: DocumentRect | undefined
    // An empty range, with the caret as both start and end, yields the caret's line. Both its ends
    // are converted, so that the height is in layout pixels too.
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
  isHandleShown(handle: 'start' | 'end'): boolean {
    const rect = selectionRect(this.view, { visibleOnly: true })
    // Without a selection rectangle both handles count as shown.
    return !rect || (handle === 'start' ? rect.isStartShown : rect.isEndShown)
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    const { view } = this
    const { cellEditor } = view
    // While text is edited, the cells have no bounds of their own, unless some are being picked
    // for a formula or a dialog.
    if (cellEditor.isOpen && !view.pickedSelection) return undefined
    if (view.isDrawingSelected) return selectedTextEnds(drawingObjectsOf(view).controller)
    const rect = selectionRect(view, { visibleOnly: true })
    // One rectangle serves as both start and end, because it describes the whole selected area.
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
    // This is checked before the base class is asked, since the whole sheet has no useful edge to
    // place a menu at.
    if (describeSelection(this.view).type === c_oZylSelectionType.RangeMax)
      return { ...corner, kind: TouchMenuKind.Text }
    return menuPlaceWithin(super.getContextMenuPosition(), this.view.canvases.viewSize)
  }

  private fromEditor(x: number, y: number): Point | undefined {
    const { box } = this.view.cellEditor
    const { pixelRatio } = platform.screen
    // The editor's coordinates are canvas pixels relative to its box. With the box at 100, x 20
    // and a ratio of 2, the result is 60. Without a box there is no position.
    return box && { x: (box.left + x) / pixelRatio, y: (box.top + y) / pixelRatio }
  }

  // Scrolling and zoom

  override scrollByOffset({ x, y, endX, direction }: ScrollerState): void {
    const { view } = this
    const sheetView = view.activeSheetView
    // Scroller offsets run from 0 down to `endX`. An x of -120 means 120 pixels from the start of
    // a left-to-right sheet. On a right-to-left sheet the start is at `endX`: with `endX` -300, an
    // x of -300 gives 0 and an x of 0 gives 300.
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
    // The content is larger than the view by exactly the scroll range, so the scroller's furthest
    // offset matches the sheet's last position.
    const contentWidth = width + horizontalScrollRange(sheetView) * scrollStep
    const contentHeight = height + verticalScrollRange(sheetView) * scrollStep
    scroller.setSizes({ width, height }, { width: contentWidth, height: contentHeight })
    // During a drag or momentum the scroller leads and the sheet follows. Setting the offset then
    // would pull against the movement.
    if (!isIdle) return
    const { horizontal, vertical } = scrollPosition(sheetView)
    const endX = Math.min(0, width - contentWidth)
    // This is the reverse of the conversion in `scrollByOffset`, and the two must change together.
    const x = sheetView.isRightToLeft ? endX + horizontal * scrollStep : -horizontal * scrollStep
    const y = -vertical * scrollStep
    // Differences of up to half a pixel are ignored, so rounding between positions and pixels
    // doesn't reset the offset.
    if (Math.abs(scroller.offset.x - x) > 0.5 || Math.abs(scroller.offset.y - y) > 0.5) scroller.setOffset(x, y)
  }

  override getZoom(): number {
    // Zoom is a whole percentage for the touch code and a factor for `PinchZoom`: 1.25 is returned
    // as 125, and `setZoom` turns 150 into 1.5.
    return Math.round(this.pinch.shownZoom * 100)
  }

  override setZoom(zoom: number, from: Point, to: Point): void {
    this.pinch.move(zoom / 100, from, to)
  }
}
