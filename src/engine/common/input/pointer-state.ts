import { onResetEngine } from '../base/reset-engine'
import { inputHooks } from './input-hooks'

/** Values of `PointerState.button`. */
export const PointerButton = { Left: 0, Middle: 1, Right: 2 } as const

/** Values of `PointerState.eventKind`. */
const PointerEventKind = { Press: 0, Move: 1, Release: 2 } as const
type PointerEventKind = (typeof PointerEventKind)[keyof typeof PointerEventKind]

/** Properties that the pointer state reads from a mouse or pointer event. */
export type PointerInput = Pick<
  MouseEvent,
  | 'pageX'
  | 'pageY'
  | 'clientX'
  | 'clientY'
  | 'altKey'
  | 'shiftKey'
  | 'ctrlKey'
  | 'metaKey'
  | 'button'
  | 'buttons'
  | 'target'
  | 'timeStamp'
>

/** An element that sends pointer events. Views recognise their elements by id. */
export interface PointerSender {
  readonly id: string
}

/** Largest distance between two presses of a double click, in pixels. Multiplied by `clickDistanceScale`. */
const CLICK_DISTANCE = 3
/** Time within which the second press of a double click must follow the first, in ms. */
export const CLICK_TIME = 500
/** Time after which a resting finger is a long press, in ms. */
export const LONG_PRESS_TIME = 750
/** Smallest distance in pixels at which a finger drags what it has touched, such as a drawing or the edge of a column. */
export const FINGER_DRAG_DISTANCE = 10

/** Placeholder for the target of a release that hit no element. */
const NO_ELEMENT: PointerSender = { id: 'emulation_qv_id' }

/** State of the page's pointer, shared by all views. Updated by onPointerDown(), onPointerMove() and onPointerUp(). */
class PointerState {
  /** Horizontal page coordinate times `pageZoom`, truncated. */
  x = 0
  /** Vertical page coordinate times `pageZoom`, truncated. */
  y = 0
  /** Zoom of the web view itself, which its page coordinates don't include. */
  pageZoom = 1
  /** Button of the last press or release, one of `PointerButton`. */
  button = 0
  /** Whether a button was down, or a finger on the screen, at the last event. */
  isPressed = false
  eventKind: PointerEventKind = PointerEventKind.Move
  alt = false
  shift = false
  /** Whether Control or the command key is pressed. */
  ctrl = false
  /** Target of the last press, move or release. Presses and moves don't change it while the pointer is captured. */
  sender: PointerSender | undefined
  /**
   * Time of the last counted press in ms, as in its event. A busy page can receive two slow taps at once. -1 if the next
   * press begins a new count.
   */
  lastClickTime = -1
  /** 1 for a single click, 2 for a double click and so on. 0 after the pointer has moved away. */
  clickCount = 0
  lastPressX = 0
  lastPressY = 0
  /** Whether the last press has opened a dialog. If so, it opens no context menu. */
  hasOpenedDialog = false
  /** Factor for the distance allowed within a double click. Touch views set 7, because fingers are less exact. */
  clickDistanceScale = 1
  isCaptured = false

  /**
   * Sends all moves to the view that is dragging, until the pointer is released. Web views also report a pressed
   * pointer outside the page, so listeners on the page are sufficient.
   */
  lockCapture(): void {
    if (this.isCaptured) return
    this.isCaptured = true
    inputHooks.pointerCaptured()
  }

  unlockCapture(): void {
    if (!this.isCaptured) return
    this.isCaptured = false
    inputHooks.pointerReleased()
  }
}

export const pointerState = new PointerState()

/** Modifier keys at the last press or release. */
const keyState = { alt: false, shift: false, ctrl: false }

let isReleaseHandled = false

onResetEngine(() => {
  Object.assign(pointerState, new PointerState())
  Object.assign(keyState, { alt: false, shift: false, ctrl: false })
  isReleaseHandled = false
})

/**
 * Whether a press is so soon after the last one, and so near to it, that it continues a double or triple click. Also
 * sets the position of the pointer to that of the press.
 */
export function isNextClick(event: PointerInput): boolean {
  readPosition(event)
  forgetDistantClicks()
  return isClickPending(event)
}

function isClickPending({ timeStamp }: PointerInput): boolean {
  const { clickCount, lastClickTime } = pointerState
  return clickCount > 0 && lastClickTime >= 0 && timeStamp - lastClickTime < CLICK_TIME
}

/** Handles a press. Without `countClicks` it always counts as a single click. */
export function onPointerDown(event: PointerInput, countClicks: boolean): void {
  const state = pointerState
  readPosition(event)
  forgetDistantClicks()
  state.lastPressX = state.x
  state.lastPressY = state.y
  state.hasOpenedDialog = false
  readModifiers(event)
  Object.assign(keyState, { alt: state.alt, shift: state.shift, ctrl: state.ctrl })
  state.eventKind = PointerEventKind.Press
  const previousButton = state.button
  state.button = event.button
  if (!state.isCaptured || !state.sender) state.sender = senderOf(event)
  inputHooks.pressed(event, state.sender)

  const isFollowing = isClickPending(event) && state.button === previousButton
  state.clickCount = countClicks && isFollowing ? state.clickCount + 1 : 1
  state.lastClickTime = countClicks ? event.timeStamp : -1
  isReleaseHandled = false
}

/**
 * Handles the press that opens a context menu. It counts as one with the right button, even if it was a click with
 * Ctrl. Returns false if a key has opened the menu, which is for the selection then, wherever the pointer is.
 */
export function onMenuPress(event: PointerInput): boolean {
  if (event.button === PointerButton.Left && !event.ctrlKey) return false
  onPointerDown(event, false)
  Object.assign(pointerState, { button: PointerButton.Right, ctrl: false, shift: false })
  return true
}

export function onPointerMove(event: PointerInput): void {
  readPosition(event)
  readModifiers(event)
  pointerState.eventKind = PointerEventKind.Move
  if (!pointerState.isCaptured) pointerState.sender = senderOf(event)
  forgetDistantClicks()
}

/**
 * Handles a release. Returns the element of the previous event if the release is on that element or on one with the
 * same id, otherwise undefined. While the pointer is captured, the element of the previous event is the pressed one.
 */
export function onPointerUp(event: PointerInput): PointerSender | undefined {
  const state = pointerState
  readPosition(event)
  readModifiers(event)
  Object.assign(keyState, { alt: state.alt, shift: state.shift, ctrl: state.ctrl })
  state.eventKind = PointerEventKind.Release
  state.button = event.button

  const target = senderOf(event) ?? NO_ELEMENT
  const { sender } = state
  const isSame = sender === target || (sender?.id !== '' && sender?.id === target.id)
  if (state.isCaptured && sender !== target && !isReleaseHandled) inputHooks.releasedOutside(event)
  isReleaseHandled = true
  state.sender = target
  state.unlockCapture()
  return isSame ? sender : undefined
}

/** Prevents the web view's default action for the event. */
export function stopEvent(event: Pick<Event, 'preventDefault'>): void {
  event.preventDefault()
}

function readPosition(event: PointerInput): void {
  const { pageX, pageY, clientX, clientY } = event
  // Events created by scripts may have only one pair of coordinates, or none.
  const [x, y] = pageX || pageY ? [pageX, pageY] : [clientX, clientY]
  if (!x && !y) return
  pointerState.x = Math.trunc(x * pointerState.pageZoom)
  pointerState.y = Math.trunc(y * pointerState.pageZoom)
}

function readModifiers(event: PointerInput): void {
  pointerState.alt = event.altKey
  pointerState.shift = event.shiftKey
  pointerState.ctrl = event.ctrlKey || event.metaKey
  pointerState.isPressed = event.buttons !== 0
}

function forgetDistantClicks(): void {
  const state = pointerState
  const distance = Math.max(Math.abs(state.x - state.lastPressX), Math.abs(state.y - state.lastPressY))
  if (distance <= CLICK_DISTANCE * state.clickDistanceScale) return
  state.lastClickTime = -1
  state.clickCount = 0
}

function senderOf({ target }: PointerInput): PointerSender | undefined {
  return isSender(target) ? target : undefined
}

function isSender(target: unknown): target is PointerSender {
  return typeof target === 'object' && target !== null && 'id' in target && typeof target.id === 'string'
}
