import type { Point } from '../../../common/graphics/matrix-2d'
import { type FingerTrack, TouchMode } from '../../../common/input/touch/gestures'
import { MobileTouchManagerBase } from '../../../common/input/touch/mobile-touch-manager'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { BookView } from '../book/book-view'
import { GridTouchDelegate } from './grid-touch-delegate'
import { tapTiming } from './tap-timing'
import { describeSelection, isTapOnCells, lastEdges } from './touched-selection'

/** Largest distance outside the selection at which a finger still grabs a handle, in layout pixels. */
const reachOutside = 20
/**
 * Largest distance inside the selection at which a finger still grabs a handle, in layout pixels. It leaves room to tap
 * small cells.
 */
const reachInside = 10
/**
 * Largest distance outside the selection at which a finger still grabs an edge between the handles, in layout pixels.
 */
const edgeOutside = 10
/**
 * Largest distance inside the selection at which a finger still grabs an edge between the handles, in layout pixels.
 */
const edgeInside = 5

/** Recognises touch gestures on the grid. */
export class GridTouchManager extends MobileTouchManagerBase {
  declare readonly delegate: GridTouchDelegate
  private readonly view: BookView

  constructor(view: BookView, element: HTMLElement) {
    super({
      delegate: new GridTouchDelegate(view, () => this),
      editor: view.editor,
      checkPointers: true,
      ...(view.textInput ? { textInput: view.textInput } : {}),
    })
    this.view = view
    // This listener is added before those of the gestures, which ask what was edited when the finger came down.
    element.addEventListener('pointerdown', ({ pointerType, timeStamp }) => {
      if (pointerType === 'touch') tapTiming()?.cell_onTouchStart(timeStamp)
    })
    this.attach(element, { scrollBars: true, horizontal: true, shrinkMode: 'scale' })
    const end = (event: PointerEvent): void => {
      if (event.pointerType !== 'touch') return
      tapTiming()?.cell_onTouchEnd(event.timeStamp)
      if (this.activePointers.size === 0) this.delegate.gestureEnded()
    }
    element.addEventListener('pointerup', end)
    element.addEventListener('pointercancel', end)
  }

  /**
   * Updates the scroller after the sheet has changed its size or position. If `stops` is true, the scroller takes the
   * new position even while momentum moves the sheet, which ends the momentum.
   */
  followSheet({ stops = false } = {}): void {
    const isIdle = this.mode === TouchMode.None && (stops || !this.scroller?.isMoving())
    this.delegate.followSheet(this.scroller, isIdle)
  }

  override hitSelectionTrack(): boolean {
    const corner = this.delegate.grabFormulaCorner(this.lastPoint, reachInside)
    if (corner) {
      this.updateSelectionTracks()
      this.draggedHandle = corner
      this.mode = TouchMode.HandleDrag
      return true
    }
    const ends = this.delegate.getSelectionEnds({ start: this.startHandle, end: this.endHandle })
    if (!ends) return false
    const { start, end } = ends
    const { x, y } = this.lastPoint
    const isNear = (corner: Point, sign: number): boolean => {
      const [dx, dy] = [(x - corner.x) * sign, (y - corner.y) * sign]
      return dx < reachOutside && dy < reachOutside && dx > -reachInside && dy > -reachInside
    }
    // Selected columns and rows have their handles in the middle of an edge, where both directions count as outside.
    const isBand = start.y === end.y || start.x === end.x
    const isOn = (corner: Point): boolean => Math.max(Math.abs(x - corner.x), Math.abs(y - corner.y)) < reachOutside
    const { delegate } = this
    if ((isBand ? isOn(end) : isNear(end, 1)) && delegate.isHandleShown('end')) this.draggedHandle = 'end'
    else if ((isBand ? isOn(start) : isNear(start, -1)) && delegate.isHandleShown('start')) this.draggedHandle = 'start'
    else if (!this.hitCellEdge(start, end)) return false
    this.mode = TouchMode.HandleDrag
    return true
  }

  /**
   * Whether a tap on a handle or an edge was meant for the cell there. In low rows a handle covers more than half of
   * the next row.
   */
  override isTapPastHandle(point: Point): boolean {
    const ends = this.delegate.getSelectionEnds({ start: this.startHandle, end: this.endHandle })
    const corner = ends?.[this.draggedHandle]
    if (!corner) return false
    const isOnHandle = Math.hypot(point.x - corner.x, point.y - corner.y) < reachInside
    return isTapOnCells(this.view, point, isOnHandle)
  }

  /**
   * Grabs the handle on the edge of the selected cells that the finger touches. A single cell has no such edge, so that
   * a finger scrolls there.
   */
  private hitCellEdge(start: Point, end: Point): boolean {
    const { type, isOneCell } = describeSelection(this.view)
    if (type !== c_oZylSelectionType.RangeCells || isOneCell) return false
    const { x, y } = this.lastPoint
    const isBetween = (at: number, from: number, to: number): boolean => at > from && at < to
    const isAt = (inwards: number): boolean => inwards > -edgeOutside && inwards < edgeInside
    const isInRows = isBetween(y, start.y, end.y)
    const isInColumns = isBetween(x, start.x, end.x)
    if ((isInRows && isAt(x - start.x)) || (isInColumns && isAt(y - start.y))) this.draggedHandle = 'start'
    else if ((isInRows && isAt(end.x - x)) || (isInColumns && isAt(end.y - y))) this.draggedHandle = 'end'
    else return false
    return true
  }

  override isDrawingToolInUse(): boolean {
    return this.delegate.isDrawingToolInUse()
  }

  override hitDrawingTrack(): FingerTrack | undefined {
    return this.delegate.drawingTrackAt(this.lastPoint)
  }

  /**
   * Whether the finger is on an edge that resizes something: that of selected columns or rows, or the corner of a
   * table.
   */
  override hitSelectionEdge(): boolean {
    if (this.delegate.isOnTableCorner(this.lastPoint)) return true
    const { type } = describeSelection(this.view)
    const { RangeCol, RangeRow } = c_oZylSelectionType
    const edges = lastEdges(this.view, this.endHandle)
    if (!edges) return false
    if (type === RangeCol) return Math.abs(this.lastPoint.x - edges.x) < edgeOutside
    return type === RangeRow && Math.abs(this.lastPoint.y - edges.y) < edgeOutside
  }

  /** Whether the finger moves across the edge and not along it. The corner of a table is dragged in all directions. */
  override isEdgeDragged(): boolean {
    const { delegate, gesture, lastPoint } = this
    if (!gesture || delegate.isOnTableCorner(gesture.start)) return true
    const across = Math.abs(lastPoint.x - gesture.start.x)
    const down = Math.abs(lastPoint.y - gesture.start.y)
    return describeSelection(this.view).type === c_oZylSelectionType.RangeRow ? down >= across : across >= down
  }
}
