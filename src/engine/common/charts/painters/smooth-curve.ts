import type { Point } from '../../graphics/matrix-2d'

/** Control points of a curve between two points. */
type Controls = readonly [Point, Point]

const distance = (a: Point, b: Point): number => Math.hypot(b.x - a.x, b.y - a.y)
/**
 * Returns `part` as a share of `whole`. If `whole` is 0, returns 0, because points in the same place have no direction.
 */
const share = (part: number, whole: number): number => (whole === 0 ? 0 : part / whole)

/** Returns the control points of the curve from `p1` to `p2`. The curve continues to `p0` and `p3` without a corner. */
export function smoothControls(p0: Point, p1: Point, p2: Point, p3: Point): Controls {
  const [d12, d02, d13] = [distance(p1, p2), distance(p0, p2), distance(p1, p3)]
  const [isFirstNear, isSecondNear] = [d02 / 6 < d12 / 2, d13 / 6 < d12 / 2]
  let [first, second] = [share(d12 / 2, d02), share(d12 / 2, d13)]
  if (isFirstNear && isSecondNear) [first, second] = [p0.x === p1.x ? 1 / 3 : 1 / 6, p2.x === p3.x ? 1 / 3 : 1 / 6]
  else if (isSecondNear) second = first
  else if (isFirstNear) first = second
  return [
    { x: p1.x + (p2.x - p0.x) * first, y: p1.y + (p2.y - p0.y) * first },
    { x: p2.x + (p1.x - p3.x) * second, y: p2.y + (p1.y - p3.y) * second },
  ]
}

/** Returns the point at `t`, from 0 to 1, on the curve from `p1` to `p2`. */
export function smoothSegmentPoint([p0, p1, p2, p3]: readonly [Point, Point, Point, Point], t: number): Point {
  const [c1, c2] = smoothControls(p0, p1, p2, p3)
  const s = 1 - t
  const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t]
  return { x: a * p1.x + b * c1.x + c * c2.x + d * p2.x, y: a * p1.y + b * c1.y + c * c2.y + d * p2.y }
}
