import type { CHyperlinkContainer } from '../../../../word/text/containers/hyperlink-container'
import { fingerReach, type TextPress } from '../../../../word/blocks/pointer-selection'
import type { Point } from '../../../graphics/matrix-2d'
import { FINGER_DRAG_DISTANCE, PointerButton, pointerState } from '../../../input/pointer-state'
import { hitDistances } from '../../geometry/hit-distances'
import type { GraphicObjectsController } from '../controller'

/** Modes for pointer events: perform the action, or only return the cursor for it. */
export const EventMode = { Handle: 0, Cursor: 1 } as const
export type EventMode = (typeof EventMode)[keyof typeof EventMode]

/** State of a mouse, pen or finger. */
export interface DrawingPointer {
  readonly isPressed: boolean
  readonly button: 'left' | 'right'
  /** 1 for a single click, 2 for a double click. */
  readonly clickCount: number
  readonly ctrl: boolean
  readonly shift: boolean
  readonly isFinger: boolean
  /** Whether this is a long press, which also selects drawings that a tap would use, such as sliders. */
  readonly isResting?: boolean
}

/** Position of a press on a page, in mm. */
export interface PressPlace {
  readonly pointer: DrawingPointer
  readonly x: number
  readonly y: number
  readonly page: number
  /** Whether the frames of selected drawings are ignored. */
  readonly ignoresFrames?: boolean
}

/** Returns the state of the pointer after its last event. */
export function currentPointer(isFinger: boolean, isResting = false): DrawingPointer {
  const { isPressed, button, clickCount, ctrl, shift } = pointerState
  return {
    isPressed,
    ctrl,
    shift,
    isFinger,
    isResting,
    button: button === PointerButton.Right ? 'right' : 'left',
    clickCount: Math.max(clickCount, 1),
  }
}

/**
 * Returns the pointer without modifier keys. Used for asking whether a press hits a drawing, because with Ctrl or Shift
 * the answer can be false although it does.
 */
export function withoutKeys(pointer: DrawingPointer): DrawingPointer {
  return { ...pointer, ctrl: false, shift: false }
}

/**
 * Returns how many quick presses a press counts as. A long press on text counts as two, so that it selects a word, and
 * any other long press as one.
 */
export function countPresses(
  { presses, isResting }: { readonly presses: number; readonly isResting?: boolean | undefined },
  isOnText: boolean,
): number {
  if (isResting) return isOnText ? 2 : 1
  return Math.max(presses, 1)
}

/** Returns the press on text that a pointer makes. A long press beside the text only places the cursor. */
export function textPressOf({ clickCount, shift, isResting }: DrawingPointer): TextPress {
  return { presses: clickCount, extend: shift, reach: isResting ? fingerReach * hitDistances.pixel : undefined }
}

/** Description of what a press would do. */
export interface CursorInfo {
  /** Id of the drawing, or "1" if there is none. */
  readonly objectId: string
  /** Name of a cursor, in a form that cursorValue() accepts. */
  readonly cursor: string
  /** Whether the press would hit a handle, or use a drawing tool. */
  readonly isHandle?: boolean
  /** Whether a moving finger operates the drawing instead of scrolling the view, even if the drawing isn't selected. */
  readonly takesFinger?: boolean
  /** Whether the press would be in the text of a table. */
  readonly isText?: boolean
  /** Link under the pointer. */
  readonly hyperlink?: CHyperlinkContainer
}

/**
 * Result of a press: false if nothing was hit, or true if the press was used. In cursor mode it is a `CursorInfo`
 * instead of true.
 */
export type PointerAnswer = boolean | CursorInfo

/**
 * Handler for pointer events in the current phase of a gesture. A gesture is a sequence of states that ends with
 * `CNullState`. States replace each other and are never nested. Points are in mm on a page.
 */
export abstract class DrawingPointerState {
  protected readonly controller: GraphicObjectsController

  constructor(controller: GraphicObjectsController) {
    this.controller = controller
  }

  /** Handles a press. In cursor mode it changes nothing and only returns what a press would do. */
  pointerDown(_pointer: DrawingPointer, _x: number, _y: number, _page: number): PointerAnswer {
    return true
  }

  pointerMove(_pointer: DrawingPointer, _x: number, _y: number, _page: number): void {}

  pointerUp(_pointer: DrawingPointer, _x: number, _y: number, _page: number): void {}

  /**
   * Handles a press as if no drawing had a frame with handles. Only while no gesture is running. Unlike `pointerDown`,
   * a press beside all drawings keeps the selection.
   */
  pressBelowHandles?(place: PressPlace): PointerAnswer

  /** Completes what was drawn so far. Only for tools that continue after a release. */
  finish?(): void
  /** Reverts what the gesture has changed on the screen before its end. */
  cancel?(): void

  /** State that a drawing tool returns to after a cancelled press. Undefined for other gestures. */
  get restState(): DrawingPointerState | undefined {
    return undefined
  }
}

/** Returns what a press at this point would do, without changing anything. */
export function askCursor(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): PointerAnswer {
  return inCursorMode(controller, () => controller.pointerState.pointerDown(pointer, x, y, page))
}

/** Returns what a press would do if no drawing had a frame with handles, without changing anything. */
export function askCursorBelowHandles(controller: GraphicObjectsController, place: PressPlace): PointerAnswer {
  return inCursorMode(controller, () => controller.pointerState.pressBelowHandles?.(place) ?? false)
}

function inCursorMode(controller: GraphicObjectsController, ask: () => PointerAnswer): PointerAnswer {
  const before = controller.eventMode
  controller.eventMode = EventMode.Cursor
  try {
    return ask()
  } finally {
    controller.eventMode = before
  }
}

/** Returns the distance in layout pixels from which a press counts as a drag. */
export const leastDrag = ({ isFinger }: Pick<DrawingPointer, 'isFinger'>): number =>
  isFinger ? FINGER_DRAG_DISTANCE : 3

/** Whether the pointer has moved far enough for a drag since it was pressed at `start`. */
export function isDrag(pointer: DrawingPointer, x: number, y: number, start: Point): boolean {
  return Math.hypot(x - start.x, y - start.y) >= leastDrag(pointer) * hitDistances.pixel
}
