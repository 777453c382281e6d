import type { Point } from '../../graphics/matrix-2d'

/** Edge of a polygon that is intersected with horizontal lines. */
export class CScanEdge {
  /** End with the smaller y. */
  readonly lower: Point
  readonly upper: Point

  constructor(p1: Point, p2: Point) {
    const isInOrder = p1.y <= p2.y
    this.lower = isInOrder ? p1 : p2
    this.upper = isInOrder ? p2 : p1
  }

  /**
   * Returns the x coordinates where the horizontal line at `y` meets the edge. For a horizontal edge these are both
   * ends, the smaller x first.
   */
  crossingsAtY(y: number): readonly number[] {
    const { lower, upper } = this
    if (y < lower.y || y > upper.y) return []
    if (lower.y === upper.y) return [Math.min(lower.x, upper.x), Math.max(lower.x, upper.x)]
    return [lower.x + ((y - lower.y) / (upper.y - lower.y)) * (upper.x - lower.x)]
  }
}
