import type { Point } from '../matrix-2d'
import type { ControlBox } from './framed-control'

/** In mm: points that are nearer to each other are one. */
const tolerance = 0.01

/** Builds an outline, and knows where a label and a button hang on it. */
class FramePolygon {
  readonly points: Point[] = []
  /** The places of the leftmost among the highest points, and of the rightmost among the lowest. */
  topIndex = 0
  bottomIndex = 0

  get top(): Point | undefined {
    return this.points[this.topIndex]
  }

  get bottom(): Point | undefined {
    return this.points[this.bottomIndex]
  }

  /** A point that is the last or the first one again is left out. */
  lineTo(x: number, y: number): void {
    const { points } = this
    const point = { x, y }
    const [first, last] = [points[0], points.at(-1)]
    if ((first && isSame(first, point)) || (last && isSame(last, point))) return
    const index = points.push(point) - 1
    const { top, bottom } = this
    if (top && isBefore(y, top.y, x, top.x)) this.topIndex = index
    if (bottom && isBefore(bottom.y, y, bottom.x, x)) this.bottomIndex = index
  }
}

const isSame = (a: Point, b: Point): boolean => Math.abs(a.x - b.x) < tolerance && Math.abs(a.y - b.y) < tolerance

/** Less by the first pair, or equal there and less by the second. */
function isBefore(a: number, b: number, nextA: number, nextB: number): boolean {
  if (Math.abs(a - b) >= tolerance) return a < b
  return nextA < nextB
}

/** The outline around boxes that stand below each other, as the lines of a text do. */
export function outlineAround(boxes: readonly ControlBox[]): FramePolygon {
  const polygon = new FramePolygon()
  for (const { right, top, bottom } of boxes) {
    polygon.lineTo(right, top)
    polygon.lineTo(right, bottom)
  }
  for (const { left, top, bottom } of boxes.toReversed()) {
    polygon.lineTo(left, bottom)
    polygon.lineTo(left, top)
  }
  return polygon
}
