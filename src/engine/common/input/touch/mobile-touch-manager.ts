import { platform } from '../../base/platform'
import type { EventRegistry } from '../../editor/event-registry'
import type { Point } from '../../graphics/matrix-2d'
import { inputHooks } from '../input-hooks'
import { LONG_PRESS_TIME, pointerState } from '../pointer-state'
import type { TextInputArea } from '../text-input/text-input-area'
import {
  abandonGesture,
  type FingerTrack,
  type Gesture,
  TouchMode,
  touchCancel,
  touchDown,
  touchMove,
  touchUp,
} from './gestures'
import {
  type DocumentPoint,
  type DocumentRect,
  type MenuPlace,
  type MobileTouchDelegateBase,
  TouchMenuKind,
} from './touch-delegate'
import { type ScrollerOptions, TouchScroller } from './touch-scroller'

declare module '../../editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when a context menu should open. The point is in pixels of the editing area. `height` is the height of the
     * selection below the point, which the menu shouldn't cover. If it is missing, the menu only belongs to the point.
     * `findPlace` returns where the selection is later, for example beside a soft keyboard that has opened.
     */
    zyl_onShowPopMenu: [x: number, y: number, height?: number, findPlace?: () => MenuPlace | undefined]
    zyl_onHidePopMenu: []
  }
}

/** Distance in pixels from a handle within which a touch grabs it. */
const HANDLE_DISTANCE = 20

/** Factor for the distance allowed between the two taps of a double tap, compared to mouse clicks. */
const TAP_DISTANCE_SCALE = 7

interface TouchManagerOptions {
  readonly delegate: MobileTouchDelegateBase
  /** Receives the events that open and close the context menu. */
  readonly editor?: Pick<EventRegistry, 'raise'>
  readonly textInput?: Pick<TextInputArea, 'focusAsNeeded' | 'hasFocus'>
  /** Whether the manager handles touches at all. */
  readonly checkPointers?: boolean
  /** False for views without selection handles. */
  readonly tracks?: boolean
}

/**
 * Turns touches on one view into scrolling, taps, drags and zooming, which its delegate performs. Points are in pixels
 * of the touched element.
 */
export class MobileTouchManagerBase {
  readonly options: TouchManagerOptions
  readonly delegate: MobileTouchDelegateBase
  /** Id of the element with the scroll bars. */
  readonly scrollerId: string = 'mobile_scroller_id'
  scroller: TouchScroller | undefined

  mode: TouchMode = TouchMode.None
  /** Time in ms after which a resting finger starts a long press. */
  longPressTime = LONG_PRESS_TIME
  /** Distance in pixels after which a touch is no longer a tap. */
  moveThreshold = 20
  minZoom = 50
  maxZoom = 300

  /** Whether the last press was a touch that this editor handles. */
  isTouch = false
  /** Whether all touches are ignored. */
  arePointersIgnored = false
  /** Id of the pen that is on the screen. Fingers are ignored until it is lifted. */
  private pen: number | undefined = undefined
  /** Positions of all fingers on the element, by pointer id. */
  readonly activePointers = new Map<number, Point>()
  /** Last position of the first finger. */
  lastPoint: Point = { x: 0, y: 0 }
  /** State of the gesture in progress. */
  gesture: Gesture | undefined

  startHandle: DocumentRect | undefined
  endHandle: DocumentRect | undefined
  selectionPage = 0
  /** End of the selection whose handle was grabbed last. */
  draggedHandle: 'start' | 'end' = 'start'

  constructor(options: TouchManagerOptions) {
    this.options = options
    this.delegate = options.delegate
  }

  /**
   * Starts handling touches on the element, whose CSS position must not be `static`. Mouse and pen events are not
   * handled.
   */
  attach(element: HTMLElement, options: Omit<ScrollerOptions, 'id'>): void {
    this.scroller = new TouchScroller(element, { ...options, id: this.scrollerId }, state =>
      this.delegate.scrollByOffset(state),
    )
    pointerState.clickDistanceScale = TAP_DISTANCE_SCALE
    const { style } = element
    // Without these styles, the web view would use the touch for its own scrolling, or select text under it.
    style.touchAction = 'none'
    style.userSelect = 'none'
    style.setProperty('-webkit-user-select', 'none')
    style.setProperty('-webkit-touch-callout', 'none')
    this.followPen(element.ownerDocument)
    element.addEventListener('pointerdown', event => {
      if (!this.isTouchForEditor(event) || this.pen !== undefined) return
      touchDown(this, element, event)
    })
    element.addEventListener('pointermove', event => touchMove(this, event))
    element.addEventListener('pointerup', event => touchUp(this, event))
    element.addEventListener('pointercancel', event => touchCancel(this, event))
    // Without this listener, the web view would continue with a fling after a swipe, even if nothing scrolls. The next
    // tap, even on a button beside the element, would then only end the fling.
    element.addEventListener('touchmove', event => event.cancelable && event.preventDefault(), { passive: false })
    // The default action of a touch would give the focus to another element, or to the page around the editor's frame.
    const keepFocus = (event: TouchEvent): void => {
      if (event.cancelable && this.options.textInput?.hasFocus) event.preventDefault()
    }
    element.addEventListener('touchend', keepFocus, { passive: false })
    element.addEventListener('contextmenu', event => this.isTouch && event.preventDefault())
    // Web views move a tap to a close element with mouse listeners, for example a divider, if this one has none.
    element.addEventListener('mousedown', () => {})
  }

  /**
   * Cancels the gesture of a hand that rests on the element when a pen touches the page. The pen can be on another
   * element. Its events are captured, so that the press of the finger ends before the pen begins its own.
   */
  private followPen(page: Document): void {
    const press = (event: PointerEvent): void => {
      if (event.pointerType !== 'pen') return
      abandonGesture(this, event)
      this.pen = event.pointerId
    }
    const lift = ({ pointerId }: PointerEvent): void => {
      if (pointerId === this.pen) this.pen = undefined
    }
    page.addEventListener('pointerdown', press, { capture: true })
    page.addEventListener('pointerup', lift, { capture: true })
    page.addEventListener('pointercancel', lift, { capture: true })
  }

  isTouchForEditor(event?: Pick<PointerEvent, 'pointerType'>): boolean {
    this.isTouch =
      this.options.checkPointers === true &&
      !this.arePointersIgnored &&
      event?.pointerType === 'touch' &&
      !inputHooks.refusesTouches()
    return this.isTouch
  }

  /**
   * Opens the context menu for the selection or at the caret. Does nothing if there is neither, or if the last press
   * has opened a dialog.
   */
  showMenu(): void {
    if (pointerState.hasOpenedDialog) return
    const findPlace = (): MenuPlace | undefined => {
      const place = this.delegate.getContextMenuPosition()
      return place.kind === TouchMenuKind.None ? undefined : place
    }
    const place = findPlace()
    if (place) this.options.editor?.raise('zyl_onShowPopMenu', place.x, place.y, place.height, findPlace)
  }

  /** Calls showMenu() in the next frame, when the menu in which a command was chosen has closed. */
  showNextMenu(): void {
    platform.requestFrame(() => this.showMenu())
  }

  /** Updates the handles from the current selection. */
  updateSelectionTracks(): void {
    this.startHandle = this.endHandle = undefined
    const bounds = this.delegate.getSelectionBounds()
    if (!bounds) return
    this.selectionPage = bounds.page ?? 0
    const { start, end } = bounds
    if (!start || !end || !(start.width || start.height || end.width || end.height)) return
    this.startHandle = start
    this.endHandle = end
  }

  /**
   * Whether the finger is on one of the two selection handles. If so, the handle follows it from now on. Edges are
   * handled by hitSelectionEdge().
   */
  hitSelectionTrack(): boolean {
    const ends = this.delegate.getSelectionEnds({ start: this.startHandle, end: this.endHandle })
    if (this.options.tracks === false || !ends) return false
    const distanceTo = (point: DocumentPoint): number => {
      const { x, y } = this.delegate.toScreen(point)
      return Math.max(Math.abs(x - this.lastPoint.x), Math.abs(y - this.lastPoint.y))
    }
    const [start, end] = [distanceTo(ends.start), distanceTo(ends.end)]
    if (Math.min(start, end) >= HANDLE_DISTANCE) return false
    // Both handles are near if the selected word is short.
    this.draggedHandle = start <= end ? 'start' : 'end'
    this.mode = TouchMode.HandleDrag
    return true
  }

  /** Whether a tap on a handle was meant for the content beside the selection. */
  isTapPastHandle(_point: Point): boolean {
    return false
  }

  /** Whether the finger is on an edge of the selection that can be dragged. */
  hitSelectionEdge(): boolean {
    return false
  }

  /** Whether the finger drags the edge that it has hit. If not, it scrolls. Called once, when the finger has moved. */
  isEdgeDragged(): boolean {
    return true
  }

  /** Whether a pen or an eraser is selected. */
  isDrawingToolInUse(): boolean {
    return false
  }

  /** Returns how a moving finger affects the drawing under it, or undefined if there is none. */
  hitDrawingTrack(): FingerTrack | undefined {
    return undefined
  }

  /** Returns the distance between the first two fingers in pixels, or 0 if there are fewer. */
  pinchDistance(): number {
    const [first, second] = this.activePointers.values()
    return first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0
  }
}
