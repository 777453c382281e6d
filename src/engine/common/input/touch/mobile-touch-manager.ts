import type { EventRegistry } from '../../editor/event-registry'
import type { Point } from '../../graphics/matrix-2d'
import { inputHooks } from '../input-hooks'
import { pointerState } from '../pointer-state'
import type { TextInputArea } from '../text-input/text-input-area'
import { type FingerTrack, type Gesture, TouchMode, touchCancel, touchDown, touchMove, touchUp } from './gestures'
import type { DocumentPoint, DocumentRect, MobileTouchDelegateBase } from './touch-delegate'
import { type ScrollerOptions, TouchScroller } from './touch-scroller'

declare module '../../editor/event-registry' {
  interface EngineEvents {
    /** The user has chosen something that has commands; the point is in pixels of the editing area. */
    zyl_onShowPopMenu: [x: number, y: number]
    zyl_onHidePopMenu: []
  }
}

/** How near to a handle a touch grabs it, in pixels. */
const HANDLE_DISTANCE = 20

/** Taps closer than this many times the distance of two clicks make a double tap. */
const TAP_DISTANCE_SCALE = 7

interface TouchManagerOptions {
  readonly delegate: MobileTouchDelegateBase
  /** Hears when the context menu is to open and close. */
  readonly editor?: Pick<EventRegistry, 'raise'>
  readonly textInput?: Pick<TextInputArea, 'focusAsNeeded' | 'hasFocus'>
  /** Without this, the manager takes no touches. */
  readonly checkPointers?: boolean
  /** False for views without selection handles. */
  readonly tracks?: boolean
}

/**
 * Turns the touches on one view into scrolling, taps, drags and zooming, which its delegate carries out. Points are in
 * pixels of the touched element.
 */
export class MobileTouchManagerBase {
  readonly options: TouchManagerOptions
  readonly delegate: MobileTouchDelegateBase
  /** Of the element with the scroll bars. */
  readonly scrollerId: string = 'mobile_scroller_id'
  scroller: TouchScroller | undefined

  mode: TouchMode = TouchMode.None
  /** Milliseconds that a finger rests before it drags. */
  longPressTime = 750
  /** A touch that goes further than this, in pixels, is no tap. */
  moveThreshold = 20
  minZoom = 50
  maxZoom = 300

  /** The last pointer event was a touch for this editor. */
  isTouch = false
  /** While set, no pointer is taken for a touch. */
  arePointersIgnored = false
  /** The fingers on the element. */
  readonly activePointers = new Map<number, Point>()
  /** Where the first finger is. */
  lastPoint: Point = { x: 0, y: 0 }
  /** What the gesture in progress remembers. */
  gesture: Gesture | undefined

  startHandle: DocumentRect | undefined
  endHandle: DocumentRect | undefined
  selectionPage = 0
  /** 1 at the selection's start, 2 at its end. */
  draggedHandle: 1 | 2 = 1

  constructor(options: TouchManagerOptions) {
    this.options = options
    this.delegate = options.delegate
  }

  /** Takes the touches on the element from now on; mouse and pen stay its own affair. It has to be positioned. */
  attach(element: HTMLElement, options: Omit<ScrollerOptions, 'id'>): void {
    this.scroller = new TouchScroller(element, { ...options, id: this.scrollerId }, state =>
      this.delegate.scrollByOffset(state),
    )
    pointerState.clickDistanceScale = TAP_DISTANCE_SCALE
    const { style } = element
    // The web view would take the finger away for its own scrolling, or select text under it.
    style.touchAction = 'none'
    style.userSelect = 'none'
    style.setProperty('-webkit-user-select', 'none')
    style.setProperty('-webkit-touch-callout', 'none')
    element.addEventListener('pointerdown', event => this.isTouchForEditor(event) && touchDown(this, element, event))
    element.addEventListener('pointermove', event => touchMove(this, event))
    element.addEventListener('pointerup', event => touchUp(this, event))
    element.addEventListener('pointercancel', event => touchCancel(this, event))
    // After a swipe, the web view would go on with a fling even where nothing scrolls, and the next tap, be it on a
    // button beside the element, would only end that.
    element.addEventListener('touchmove', event => event.cancelable && event.preventDefault(), { passive: false })
    // What web views send after a tap, for pages that know no touches, would take the focus from the text input.
    element.addEventListener('mousedown', event => {
      if (this.isTouch && this.options.textInput?.hasFocus) event.preventDefault()
    })
    element.addEventListener('contextmenu', event => this.isTouch && event.preventDefault())
  }

  isTouchForEditor(event?: Pick<PointerEvent, 'pointerType'>): boolean {
    this.isTouch =
      this.options.checkPointers === true &&
      !this.arePointersIgnored &&
      event?.pointerType === 'touch' &&
      !inputHooks.refusesTouches()
    return this.isTouch
  }

  /** Takes the handles from the selection as it is now. */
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

  /** Whether the finger is on one of the two handles, which then follows it; for the edges there is `hitSelectionEdge`. */
  hitSelectionTrack(): boolean {
    const ends = this.delegate.getSelectionEnds({ start: this.startHandle, end: this.endHandle })
    if (this.options.tracks === false || !ends) return false
    const distanceTo = (point: DocumentPoint): number => {
      const { x, y } = this.delegate.toScreen(point)
      return Math.max(Math.abs(x - this.lastPoint.x), Math.abs(y - this.lastPoint.y))
    }
    const [start, end] = [distanceTo(ends.start), distanceTo(ends.end)]
    if (Math.min(start, end) >= HANDLE_DISTANCE) return false
    // Both are near when the selected word is small.
    this.draggedHandle = start <= end ? 1 : 2
    this.mode = TouchMode.HandleDrag
    return true
  }

  /** Whether a touch that has grabbed a handle, and let it go again, meant what lies beside the selection. */
  isTapPastHandle(_point: Point): boolean {
    return false
  }

  /** Whether the finger is on an edge of the selection that can be dragged. */
  hitSelectionEdge(): boolean {
    return false
  }

  /** Whether a pen or an eraser is in the user's hand. */
  isDrawingToolInUse(): boolean {
    return false
  }

  /** Whether the finger is on a drawing that goes along with it, or on one that it uses. */
  hitDrawingTrack(): FingerTrack | undefined {
    return undefined
  }

  /** Between the first two fingers, in pixels; 0 with fewer. */
  pinchDistance(): number {
    const [first, second] = this.activePointers.values()
    return first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0
  }
}
