import type { Point } from '../../graphics/matrix-2d'

/**
 * Returns the two points where two circles intersect, or an empty list. If the circles touch, both points are the same.
 * Circles with the same centre have no intersections.
 */
export function circleIntersections(
  x1: number,
  y1: number,
  r1: number,
  x2: number,
  y2: number,
  r2: number,
): readonly Point[] {
  const distance = Math.hypot(x2 - x1, y2 - y1)
  if (distance === 0 || distance < Math.abs(r1 - r2) || distance > r1 + r2) return []
  const square = distance * distance
  const along = (r1 * r1 - r2 * r2) / (2 * square)
  // If the circles touch, rounding can make the value negative.
  const across = Math.sqrt(Math.max(0, (2 * (r1 * r1 + r2 * r2)) / square - ((r1 * r1 - r2 * r2) / square) ** 2 - 1))
  const middle = { x: (x1 + x2) / 2 + along * (x2 - x1), y: (y1 + y2) / 2 + along * (y2 - y1) }
  const offset = { x: (across * (y2 - y1)) / 2, y: (across * (x1 - x2)) / 2 }
  return [
    { x: middle.x + offset.x, y: middle.y + offset.y },
    { x: middle.x - offset.x, y: middle.y - offset.y },
  ]
}
