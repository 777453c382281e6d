import type { Point } from '../../graphics/matrix-2d'
import { nearlyEqual } from '../format/rotation'

/** Cubic curve, as the coordinates of its start, its two control points and its end. */
type CubicSegment = readonly [
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
]

/** Largest number of times that a curve is halved. More points would not be visible. */
const deepestHalving = 16

/**
 * Divides a cubic curve into pieces whose control lines are shorter than `tolerance`, and returns four points for each
 * piece, in order.
 */
export function flattenCubicBezier(...curve: [...CubicSegment, tolerance: number]): Point[] {
  const [x0, y0, x1, y1, x2, y2, x3, y3, tolerance] = curve
  const points: Point[] = []
  flatten([x0, y0, x1, y1, x2, y2, x3, y3], tolerance, deepestHalving, points)
  return points
}

function flatten(segment: CubicSegment, tolerance: number, depth: number, points: Point[]): void {
  const [x0, y0, x1, y1, x2, y2, x3, y3] = segment
  const longest = Math.max(Math.hypot(x1 - x0, y1 - y0), Math.hypot(x2 - x1, y2 - y1), Math.hypot(x3 - x2, y3 - y2))
  if (longest < tolerance || depth === 0 || !Number.isFinite(longest)) {
    points.push({ x: x0, y: y0 }, { x: x1, y: y1 }, { x: x2, y: y2 }, { x: x3, y: y3 })
    return
  }
  for (const half of splitCubic(segment, 0.5)) flatten(half, tolerance, depth - 1, points)
}

/**
 * Splits a cubic curve at the given parameters. Parameters that are not between 0 and 1, and repeated ones, are
 * ignored.
 */
export function splitCubicAtParams(
  ...curve: [...CubicSegment, parameters: readonly unknown[] | undefined]
): CubicSegment[] {
  const [x0, y0, x1, y1, x2, y2, x3, y3, parameters] = curve
  const inner = (parameters ?? [])
    .filter(parameter => typeof parameter === 'number')
    .filter(parameter => parameter > 0 && parameter < 1)
    .sort((a, b) => b - a)
  let rest: CubicSegment = [x0, y0, x1, y1, x2, y2, x3, y3]
  let bound = 1
  const segments: CubicSegment[] = []
  for (const parameter of inner) {
    if (nearlyEqual(parameter, bound)) continue
    const [first, second] = splitCubic(rest, parameter / bound)
    segments.unshift(second)
    rest = first
    bound = parameter
  }
  return [rest, ...segments]
}

function splitCubic(segment: CubicSegment, t: number): [CubicSegment, CubicSegment] {
  const [x0, y0, x1, y1, x2, y2, x3, y3] = segment
  const between = (a: number, b: number): number => a + (b - a) * t
  const [ax, ay] = [between(x0, x1), between(y0, y1)]
  const [bx, by] = [between(x1, x2), between(y1, y2)]
  const [cx, cy] = [between(x2, x3), between(y2, y3)]
  const [dx, dy] = [between(ax, bx), between(ay, by)]
  const [ex, ey] = [between(bx, cx), between(by, cy)]
  const [x, y] = [between(dx, ex), between(dy, ey)]
  return [
    [x0, y0, ax, ay, dx, dy, x, y],
    [x, y, ex, ey, cx, cy, x3, y3],
  ]
}
