import type { Matrix2D } from '../../graphics/matrix-2d'
import { normalizeAngle } from '../format/rotation'
import type { CalculatedSite } from '../geometry/calculated-geometry'
import type { DrawingBounds } from '../geometry/drawing-bounds'
import { unitsPerRadian } from '../geometry/ellipse-arc'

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

const { Right, Down, Left, Up } = ConnectionDirection
const directions = [Right, Down, Left, Up] as const

function mirrored(direction: ConnectionDirection, flipH: boolean, flipV: boolean): ConnectionDirection {
  const isLevel = direction === Right || direction === Left
  return (isLevel ? flipH : flipV) ? (directions[(direction + 2) % 4] ?? direction) : direction
}

/** `transform` leads from the drawing to the page. Flips change the direction that the turned site has. */
export function getConnectionInfo(
  rotation: number,
  flipH: boolean,
  flipV: boolean,
  transform: Readonly<Matrix2D>,
  bounds: Readonly<DrawingBounds>,
  { ang, x, y, idx }: CalculatedSite,
): CConnectionInfo {
  const angle = normalizeAngle(ang / unitsPerRadian + rotation)
  const direction = directions[Math.floor(angle / (Math.PI / 2) + 0.5) % 4] ?? Right
  return {
    dir: mirrored(direction, flipH, flipV),
    x: transform.mapX(x, y),
    y: transform.mapY(x, y),
    bounds: bounds.copy(),
    idx,
  }
}
