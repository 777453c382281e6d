import type { DrawingBounds } from './drawing-bounds'

export const ConnectionDirection = { Right: 0, Down: 1, Left: 2, Up: 3 } as const
export type ConnectionDirection = (typeof ConnectionDirection)[keyof typeof ConnectionDirection]

/** A connection site as a connector sees it: where it is on the page, and which way the connector leaves. */
export interface CConnectionInfo {
  readonly dir: ConnectionDirection
  readonly x: number
  readonly y: number
  /** Of the drawing, which the connector goes around. */
  readonly bounds: Readonly<DrawingBounds>
  /** Of the site. */
  readonly idx: number
}
