import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import type { ControlUse } from './control-use'

/**
 * Reactions to a press on a control. The press of a finger only starts when the finger moves or is lifted, because a
 * resting finger selects the control. Points are in mm from the upper left corner of the control.
 */
export interface ControlGesture {
  start?(): void
  move?(point: Point): void
  end?(point: Point): void
  /** Called if the press is cancelled after `start`. */
  cancel?(): void
}

/** Appearance and behaviour of a type of form control. */
export interface ControlWidget {
  /** Whether a moving finger uses the control instead of scrolling the sheet. */
  readonly takesFinger?: boolean
  /** Area of the control's text, in mm, or undefined if it shows none. */
  readonly textRoom?: FillBox | undefined
  /** Draws the control. Its text is drawn on top afterwards. */
  draw(renderer: RendererBase): void
  /**
   * Handles a press. If this method is missing, the press goes to whatever is behind the control. If the result is
   * undefined, nothing happens.
   */
  press?(point: Point, use: ControlUse): ControlGesture | undefined
}

export const isInBox = ({ x, y, width, height }: FillBox, point: Point): boolean =>
  point.x >= x && point.y >= y && point.x <= x + width && point.y <= y + height
