import type { Point } from '../matrix-2d'

export interface PagePointer extends Point {
  /** The point is in mm on this page. */
  readonly page: number
}

/** Content that is dragged by the label of its control. */
interface ControlDrag {
  /** The pointer is where the content could go. */
  readonly hasTarget: boolean
  /** Moves the content to what stands at the point. */
  drop(pointer: PagePointer): void
  /** Forgets the drag, whether something was moved or not. */
  clear(): void
}

/** The buttons of one control. */
export interface ControlButtons {
  /** -2 when none is. */
  pressedButton: number
  readonly isVisible: boolean
  /** From the page to where the buttons are measured. */
  toOwn(pointer: PagePointer): Point
  /** -1 beside all buttons. */
  buttonAt(point: Point): number
  run(button: number): void
}

/** What the overlay of a view knows of its controls. */
export interface ControlOverlay {
  /** Nobody else gets what the pointer does. */
  isPointerHandled: boolean
  /** The control whose label is held. */
  track: { hoveredButton: number } | undefined
  readonly drag: ControlDrag | undefined
  readonly buttonSets: readonly ControlButtons[]
  redraw(): void
}

const noButton = -2

/** Ends what a pointer does to a control. Answers whether it was a drag. */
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
