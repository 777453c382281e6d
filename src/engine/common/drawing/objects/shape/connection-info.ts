import type { Matrix2D } from '../../../graphics/matrix-2d'
import { normalizeAngle } from '../../format/rotation'
import type { CalculatedSite } from '../../geometry/calculated-geometry'
import type { DrawingBounds } from '../../geometry/drawing-bounds'
import { unitsPerRadian } from '../../geometry/ellipse-arc'

export const ConnectionDirection = { Right: 0, Down: 1, Left: 2, Up: 3 } as const
export type ConnectionDirection = (typeof ConnectionDirection)[keyof typeof ConnectionDirection]

/**
 * Connection site as needed to route a connector: its position on the page, and the direction in which the connector
 * leaves.
 */
export interface CConnectionInfo {
  readonly dir: ConnectionDirection
  readonly x: number
  readonly y: number
  /** Bounding box of the drawing, which the connector avoids. */
  readonly bounds: Readonly<DrawingBounds>
  /** Index of the connection site. */
  readonly idx: number
}

const { Right, Down, Left, Up } = ConnectionDirection
const directions = [Right, Down, Left, Up] as const

function mirrored(direction: ConnectionDirection, flipH: boolean, flipV: boolean): ConnectionDirection {
  const isLevel = direction === Right || direction === Left
  return (isLevel ? flipH : flipV) ? (directions[(direction + 2) % 4] ?? direction) : direction
}

/**
 * Returns the position and direction of a connection site. `transform` maps the drawing to the page. Flips are applied
 * to the direction after the rotation.
 */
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
