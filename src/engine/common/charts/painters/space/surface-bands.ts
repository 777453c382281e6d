import type { Point3D } from '../../layout/chart-space'

/** A corner of the net that a surface is made of. */
export interface SurfacePoint extends Point3D {
  readonly value: number
}

/** The four corners of a cell: two points of one series, and the same of the next. */
export interface SurfaceCell {
  readonly a: SurfacePoint
  readonly b: SurfacePoint
  readonly c: SurfacePoint
  readonly d: SurfacePoint
}

/** Heights that differ by less, as a share of the greatest one, are equal. */
const tolerance = 1e-9

/** The flat pieces of a cell: the whole of it, or two triangles along the higher diagonal. `a` and `d` lie opposite each other. */
export function piecesOf({ a, b, c, d }: SurfaceCell): readonly (readonly SurfacePoint[])[] {
  const [first, second] = [a.value + d.value, b.value + c.value]
  // On an even net, the middles of both diagonals meet.
  if (Math.abs(first - second) <= tolerance * Math.max(Math.abs(first), Math.abs(second))) return [[a, b, d, c]]
  return second < first
    ? [
        [a, c, d],
        [a, d, b],
      ]
    : [
        [a, b, c],
        [b, d, c],
      ]
}

/** Where a line reaches a height. */
function crossing(from: SurfacePoint, to: SurfacePoint, value: number): SurfacePoint {
  const share = (value - from.value) / (to.value - from.value)
  return {
    x: from.x + (to.x - from.x) * share,
    y: from.y + (to.y - from.y) * share,
    z: from.z + (to.z - from.z) * share,
    value,
  }
}

/** What of a flat piece lies above that height; below it with −1 for `side`. Surfaces have ten thousands of pieces: a plain loop. */
function cutAt(outline: readonly SurfacePoint[], value: number, side: 1 | -1): readonly SurfacePoint[] {
  const cut: SurfacePoint[] = []
  let before = outline.at(-1)
  if (!before) return cut
  let wasIn = (before.value - value) * side >= 0
  for (const point of outline) {
    const isIn = (point.value - value) * side >= 0
    if (isIn !== wasIn) cut.push(crossing(before, point, value))
    if (isIn) cut.push(point)
    before = point
    wasIn = isIn
  }
  return cut
}

/** The part of a line between two heights; undefined where there is none. */
export function cutLine(
  from: SurfacePoint,
  to: SurfacePoint,
  low: number,
  high: number,
): readonly [SurfacePoint, SurfacePoint] | undefined {
  if (Math.max(from.value, to.value) < low || Math.min(from.value, to.value) > high) return undefined
  const within = (point: SurfacePoint): SurfacePoint =>
    point.value < low ? crossing(from, to, low) : point.value > high ? crossing(from, to, high) : point
  return [within(from), within(to)]
}

/** The part of a flat piece between two heights; undefined where there is none. */
export function cutBand(
  outline: readonly SurfacePoint[],
  low: number,
  high: number,
): readonly SurfacePoint[] | undefined {
  const cut = cutAt(cutAt(outline, low, 1), high, -1)
  return cut.length > 2 ? cut : undefined
}
