import { isNativeEditor } from '../../../common/base/native-host'
import type { Point } from '../../../common/graphics/matrix-2d'
import { platform } from '../../../common/base/platform'
import {
  onMenuPress,
  onPointerDown,
  onPointerMove,
  onPointerUp,
  pointerState,
} from '../../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../../common/input/wheel-delta'
import { cursorValue } from '../../../common/page/cursor-registry'
import type { BookView } from '../book/book-view'
import { closeCellEditor, openCellEditor } from '../book/cell-editing'
import { moveSelectionPoint } from '../book/selection-moves'
import { drawingCursorAt, hoverDrawings, pressDrawings } from '../drawings/drawing-gestures'
import { selectHeaderRange } from '../selection/change-selection'
import { scrollPosition, scrollStep, scrollTo } from '../sheet/visible-range'
import { DragScroll } from './drag-scroll'
import type { GridDrag } from './grid-drags'
import { type GridTarget, isOnActiveCell, isSelectedAt, startPress, targetAtPoint } from './grid-press'
import { GridScrollBars } from './grid-scroll-bars'
import { GridTouchManager } from './grid-touch-manager'
import { type KeyInput, keyIsTaken } from './key-flags'

const cursors: Readonly<Record<GridTarget['kind'], string>> = {
  editor: 'text',
  fillHandle: 'crosshair',
  selectionBorder: 'move',
  cells: 'cell',
  outline: 'default',
  FrozenColumnsLine: 'move',
  FrozenRowsLine: 'move',
  ColumnResize: 'col-resize',
  RowResize: 'row-resize',
  PageLayoutEdge: 'move',
  TableResizeCorner: 'se-resize',
  TableHeaderZone: 'nw-resize',
}

/**
 * Time, in ms, after which a double click opens the cell editor, so that the release of the button is handled first.
 */
const doubleClickDelay = 100

/**
 * Handles pointers and the wheel on the grid. Touches are handled by the touch manager, and keys by
 * `dispatchKeyDown()`.
 */
export class GridInputController {
  readonly view: BookView
  readonly element: HTMLElement
  readonly touches: GridTouchManager
  readonly scrollBars: GridScrollBars | undefined
  readonly clicks = new ClickCounter()
  /** Drag that follows the pointer; undefined if there is none. */
  drag: GridDrag | undefined
  private lastEvent: PointerEvent | undefined
  private doubleClick: ReturnType<typeof setTimeout> | undefined
  private readonly dragScroll = new DragScroll((columns, rows) => this.scrollBy(columns, rows))
  private readonly stopListening = new AbortController()

  constructor(view: BookView, element: HTMLElement) {
    this.view = view
    this.element = element
    this.touches = new GridTouchManager(view, element)
    if (!platform.screen.isTouch) this.scrollBars = new GridScrollBars(view, element)
    const { signal } = this.stopListening
    element.addEventListener('pointerdown', event => this.onPointerDown(event), { signal })
    element.addEventListener('pointermove', event => this.onPointerMove(event), { signal })
    element.addEventListener('pointerup', event => this.onPointerUp(event), { signal })
    element.addEventListener('pointercancel', () => this.cancelDrag(), { signal })
    element.addEventListener('lostpointercapture', () => this.cancelDrag(), { signal })
    element.addEventListener('pointerleave', () => this.onPointerLeave(), { signal })
    element.addEventListener('contextmenu', event => this.onContextMenu(event), { signal })
    element.addEventListener('wheel', event => this.onWheel(event), { signal, passive: false })
  }

  remove(): void {
    this.cancelDrag()
    clearTimeout(this.doubleClick)
    this.stopListening.abort()
  }

  /** Called when the grid was painted, possibly at a different scroll position. */
  sheetDrawn(): void {
    this.touches.followSheet()
    this.scrollBars?.update()
  }

  /** Called when the sheet was scrolled without a touch gesture. Ends the momentum of an earlier gesture. */
  sheetScrolled(): void {
    this.touches.followSheet({ stops: true })
  }

  /** Cancels a running drag if the key is Escape. Returns a sum of `KeyFlag` values. */
  cancelDragByKey({ key }: KeyInput): number {
    if (!this.drag || key !== 'Escape') return 0
    this.cancelDrag()
    return keyIsTaken
  }

  cancelDrag(): void {
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    drag?.cancel()
  }

  /** Returns the position of the pointer, in pixels of the canvas. */
  private pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.element.getBoundingClientRect()
    const { pixelRatio } = platform.screen
    return { x: (clientX - left) * pixelRatio, y: (clientY - top) * pixelRatio }
  }

  private onPointerDown(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    // With any button, the web view would move the focus away from the text input.
    event.preventDefault()
    if (event.button !== 0 || this.drag) return
    const { view } = this
    onPointerDown(event, true)
    this.lastEvent = event
    const point = this.pointOf(event)
    const count = this.clicks.registerClick(event)
    clearTimeout(this.doubleClick)
    const mayOpen = count === 2 && !view.isPickingReferences && !view.cellEditor.isOpen
    if (mayOpen && targetAtPoint(view, point).kind === 'cells' && isOnActiveCell(view, point)) {
      this.doubleClick = setTimeout(() => openCellEditor(view, { press: point }), doubleClickDelay)
    } else {
      this.drag = startPress(view, point, count, event, () => this.lastEvent ?? event)
      if (this.drag) this.element.setPointerCapture(event.pointerId)
    }
    view.textInput?.focusAsNeeded()
  }

  private onPointerMove(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerMove(event)
    this.lastEvent = event
    const point = this.pointOf(event)
    if (!this.drag) {
      const cursor = hoverDrawings(this.view, point)
      const { kind } = targetAtPoint(this.view, point, event.pointerType)
      this.element.style.cursor = cursor ? cursorValue(cursor) : cursors[kind]
      return
    }
    this.dragScroll.follow(this.drag, point)
  }

  private onPointerUp(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerUp(event)
    const { drag } = this
    this.dragScroll.stop()
    this.drag = undefined
    drag?.end()
  }

  /** Opens the menu for the object under the pointer, which is selected first if necessary. */
  private onContextMenu(event: MouseEvent): void {
    if (this.touches.isTouch) return
    event.preventDefault()
    const { view } = this
    if (onMenuPress(event) && !this.selectForMenu(this.pointOf(event))) return
    view.textInput?.focusAsNeeded()
    const { left, top } = this.element.getBoundingClientRect()
    view.editor.raise('zyl_onShowPopMenu', event.clientX - left, event.clientY - top)
  }

  /** Selects what is at the point of a right click. Returns false if the cell editor has to stay open. */
  private selectForMenu({ x, y }: Point): boolean {
    const { view } = this
    const sheetView = view.activeSheetView
    const target = targetAtPoint(view, { x, y }).kind
    const isOnDrawing = drawingCursorAt(view, { x, y }) !== undefined
    if (isOnDrawing) pressDrawings(view, { x, y }, false)?.end()
    else if (y < sheetView.cellsTop || sheetView.toCanvasX(x) < sheetView.cellsLeft) {
      if (!closeCellEditor(view)) return false
      selectHeaderRange(sheetView, x, y, target === 'ColumnResize' || target === 'RowResize' ? target : undefined)
    } else if (target !== 'editor' && (view.isDrawingSelected || !isSelectedAt(view, { x, y }))) {
      moveSelectionPoint(view, x, y, { isStart: true, isPointer: true })
      view.bus.trigger('selectionChanged')
    }
    return true
  }

  private onPointerLeave(): void {
    this.view.hint.hasFired = false
    hoverDrawings(this.view, undefined)
  }

  private onWheel(event: WheelEvent): void {
    event.preventDefault()
    if (event.ctrlKey) return
    const { x, y } = normalizeWheelDelta(event, { horizontal: true, bothAxes: true })
    const isMirrored = this.view.activeSheetView.isRightToLeft
    this.scrollBy((isMirrored ? -x : x) / scrollStep, y / scrollStep)
  }

  /** Scrolls by a distance that is given in steps of the scroll bars. */
  scrollBy(columns: number, rows: number): void {
    const sheetView = this.view.activeSheetView
    const { horizontal, vertical } = scrollPosition(sheetView)
    const isMoved = scrollTo(sheetView, {
      horizontal: columns === 0 ? undefined : horizontal + columns,
      vertical: rows === 0 ? undefined : vertical + rows,
    })
    if (isMoved) this.view.requestDraw()
  }
}

/** Largest distance between two clicks that are counted together, in pixels. */
const tolerance = 3
/** Factor for the distance between touches, because fingers are less exact. */
const touchScale = 2
/** Longest time between two clicks that are counted together, in ms. */
const longestPause = 500

/** Counts consecutive clicks with the same button at the same place: 2 for a double click. */
class ClickCounter {
  count = 0
  private x = 0
  private y = 0
  private button = -1
  private time = -Infinity

  registerClick({ clientX: x, clientY: y, button, timeStamp: time }: PointerEvent): number {
    const isTouch = platform.screen.isTouch && !isNativeEditor()
    const most = tolerance * pointerState.pageZoom * (isTouch ? touchScale : 1)
    const state = pointerState
    if (Math.max(Math.abs(state.x - state.lastPressX), Math.abs(state.y - state.lastPressY)) > most) {
      state.lastClickTime = -1
      state.clickCount = 0
    }
    const isNear = Math.abs(x - this.x) <= most && Math.abs(y - this.y) <= most
    const continues = button === this.button && isNear && time - this.time < longestPause
    this.count = continues ? this.count + 1 : 1
    Object.assign(this, { x, y, button, time })
    return this.count
  }
}
