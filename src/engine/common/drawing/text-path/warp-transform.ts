import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import type { MeasuredPath, PathPoint } from '../geometry/path-length'

/** Where a letter stood in the line, and the path that it goes to. Lengths are in mm. */
interface WarpPlace {
  /** The letter's origin. */
  readonly point: Point
  /** That of the letter behind it: the letter turns halfway towards it. */
  readonly next?: Point | undefined
  /** What the call for the letter before has answered: the place of this one on the path. */
  readonly known?: PathPoint | undefined
  /** Of the line, down to where its letters stand. */
  readonly height: number
  readonly scale: number
  /** The letters hang below the path. */
  readonly isInverted: boolean
  readonly path: MeasuredPath
  /** Of the line, which goes along the whole path. */
  readonly length: number
}

/** The part of a path that is passed over where it has no direction. */
const step = 1 / 256

/** A place on the path with a direction; a piece without a length takes that of the next one that has a length. */
function pathPointAt(path: MeasuredPath, share: number): PathPoint {
  const point = path.pointAt(share)
  for (let ahead = share; point.tangentX === 0 && point.tangentY === 0 && ahead < 1;) {
    ahead += step
    const { tangentX, tangentY } = path.pointAt(ahead)
    if (tangentX !== 0 || tangentY !== 0) return { ...point, tangentX, tangentY }
  }
  return point
}

/** Sets `matrix` to what brings a letter onto the path without changing its form. Answers the place of the next letter. */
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
  // How far the letter is from the path, upwards.
  const distance = isInverted ? -y : height * scale - y
  const [baseX, baseY] = [pathX + sin * distance, pathY - cos * distance]
  matrix.set(cos, sin, -sin, cos, baseX - (x * cos - y * sin), baseY - (x * sin + y * cos))
  return following
}
