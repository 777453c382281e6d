import { platform } from '../../base/platform'
import type { Point } from '../../graphics/matrix-2d'
import { AnimationTimer } from '../animation-timer'
import {
  FINGER_DRAG_DISTANCE,
  isNextClick,
  onPointerDown,
  onPointerMove,
  onPointerUp,
  pointerState,
} from '../pointer-state'
import type { MobileTouchManagerBase } from './mobile-touch-manager'

/** Current use of the fingers on a touched view. */
export const TouchMode = {
  None: 0,
  /** The finger scrolls, or a long press can still begin. */
  Waiting: 1,
  LongPressDrag: 2,
  Zoom: 3,
  DrawingTrack: 4,
  EdgeTrack: 5,
  HandleDrag: 6,
} as const
export type TouchMode = (typeof TouchMode)[keyof typeof TouchMode]

/**
 * What a moving finger does with the drawing under it: drag it, or use it if it is a control such as a slider. A
 * drawing that is used can be selected with a long press.
 */
export type FingerTrack = 'drag' | 'use'

/** State of a gesture, from the first finger on the screen until the last one leaves. */
export interface Gesture {
  readonly press: PointerEvent
  readonly start: Point
  /** Position and size of the touched element in the window, stored for all moves of the gesture. */
  readonly box: DOMRect
  /** Distance in pixels by which the touched element has moved down, because a bar above it was shown or hidden. */
  elementShift: number
  /** Whether the finger has moved too far for a tap, or has scrolled the content. */
  isMoved: boolean
  /** Whether the finger has begun to drag the edge that it has hit. */
  isEdgeDragged?: boolean
  longPress?: ReturnType<typeof setTimeout>
  /** Starts a long press whose time has passed while the page was busy. */
  lateLongPress?: (() => void) | undefined
  pinch?: Pinch
  /** Offset from the finger to the dragged end of the selection, because handles are grabbed beside the text. */
  grip?: Point
  readonly edgeScroll: AnimationTimer
}

interface Pinch {
  /** Zoom when the pinch began. */
  readonly zoom: number
  /** Distance between the fingers when the pinch began, in pixels. */
  readonly distance: number
  /** Middle between the fingers at the last step. */
  middle: Point
  frame?: number
}

/** Distance in pixels between a selection's corner and the point inside the selection that its handle moves. */
const HANDLE_DEPTH = 10
/**
 * Distance in pixels by which a dragged handle must have come nearer to an edge before it scrolls the view. Less is
 * enough if the finger has reached the edge of the screen.
 */
const EDGE_APPROACH = 10
/** Largest distance in pixels from an edge within which a dragged handle scrolls the view. */
const EDGE_BAND = 40
/** Largest share of the view that such a band takes up. */
const EDGE_SHARE = 1 / 8
/** Scroll speed with the finger at the edge, in pixels per ms. */
const EDGE_SPEED = 0.6
/** Longest time in ms that one frame can scroll, so that the view doesn't jump after a late frame. */
const MAX_FRAME_TIME = 50
/** Delay of a timer in ms that shows that the page was busy. The events of that time arrive within the same time. */
const BUSY_DELAY = 50

export function touchDown(manager: MobileTouchManagerBase, element: Element, event: PointerEvent): void {
  const { activePointers } = manager
  // A primary touch is always the first one. If others are still known, their end was not reported.
  if (event.isPrimary && activePointers.size > 0) abandonGesture(manager, event)
  const isFirst = activePointers.size === 0
  if (isFirst) manager.gesture = createGesture(element, event)
  const { gesture } = manager
  if (!gesture) return
  activePointers.set(event.pointerId, pointOf(gesture, event))
  if (isFirst) return beginTouch(manager, gesture)
  // A second finger cancels the press on a drawing, unless the drawing has already moved.
  if (manager.mode === TouchMode.DrawingTrack && !gesture.isMoved) {
    leaveDrawing(manager, event)
    manager.mode = TouchMode.None
  }
  if (manager.mode === TouchMode.Waiting || manager.mode === TouchMode.None) beginPinch(manager, gesture)
}

export function touchMove(manager: MobileTouchManagerBase, event: PointerEvent): void {
  catchUpLongPress(manager, event)
  const { gesture, activePointers, mode } = manager
  if (!gesture || !activePointers.has(event.pointerId)) return
  const point = pointOf(gesture, event)
  activePointers.set(event.pointerId, point)
  if (mode === TouchMode.Zoom) return requestPinchStep(manager, gesture)
  if (event.pointerId !== gesture.press.pointerId || mode === TouchMode.None) return

  manager.lastPoint = point
  onPointerMove(event)
  const distance = Math.hypot(point.x - gesture.start.x, point.y - gesture.start.y)
  const isOnTrack = mode === TouchMode.DrawingTrack || mode === TouchMode.EdgeTrack
  const isDrag = isOnTrack && distance >= FINGER_DRAG_DISTANCE
  if (isDrag || distance > manager.moveThreshold) excludeTap(gesture)
  if (mode === TouchMode.EdgeTrack && isDrag && !gesture.isEdgeDragged) {
    gesture.isEdgeDragged = manager.isEdgeDragged()
    if (!gesture.isEdgeDragged) scrollFromEdge(manager, gesture, event)
  }
  if (manager.mode === TouchMode.Waiting) scrollWith(manager, gesture, event)
  else if (mode === TouchMode.HandleDrag) dragHandle(manager, gesture)
  else manager.delegate.pointerMove(event, point)
}

/** Prevents the touch from becoming a tap or a long press. */
function excludeTap(gesture: Gesture): void {
  gesture.isMoved = true
  cancelLongPress(gesture)
}

function scrollWith({ scroller }: MobileTouchManagerBase, gesture: Gesture, event: PointerEvent): void {
  scroller?.move(pointOf(gesture, event), event.timeStamp)
  if (scroller?.isScrolled()) excludeTap(gesture)
}

export function touchUp(manager: MobileTouchManagerBase, event: PointerEvent): void {
  catchUpLongPress(manager, event)
  const { gesture, activePointers, mode } = manager
  if (!gesture || !activePointers.has(event.pointerId)) return
  if (mode === TouchMode.Zoom) {
    stepPinch(manager, gesture)
    activePointers.delete(event.pointerId)
    if (activePointers.size > 1) beginPinch(manager, gesture)
    else manager.mode = TouchMode.None
    return
  }
  activePointers.delete(event.pointerId)
  if (event.pointerId !== gesture.press.pointerId || mode === TouchMode.None) return
  manager.mode = TouchMode.None
  cancelLongPress(gesture)
  gesture.edgeScroll.stop()
  if (mode === TouchMode.Waiting) return endWaiting(manager, gesture, event)
  // The handles of a short word cover the place where a third tap selects its paragraph.
  const isTap = mode === TouchMode.HandleDrag && !gesture.isMoved
  if (isTap && (isNextClick(gesture.press) || manager.isTapPastHandle(gesture.start)))
    return tap(manager, gesture, event)
  if (mode !== TouchMode.HandleDrag) {
    onPointerUp(event)
    manager.delegate.pointerUp(event, pointOf(gesture, event))
  }
  const isLongPress = mode === TouchMode.LongPressDrag
  // Text selected by a long press can be typed over. A later tap to open the keyboard would remove the selection.
  if (isLongPress || !gesture.isMoved) manager.options.textInput?.focusAsNeeded()
  if (isLongPress || mode === TouchMode.HandleDrag) manager.showMenu()
}

/**
 * Cancels the gesture, so that its press has no effect. If a handle of the selection was dragged, the selection stays
 * as it is.
 */
export function touchCancel(manager: MobileTouchManagerBase, event: PointerEvent): void {
  if (manager.activePointers.has(event.pointerId)) abandonGesture(manager, event)
}

/** Cancels the gesture because of an event, which can be that of another pointer. */
export function abandonGesture(manager: MobileTouchManagerBase, event: PointerEvent): void {
  const { gesture, mode } = manager
  manager.activePointers.clear()
  manager.mode = TouchMode.None
  if (gesture) cancelLongPress(gesture)
  gesture?.edgeScroll.stop()
  if (gesture?.pinch?.frame !== undefined) platform.cancelFrame(gesture.pinch.frame)
  if (mode === TouchMode.Waiting) manager.scroller?.end(event.timeStamp, true)
  if (mode === TouchMode.LongPressDrag || mode === TouchMode.DrawingTrack || mode === TouchMode.EdgeTrack) {
    onPointerUp(event)
    manager.delegate.pointerCancel()
  }
}

function createGesture(element: Element, press: PointerEvent): Gesture {
  const box = element.getBoundingClientRect()
  const start = pointOf({ box }, press)
  return { press, start, box, elementShift: 0, isMoved: false, edgeScroll: new AnimationTimer() }
}

function pointOf({ box }: Pick<Gesture, 'box'>, event: PointerEvent): Point {
  return { x: event.clientX - box.left, y: event.clientY - box.top }
}

function beginTouch(manager: MobileTouchManagerBase, gesture: Gesture): void {
  const { press, start } = gesture
  manager.options.editor?.raise('zyl_onHidePopMenu')
  manager.lastPoint = start
  manager.updateSelectionTracks()
  // A pen can also draw over handles and edges.
  const isOverDrawn = manager.isDrawingToolInUse()
  if (!isOverDrawn && manager.hitSelectionTrack()) {
    gesture.grip = gripOfHandle(manager)
    return manager.delegate.grabHandle(manager.draggedHandle)
  }
  // The press can still become a tap or the second tap of a double tap.
  const isOnEdge = !isOverDrawn && manager.hitSelectionEdge()
  const track = isOnEdge ? undefined : manager.hitDrawingTrack()
  if (isOnEdge || track) {
    manager.mode = isOnEdge ? TouchMode.EdgeTrack : TouchMode.DrawingTrack
    pressDelegate(manager, gesture, true)
    if (track === 'use') awaitLongPress(manager, gesture)
    return
  }
  manager.mode = TouchMode.Waiting
  // A touch that stops gliding content is not a tap on what is under the finger.
  gesture.isMoved = manager.scroller?.isMoving() ?? false
  manager.scroller?.begin(start, press.timeStamp)
  awaitLongPress(manager, gesture)
}

function awaitLongPress(manager: MobileTouchManagerBase, gesture: Gesture): void {
  const dueTime = platform.elapsed() + manager.longPressTime
  // A timer is necessary, because a finger that rests sends no events.
  gesture.longPress = setTimeout(() => {
    if (platform.elapsed() - dueTime < BUSY_DELAY) return startLongPress(manager, gesture)
    // The finger may have moved while the page was busy.
    gesture.lateLongPress = () => startLongPress(manager, gesture)
    gesture.longPress = setTimeout(gesture.lateLongPress, BUSY_DELAY)
  }, manager.longPressTime)
}

function startLongPress(manager: MobileTouchManagerBase, gesture: Gesture): void {
  cancelLongPress(gesture)
  if (manager.mode === TouchMode.DrawingTrack) leaveDrawing(manager, gesture.press)
  else manager.scroller?.end(platform.elapsed(), true)
  manager.mode = TouchMode.LongPressDrag
  pressDelegate(manager, gesture, false)
}

/** Starts a late long press if the finger had rested long enough before this event. */
function catchUpLongPress({ gesture, longPressTime }: MobileTouchManagerBase, event: PointerEvent): void {
  if (!gesture?.lateLongPress) return
  // Movements of the same frame arrive as one event, with the time of the last one. Older web views don't list them.
  const [first = event] = 'getCoalescedEvents' in event ? event.getCoalescedEvents() : []
  if (first.timeStamp - gesture.press.timeStamp >= longPressTime) gesture.lateLongPress()
}

/** Prevents the touch from becoming a long press. */
export function cancelLongPress(gesture: Gesture): void {
  clearTimeout(gesture.longPress)
  gesture.lateLongPress = undefined
}

/**
 * Starts to scroll instead of dragging the edge that the finger has hit. Called if the edge can't be dragged in the
 * direction of the finger.
 */
function scrollFromEdge(manager: MobileTouchManagerBase, gesture: Gesture, event: PointerEvent): void {
  leaveDrawing(manager, event)
  manager.mode = TouchMode.Waiting
  manager.scroller?.begin(gesture.start, gesture.press.timeStamp)
}

/** Cancels the press on a drawing or on an edge. */
function leaveDrawing({ delegate }: MobileTouchManagerBase, event: PointerEvent): void {
  onPointerUp(event)
  delegate.pointerCancel()
}

function pressDelegate({ delegate }: MobileTouchManagerBase, { press, start }: Gesture, countClicks: boolean): void {
  onPointerDown(press, countClicks)
  delegate.pointerDown(press, start)
}

function endWaiting(manager: MobileTouchManagerBase, gesture: Gesture, event: PointerEvent): void {
  const { scroller } = manager
  scrollWith(manager, gesture, event)
  const isTap = !gesture.isMoved && !scroller?.isFlicked()
  scroller?.end(event.timeStamp, isTap)
  if (isTap) tap(manager, gesture, event)
}

function tap(manager: MobileTouchManagerBase, gesture: Gesture, event: PointerEvent): void {
  pressDelegate(manager, gesture, true)
  onPointerUp(event)
  manager.delegate.pointerUp(event, pointOf(gesture, event))
  manager.options.textInput?.focusAsNeeded()
}

function gripOfHandle({ delegate, draggedHandle, startHandle, endHandle, lastPoint }: MobileTouchManagerBase): Point {
  const handle = draggedHandle === 'start' ? startHandle : endHandle
  const corners = delegate.getSelectionEnds({ start: handle, end: handle })
  if (!corners) return { x: 0, y: 0 }
  const [start, end] = [delegate.toScreen(corners.start), delegate.toScreen(corners.end)]
  const [corner, opposite] = draggedHandle === 'start' ? [start, end] : [end, start]
  const inside = (from: number, to: number) => from + Math.max(-HANDLE_DEPTH, Math.min((to - from) / 2, HANDLE_DEPTH))
  return { x: inside(corner.x, opposite.x) - lastPoint.x, y: inside(corner.y, opposite.y) - lastPoint.y }
}

function dragHandle(manager: MobileTouchManagerBase, gesture: Gesture): void {
  const { press, box, start, grip = { x: 0, y: 0 }, edgeScroll } = gesture
  const { scroller, delegate } = manager
  const moveHandle = () => {
    // The views treat a double click as the selection of a whole word.
    pointerState.clickCount = 1
    const { x, y } = manager.lastPoint
    delegate.moveHandle({ x: x + grip.x, y: y + grip.y - gesture.elementShift })
  }
  moveHandle()
  if (!scroller || edgeScroll.isRunning) return
  const { innerWidth = Infinity, innerHeight = Infinity } = press.view ?? {}
  const screen = { x: [-box.left, innerWidth - box.left], y: [-box.top, innerHeight - box.top] } as const
  let lastTime = platform.elapsed()
  edgeScroll.start(time => {
    const { x, y } = manager.lastPoint
    const area = delegate.getScrollArea(box)
    const speed = { x: edgeSpeed(x, start.x, area.x, screen.x), y: edgeSpeed(y, start.y, area.y, screen.y) }
    if (!speed.x && !speed.y) return edgeScroll.stop()
    // The time of the first frame can be earlier than that of the event that requested it.
    const elapsed = Math.min(Math.max(1, time - lastTime), MAX_FRAME_TIME)
    lastTime = time
    const { offset } = scroller
    scroller.scrollTo(offset.x + elapsed * speed.x, offset.y + elapsed * speed.y)
    if (scroller.offset.x === offset.x && scroller.offset.y === offset.y) edgeScroll.stop()
    else moveHandle()
  })
}

type Span = readonly [from: number, to: number]

/**
 * Returns the scroll speed along one axis in pixels per ms, with the sign of the scroller's offset. 0 if the finger
 * hasn't moved from `start` towards an edge, or isn't near it yet. So a handle near an edge can be dragged along it.
 * `area` is what the finger scrolls, and `screen` is where it can move.
 */
function edgeSpeed(finger: number, start: number, area: Span | undefined, screen: Span): number {
  const isBackwards = finger < start
  const room = Math.abs(screen[isBackwards ? 0 : 1] - start) - 1
  if (!area || Math.abs(finger - start) < Math.min(EDGE_APPROACH, Math.max(1, room))) return 0
  const [from, to] = area
  const distanceAt = (place: number): number => (isBackwards ? place - from : to - place)
  const band = Math.max(0, Math.min(EDGE_BAND, (to - from) * EDGE_SHARE, distanceAt(start) / 2))
  const distance = distanceAt(finger)
  if (distance >= band) return 0
  const speed = EDGE_SPEED * Math.min((band - distance) / band, 1)
  return isBackwards ? speed : -speed
}

function beginPinch(manager: MobileTouchManagerBase, gesture: Gesture): void {
  cancelLongPress(gesture)
  if (manager.mode === TouchMode.Waiting) manager.scroller?.end(platform.elapsed(), true)
  manager.mode = TouchMode.Zoom
  gesture.pinch = {
    zoom: manager.delegate.getZoom(),
    distance: manager.pinchDistance() || 1,
    middle: middleBetweenFingers(manager),
  }
}

/** Schedules one zoom step per frame, because both fingers report their moves. */
function requestPinchStep(manager: MobileTouchManagerBase, gesture: Gesture): void {
  const { pinch } = gesture
  if (pinch) pinch.frame ??= platform.requestFrame(() => stepPinch(manager, gesture))
}

function stepPinch(manager: MobileTouchManagerBase, { pinch }: Gesture): void {
  if (pinch?.frame === undefined) return
  platform.cancelFrame(pinch.frame)
  pinch.frame = undefined
  const zoom = Math.round((pinch.zoom * (manager.pinchDistance() || 1)) / pinch.distance)
  const from = pinch.middle
  pinch.middle = middleBetweenFingers(manager)
  manager.delegate.setZoom(Math.min(Math.max(zoom, manager.minZoom), manager.maxZoom), from, pinch.middle)
}

function middleBetweenFingers({ activePointers }: MobileTouchManagerBase): Point {
  const [first = { x: 0, y: 0 }, second = first] = activePointers.values()
  return { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 }
}
