import type { Point } from '../matrix-2d'

/** Position of the pointer on a page, in mm. */
export interface PagePointer extends Point {
  /** Page index. */
  readonly page: number
}

/** Drag of a control's content by the label of the control. */
interface ControlDrag {
  /** Whether the content can be moved to the position of the pointer. */
  readonly hasTarget: boolean
  /** Moves the content to the given position. */
  drop(pointer: PagePointer): void
  /** Forgets the drag, whether or not anything was moved. */
  clear(): void
}

/** Buttons of one control. */
export interface ControlButtons {
  /** Index of the pressed button, or -2 if none is pressed. */
  pressedButton: number
  readonly isVisible: boolean
  /** Converts a position on the page to the coordinates of the buttons. */
  toOwn(pointer: PagePointer): Point
  /** Returns the index of the button at a point, or -1 if there is none. */
  buttonAt(point: Point): number
  run(button: number): void
}

/** State of all controls in the overlay of a view. */
export interface ControlOverlay {
  /** Whether the pointer event has been handled, so that no other code handles it. */
  isPointerHandled: boolean
  /** Control whose label is being held, or undefined. */
  track: { hoveredButton: number } | undefined
  readonly drag: ControlDrag | undefined
  readonly buttonSets: readonly ControlButtons[]
  redraw(): void
}

const noButton = -2

/**
 * Handles the release of the pointer for all controls: drops dragged content, or runs the pressed button. Returns
 * whether the label of a control was being held.
 */
export function releasePointer(overlay: ControlOverlay, pointer: PagePointer): boolean {
  const wasHandled = overlay.isPointerHandled
  overlay.isPointerHandled = true
  const { track, drag } = overlay
  if (track) {
    track.hoveredButton = -1
    try {
      if (drag?.hasTarget && !wasHandled) drag.drop(pointer)
    } finally {
      drag?.clear()
      overlay.track = undefined
      overlay.redraw()
    }
    return true
  }
  const pressed = overlay.buttonSets.filter(({ pressedButton, isVisible }) => pressedButton >= 0 && isVisible)
  for (const buttons of pressed) {
    const { pressedButton } = buttons
    buttons.pressedButton = noButton
    if (buttons.buttonAt(buttons.toOwn(pointer)) === pressedButton) buttons.run(pressedButton)
  }
  if (pressed.length > 0) overlay.redraw()
  return false
}
