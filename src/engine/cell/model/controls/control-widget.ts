import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import type { ControlUse } from './control-use'

/**
 * What a press on a control does. It begins with the press; that of a finger only when the finger moves or leaves, since one that
 * rests selects the control. Places are in mm from the upper left corner of the control.
 */
export interface ControlGesture {
  start?(): void
  move?(point: Point): void
  end?(point: Point): void
  /** The press was none. Only after `start`. */
  cancel?(): void
}

/** How a kind of control looks, and how it is used. */
export interface ControlWidget {
  /** A finger that moves on it uses it, in place of scrolling the sheet. */
  readonly takesFinger?: boolean
  /** Where its text stands, in mm; undefined for one that shows none. */
  readonly textRoom?: FillBox | undefined
  /** The text is drawn above. */
  draw(renderer: RendererBase): void
  /** Missing: a press goes to what lies behind. Undefined: nothing happens. */
  press?(point: Point, use: ControlUse): ControlGesture | undefined
}

export const isInBox = ({ x, y, width, height }: FillBox, point: Point): boolean =>
  point.x >= x && point.y >= y && point.x <= x + width && point.y <= y + height
