import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import type { MeasuredPath, PathPoint } from '../geometry/path-length'

/** Position of a letter in its line, and the path on which it is placed. Lengths are in mm. */
interface WarpPlace {
  /** Origin of the letter. */
  readonly point: Point
  /** Origin of the next letter. The letter is turned halfway towards the direction of the path there. */
  readonly next?: Point | undefined
  /** Position of the letter on the path, as returned by the call for the letter before it. */
  readonly known?: PathPoint | undefined
  /** Distance from the top of the line to its baseline. */
  readonly height: number
  readonly scale: number
  /** Whether the letters hang below the path. */
  readonly isInverted: boolean
  readonly path: MeasuredPath
  /** Length of the line, which is mapped to the whole path. */
  readonly length: number
}

/** Fraction of the path by which the search for a direction advances. */
const step = 1 / 256

/**
 * Returns a point on the path with a direction. A piece without a length has the direction of the next piece that has
 * one.
 */
function pathPointAt(path: MeasuredPath, share: number): PathPoint {
  const point = path.pointAt(share)
  for (let ahead = share; point.tangentX === 0 && point.tangentY === 0 && ahead < 1;) {
    ahead += step
    const { tangentX, tangentY } = path.pointAt(ahead)
    if (tangentX !== 0 || tangentY !== 0) return { ...point, tangentX, tangentY }
  }
  return point
}

/**
 * Sets `matrix` to the transform that places a letter on the path without bending it. Returns the position of the next
 * letter on the path, or undefined if no letter follows further right.
 */
export function computeWarpTransform(matrix: Matrix2D, place: WarpPlace): PathPoint | undefined {
  const { point, next, known, height, scale, isInverted, path, length } = place
  const [x, y] = [point.x * scale, point.y * scale]
  const { x: pathX, y: pathY, ...tangent } = known ?? pathPointAt(path, point.x / length)
  let { tangentX, tangentY } = tangent
  const hasNext = next !== undefined && Number.isFinite(next.x) && next.x > point.x
  const following = hasNext ? pathPointAt(path, next.x / length) : undefined
  if (following) {
    tangentX += following.tangentX
    tangentY += following.tangentY
  }
  const size = Math.hypot(tangentX, tangentY)
  const [cos, sin] = size > 0 ? [tangentX / size, tangentY / size] : [1, 0]
  // Height of the letter above the path.
  const distance = isInverted ? -y : height * scale - y
  const [baseX, baseY] = [pathX + sin * distance, pathY - cos * distance]
  matrix.set(cos, sin, -sin, cos, baseX - (x * cos - y * sin), baseY - (x * sin + y * cos))
  return following
}
