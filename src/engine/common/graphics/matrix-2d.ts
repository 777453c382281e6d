export interface Point {
  readonly x: number
  readonly y: number
}

/** Whether the given matrix is applied after this one ("append") or before it ("prepend"). */
type MatrixOrder = 'append' | 'prepend'

/**
 * A 2 × 3 affine transform: x' = a·x + c·y + e, y' = b·x + d·y + f. Methods that change it return the matrix itself, so
 * that they can be chained.
 */
export class Matrix2D {
  a: number
  b: number
  c: number
  d: number
  e: number
  f: number

  constructor(a = 1, b = 0, c = 0, d = 1, e = 0, f = 0) {
    this.a = a
    this.b = b
    this.c = c
    this.d = d
    this.e = e
    this.f = f
  }

  mapX(x: number, y: number): number {
    return this.a * x + this.c * y + this.e
  }

  mapY(x: number, y: number): number {
    return this.b * x + this.d * y + this.f
  }

  copy(): Matrix2D {
    return new Matrix2D(this.a, this.b, this.c, this.d, this.e, this.f)
  }

  copyFrom(matrix: Readonly<Matrix2D>): this {
    return this.set(matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f)
  }

  set(a: number, b: number, c: number, d: number, e: number, f: number): this {
    this.a = a
    this.b = b
    this.c = c
    this.d = d
    this.e = e
    this.f = f
    return this
  }

  /** Resets the matrix to the identity. */
  reset(): this {
    return this.set(1, 0, 0, 1, 0, 0)
  }

  multiply(matrix: Readonly<Matrix2D>, order: MatrixOrder = 'append'): this {
    return order === 'append' ? this.setProduct(this, matrix) : this.setProduct(matrix, this)
  }

  /** Appends a translation. */
  translate(x: number, y: number): this {
    this.e += x
    this.f += y
    return this
  }

  /** Appends a scaling about the origin. */
  scale(x: number, y: number): this {
    return this.set(this.a * x, this.b * y, this.c * x, this.d * y, this.e * x, this.f * y)
  }

  /** Appends a rotation about the origin, in radians. It is clockwise on a page, where y grows downwards. */
  rotate(angle: number): this {
    const cos = Math.cos(angle)
    const sin = Math.sin(angle)
    return this.multiply(new Matrix2D(cos, sin, -sin, cos))
  }

  /** Returns the inverse matrix, or undefined if this matrix maps everything onto a line or a point. */
  inverse(): Matrix2D | undefined {
    const { a, b, c, d, e, f } = this
    const determinant = a * d - b * c
    if (determinant === 0) return undefined
    return new Matrix2D(
      d / determinant,
      -b / determinant,
      -c / determinant,
      a / determinant,
      (c * f - d * e) / determinant,
      (b * e - a * f) / determinant,
    )
  }

  isEqual(matrix: Readonly<Matrix2D>): boolean {
    return (
      this.a === matrix.a &&
      this.b === matrix.b &&
      this.c === matrix.c &&
      this.d === matrix.d &&
      this.e === matrix.e &&
      this.f === matrix.f
    )
  }

  private setProduct(first: Readonly<Matrix2D>, second: Readonly<Matrix2D>): this {
    return this.set(
      first.a * second.a + first.b * second.c,
      first.a * second.b + first.b * second.d,
      first.c * second.a + first.d * second.c,
      first.c * second.b + first.d * second.d,
      first.e * second.a + first.f * second.c + second.e,
      first.e * second.b + first.f * second.d + second.f,
    )
  }
}

interface Edges {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Returns the corners of an upright rectangle, clockwise from the upper left one. */
export function cornersOfRectangle({ left, top, right, bottom }: Edges): readonly Point[] {
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ]
}
