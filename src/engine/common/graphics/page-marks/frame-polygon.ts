import type { Point } from '../matrix-2d'
import type { ControlBox } from './framed-control'

/** Distance in mm below which two points count as the same point. */
const tolerance = 0.01

/** Outline around a control, with the points to which a label and a button are attached. */
class FramePolygon {
  readonly points: Point[] = []
  /** Index of the leftmost of the highest points. */
  topIndex = 0
  /** Index of the rightmost of the lowest points. */
  bottomIndex = 0

  get top(): Point | undefined {
    return this.points[this.topIndex]
  }

  get bottom(): Point | undefined {
    return this.points[this.bottomIndex]
  }

  /** Adds a point, unless it is the same as the first or the last one. */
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

/** Whether a < b, or a equals b and nextA < nextB. */
function isBefore(a: number, b: number, nextA: number, nextB: number): boolean {
  if (Math.abs(a - b) >= tolerance) return a < b
  return nextA < nextB
}

/** Returns the outline around boxes that are below each other, such as lines of text. */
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
