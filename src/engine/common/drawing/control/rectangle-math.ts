import type { Point } from '../../graphics/matrix-2d'

const tolerance = 1e-9
const isMultiple = (angle: number, of: number): boolean => Math.abs(angle / of - Math.round(angle / of)) < tolerance

/** Whether two line segments have a common point. Always false for parallel ones. */
export function segmentsIntersect(from: Point, to: Point, otherFrom: Point, otherTo: Point): boolean {
  const isApart = (axis: 'x' | 'y'): boolean =>
    Math.max(from[axis], to[axis]) < Math.min(otherFrom[axis], otherTo[axis]) ||
    Math.max(otherFrom[axis], otherTo[axis]) < Math.min(from[axis], to[axis])
  if (isApart('x') || isApart('y')) return false
  const [ax, ay] = [to.x - from.x, to.y - from.y]
  const [bx, by] = [otherFrom.x - otherTo.x, otherFrom.y - otherTo.y]
  const [cx, cy] = [otherFrom.x - from.x, otherFrom.y - from.y]
  const determinant = ax * by - bx * ay
  if (Math.abs(determinant) < tolerance) return false
  const along = (cx * by - bx * cy) / determinant
  const alongOther = (ax * cy - cx * ay) / determinant
  return along >= 0 && along <= 1 && alongOther >= 0 && alongOther <= 1
}

interface Size {
  readonly width: number
  readonly height: number
}

/**
 * Returns the size of a rectangle that fills an upright box when it is rotated by `angle`, in radians. If there is
 * none, returns the largest one that fits between the box's long sides.
 */
export function unrotatedSizeForBox({ width, height }: Size, angle: number): Size {
  if (isMultiple(angle, Math.PI)) return { width, height }
  if (isMultiple(angle, Math.PI / 2)) return { width: height, height: width }
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))]
  const [small, large] = [Math.min(width, height), Math.max(width, height)]
  if ((small * (sin / cos + cos / sin)) / 2 <= large) {
    const [alongCos, alongSin] = [small / (2 * cos), small / (2 * sin)]
    return width < height ? { width: alongCos, height: alongSin } : { width: alongSin, height: alongCos }
  }
  const determinant = sin ** 2 - cos ** 2
  return { width: (height * sin - cos * width) / determinant, height: (width * sin - cos * height) / determinant }
}
