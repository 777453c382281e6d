/*
 * Checks Matrix2D by mapping sample points through it and comparing the results with coordinates
 * worked out by hand. Results are rounded to nine decimals first, because the sine and cosine in
 * `rotate` leave tiny errors.
 */
import { describe, expect, test } from 'vitest'
import { Matrix2D } from './matrix-2d'

const map = (matrix: Matrix2D, x: number, y: number) => [matrix.mapX(x, y), matrix.mapY(x, y)].map(v => +v.toFixed(9))

describe('Matrix2D', () => {
  test('appended steps are applied in the order in which they are written', () => {
    // (1, 5) moves to (11, 5), turns to (-5, 11) and is stretched to (-10, 33).
    const quarterTurn = new Matrix2D()
      .translate(10, 0)
      .rotate(Math.PI / 2)
      .scale(2, 3)
    expect(map(quarterTurn, 1, 5)).toEqual([-10, 33])
  })

  test('multiply appends or prepends a matrix, which can also be the receiver itself', () => {
    const move = () => new Matrix2D().translate(5, 7)
    const stretch = new Matrix2D(2, 0, 0, 4)
    expect(map(move().multiply(stretch), 1, 1)).toEqual([12, 32])
    expect(map(move().multiply(stretch, 'prepend'), 1, 1)).toEqual([7, 11])

    const skewed = new Matrix2D(1, 2, 3, 4, 5, 6)
    const [x = 0, y = 0] = map(skewed, 1, 1)
    const twice = map(skewed, x, y)
    // Works because `setProduct` computes all six values before `set` overwrites any field.
    expect(map(skewed.multiply(skewed), 1, 1)).toEqual(twice)
  })

  test('the inverse maps back, and a matrix that flattens everything has no inverse', () => {
    const matrix = new Matrix2D(1, 2, 3, 4, 5, 6)
    const [x = 0, y = 0] = map(matrix, 8, -9)
    expect(map(matrix.inverse()!, x, y)).toEqual([8, -9])
    // The determinant is 1·4 - 2·2 = 0.
    expect(new Matrix2D(1, 2, 2, 4).inverse()).toBeUndefined()
  })
})
