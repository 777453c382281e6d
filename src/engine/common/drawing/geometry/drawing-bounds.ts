/*
 * Holds a bounding box as four edges that `add` and `transform` change in place. Position and size
 * are computed from the edges on demand, so they can't disagree with them. Both methods return the
 * same object for chaining, so call `copy` first where the old box is still needed.
 */
import type { Matrix2D } from '../../graphics/matrix-2d'

/** Rectangle with horizontal and vertical sides, in mm. */
export class DrawingBounds {
  left: number
  top: number
  right: number
  bottom: number

  constructor(left = 0, top = 0, right = 0, bottom = 0) {
    this.left = left
    this.top = top
    this.right = right
    this.bottom = bottom
  }

  get x(): number {
    return this.left
  }

  get y(): number {
    return this.top
  }

  get w(): number {
    return this.right - this.left
  }

  get h(): number {
    return this.bottom - this.top
  }

  copy(): DrawingBounds {
    return new DrawingBounds(this.left, this.top, this.right, this.bottom)
  }

  /** Extends this rectangle so that it contains the other one. */
  add(other: Readonly<DrawingBounds>): this {
    this.left = Math.min(this.left, other.left)
    this.top = Math.min(this.top, other.top)
    this.right = Math.max(this.right, other.right)
    this.bottom = Math.max(this.bottom, other.bottom)
    return this
  }

  /** Replaces this rectangle with the bounding box of its transformed corners. */
  transform(matrix: Readonly<Matrix2D> | undefined): this {
    if (!matrix) return this
    const { left, top, right, bottom } = this
    const { a, b, c, d, e, f } = matrix
    const acrossX = a * (right - left)
    const acrossY = b * (right - left)
    const downX = c * (bottom - top)
    const downY = d * (bottom - top)
    const x = a * left + c * top + e
    const y = b * left + d * top + f
    // (x, y) is the transformed upper left corner, and the edge vectors lead from it to the other
    // three. Negative parts move the left edge, positive ones the right. A quarter turn with a = d
    // = 0, b = 1, c = -1 takes the box 0, 0, 10, 4 to -4, 0, 0, 10.
    this.left = x + Math.min(0, acrossX) + Math.min(0, downX)
    this.right = x + Math.max(0, acrossX) + Math.max(0, downX)
    this.top = y + Math.min(0, acrossY) + Math.min(0, downY)
    this.bottom = y + Math.max(0, acrossY) + Math.max(0, downY)
    return this
  }
}
