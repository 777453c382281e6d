import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { inputHooks } from './input-hooks'

/** Values of `PointerState.button`. */
export const PointerButton = { Left: 0, Middle: 1, Right: 2 } as const

/** Values of `PointerState.eventKind`. */
const PointerEventKind = { Press: 0, Move: 1, Release: 2 } as const
type PointerEventKind = (typeof PointerEventKind)[keyof typeof PointerEventKind]

/** What the pointer state reads of a mouse or pointer event. */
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
>

/** An element that sends pointer events; the views tell theirs apart by their ids. */
export interface PointerSender {
  readonly id: string
}

/** Two presses closer than this, in pixels and milliseconds, belong to one double click. */
const CLICK_DISTANCE = 3
export const CLICK_TIME = 500

/** Stands for the element of a release that has none. */
const NO_ELEMENT: PointerSender = { id: 'emulation_qv_id' }

/** The page's pointer as all views see it. The handlers below keep it up to date. */
class PointerState {
  /** Page coordinates times `pageZoom`, truncated. */
  x = 0
  y = 0
  /** The web view's own zoom, which its page coordinates leave out. */
  pageZoom = 1
  /** Of the last press or release. */
  button = 0
  /** A button was down, or a finger on the screen, at the last event. */
  isPressed = false
  eventKind: PointerEventKind = PointerEventKind.Move
  alt = false
  shift = false
  /** Control, or the command key. */
  ctrl = false
  /** Who got the last press; between presses, who got the last move or release. */
  sender: PointerSender | undefined
  /** When the last press was counted, in milliseconds; -1 when the next press begins a new count. */
  lastClickTime = -1
  /** 1 for a single click, 2 for a double click and so on; 0 when the pointer has moved on. */
  clickCount = 0
  lastPressX = 0
  lastPressY = 0
  /** Touch views set 7: fingers don't hit the same three pixels twice. */
  clickDistanceScale = 1
  isCaptured = false

  /**
   * Until the release, moves belong to the view that drags, wherever the pointer goes. Web views report a pressed
   * pointer outside the page as well, so the page's own listeners are all it takes.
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

/** The modifier keys as the last press or release had them. */
const keyState = { alt: false, shift: false, ctrl: false }

let isReleaseHandled = false

onResetEngine(() => {
  Object.assign(pointerState, new PointerState())
  Object.assign(keyState, { alt: false, shift: false, ctrl: false })
  isReleaseHandled = false
})

/** Whether the press comes so soon and so near that it makes a double click, or a triple one. */
export function isNextClick(event: PointerInput): boolean {
  takePosition(event)
  forgetDistantClicks()
  return isClickPending()
}

function isClickPending(): boolean {
  const { clickCount, lastClickTime } = pointerState
  return clickCount > 0 && platform.now() - lastClickTime < CLICK_TIME
}

/** With `countClicks` the press can make a double click; otherwise it is a single one. */
export function onPointerDown(event: PointerInput, countClicks: boolean): void {
  const state = pointerState
  takePosition(event)
  forgetDistantClicks()
  state.lastPressX = state.x
  state.lastPressY = state.y
  takeModifiers(event)
  Object.assign(keyState, { alt: state.alt, shift: state.shift, ctrl: state.ctrl })
  state.eventKind = PointerEventKind.Press
  const previousButton = state.button
  state.button = event.button
  if (!state.isCaptured || !state.sender) state.sender = senderOf(event)
  inputHooks.pressed(event, state.sender)

  const isFollowing = isClickPending() && state.button === previousButton
  state.clickCount = countClicks && isFollowing ? state.clickCount + 1 : 1
  state.lastClickTime = countClicks ? platform.now() : -1
  isReleaseHandled = false
}

export function onPointerMove(event: PointerInput): void {
  takePosition(event)
  takeModifiers(event)
  pointerState.eventKind = PointerEventKind.Move
  if (!pointerState.isCaptured) pointerState.sender = senderOf(event)
  forgetDistantClicks()
}

/** Answers the element that got the press when the pointer was let go on the same one. */
export function onPointerUp(event: PointerInput): PointerSender | undefined {
  const state = pointerState
  takePosition(event)
  takeModifiers(event)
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

/** Keeps the web view from doing what it does by itself on the event. */
export function stopEvent(event: Pick<Event, 'preventDefault'>): void {
  event.preventDefault()
}

function takePosition(event: PointerInput): void {
  const { pageX, pageY, clientX, clientY } = event
  // Events made by scripts may lack one pair or both.
  const [x, y] = pageX || pageY ? [pageX, pageY] : [clientX, clientY]
  if (!x && !y) return
  pointerState.x = Math.trunc(x * pointerState.pageZoom)
  pointerState.y = Math.trunc(y * pointerState.pageZoom)
}

function takeModifiers(event: PointerInput): void {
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
