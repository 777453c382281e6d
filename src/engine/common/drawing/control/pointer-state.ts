import type { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import type { Point } from '../../graphics/matrix-2d'
import { PointerButton, pointerState } from '../../input/pointer-state'
import { hitDistances } from '../geometry/hit-distances'
import type { GraphicObjectsController } from './controller'

/** What events of the pointer do: act, or only tell which cursor is to be shown. */
export const EventMode = { Handle: 0, Cursor: 1 } as const
export type EventMode = (typeof EventMode)[keyof typeof EventMode]

/** What a mouse, a pen or a finger does. */
export interface DrawingPointer {
  readonly isPressed: boolean
  readonly button: 'left' | 'right'
  /** 2 for a double click. */
  readonly clickCount: number
  readonly ctrl: boolean
  readonly shift: boolean
  readonly isFinger: boolean
  /** A long press: it selects also what a tap would use. */
  readonly isResting?: boolean
}

/** A press on a page, in mm. */
export interface PressPlace {
  readonly pointer: DrawingPointer
  readonly x: number
  readonly y: number
  readonly page: number
}

/** What the pointer of the page does now, as its events have told. */
export function currentPointer(isFinger: boolean, isResting = false): DrawingPointer {
  const { isPressed, button, clickCount, ctrl, shift } = pointerState
  return {
    ...{ isPressed, ctrl, shift, isFinger, isResting },
    button: button === PointerButton.Right ? 'right' : 'left',
    clickCount: Math.max(clickCount, 1),
  }
}

/** Asks whether a drawing takes a press: with Ctrl or Shift, a further one does, but shows no cursor. */
export function withoutKeys(pointer: DrawingPointer): DrawingPointer {
  return { ...pointer, ctrl: false, shift: false }
}

/** The answer to the question what a press would do. */
export interface CursorInfo {
  /** Of the drawing; "1" when there is none. */
  readonly objectId: string
  /** A name that `cursorValue` knows. */
  readonly cursor: string
  /** On a handle, or while a drawing tool is in use. */
  readonly isHandle?: boolean
  /** A finger that moves there is for the drawing, selected or not: it slides or scrolls something. */
  readonly takesFinger?: boolean
  /** In the text of a table. */
  readonly isText?: boolean
  /** The link under the pointer. */
  readonly hyperlink?: CHyperlinkContainer
}

/** False: nothing is there. True: the press was taken. While only the cursor is asked for, a `CursorInfo` tells which. */
export type PointerAnswer = boolean | CursorInfo

/**
 * What presses, moves and releases mean at the moment: a gesture is a chain of states that ends in the null state. Points are
 * in mm on a page. States are replaced, never nested.
 */
export abstract class DrawingPointerState {
  protected readonly controller: GraphicObjectsController

  constructor(controller: GraphicObjectsController) {
    this.controller = controller
  }

  /** With the controller's `eventMode` 1 it changes nothing, and only answers. */
  pointerDown(_pointer: DrawingPointer, _x: number, _y: number, _page: number): PointerAnswer {
    return true
  }

  pointerMove(_pointer: DrawingPointer, _x: number, _y: number, _page: number): void {}

  pointerUp(_pointer: DrawingPointer, _x: number, _y: number, _page: number): void {}

  /** Only of tools that go on after a release: what was drawn so far is finished. */
  finish?(): void
  /** What the gesture shows before its end goes back. */
  cancel?(): void

  /** Only of drawing tools: what follows a press that did not count. */
  get restState(): DrawingPointerState | undefined {
    return undefined
  }
}

/** What a press there would do. */
export function askCursor(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): PointerAnswer {
  const before = controller.eventMode
  controller.eventMode = EventMode.Cursor
  try {
    return controller.pointerState.pointerDown(pointer, x, y, page)
  } finally {
    controller.eventMode = before
  }
}

/** In layout pixels: a press that stays that near is no drag. */
const dragThreshold = { pointer: 3, finger: 10 } as const

/** Whether the pointer has gone far enough from where it was pressed. */
export function isDrag({ isFinger }: DrawingPointer, x: number, y: number, start: Point): boolean {
  const threshold = (isFinger ? dragThreshold.finger : dragThreshold.pointer) * hitDistances.pixel
  return Math.hypot(x - start.x, y - start.y) >= threshold
}
