import type { Point3D } from '../../layout/chart-space'

/** A point of the net that a surface consists of. */
export interface SurfacePoint extends Point3D {
  readonly value: number
}

/** The four corners of a cell. `a` and `c` belong to one series, `b` and `d` to the next one. */
export interface SurfaceCell {
  readonly a: SurfacePoint
  readonly b: SurfacePoint
  readonly c: SurfacePoint
  readonly d: SurfacePoint
}

/** Largest difference between two equal heights, as a share of the greater one. */
const tolerance = 1e-9

/**
 * Returns the flat pieces of a cell: either the whole cell, or two triangles along the higher diagonal. `a` and `d` are
 * opposite corners.
 */
export function piecesOf({ a, b, c, d }: SurfaceCell): readonly (readonly SurfacePoint[])[] {
  const [first, second] = [a.value + d.value, b.value + c.value]
  // The cell is flat if the middles of both diagonals are at the same height.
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

/** Returns the point at which a line reaches a height. */
function crossing(from: SurfacePoint, to: SurfacePoint, value: number): SurfacePoint {
  const share = (value - from.value) / (to.value - from.value)
  return {
    x: from.x + (to.x - from.x) * share,
    y: from.y + (to.y - from.y) * share,
    z: from.z + (to.z - from.z) * share,
    value,
  }
}

/**
 * Returns the part of a flat piece above a height, or below it if `side` is −1. This is a plain loop, because surfaces
 * have tens of thousands of pieces.
 */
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

/** Returns the part of a line between two heights, or undefined if there is none. */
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

/** Returns the part of a flat piece between two heights, or undefined if there is none. */
export function cutBand(
  outline: readonly SurfacePoint[],
  low: number,
  high: number,
): readonly SurfacePoint[] | undefined {
  const cut = cutAt(cutAt(outline, low, 1), high, -1)
  return cut.length > 2 ? cut : undefined
}
