/*
 * Checks segment intersection and the reverse calculation from a bounding box to the unrotated
 * rectangle.
 */
import { expect, test } from 'vitest'
import { segmentsIntersect, unrotatedSizeForBox } from './rectangle-math'

type Line = readonly [x1: number, y1: number, x2: number, y2: number]

// Touching counts as intersecting, as in the second row. In the third, the diagonal reaches y = 5
// at x = 5, but the other segment starts at x = 6. The last two are parallel.
test.each<[one: Line, other: Line, expected: boolean]>([
  [[0, 0, 10, 10], [0, 10, 10, 0], true],
  [[0, 0, 10, 0], [5, 0, 5, 9], true],
  [[0, 0, 10, 10], [6, 5, 20, 5], false],
  [[0, 0, 10, 10], [1, 0, 11, 10], false],
])('the segments %j and %j intersect: %s', ([x1, y1, x2, y2], [x3, y3, x4, y4], expected) => {
  expect(segmentsIntersect({ x: x1, y: y1 }, { x: x2, y: y2 }, { x: x3, y: y3 }, { x: x4, y: y4 })).toBe(expected)
})

test.each([
  [40, 20, 0],
  [40, 20, Math.PI / 2],
  [40, 30, 0.3],
  [30, 40, 2.9],
  [40, 40, 0.5],
])('finds a rectangle that fills %i × %i when rotated by %f', (width, height, angle) => {
  const size = unrotatedSizeForBox({ width, height }, angle)
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))]
  // Rotates the result forwards again: its bounding box must have the requested size.
  expect(size.width * cos + size.height * sin).toBeCloseTo(width)
  expect(size.width * sin + size.height * cos).toBeCloseTo(height)
})

test('returns the largest rectangle that fits if none fills the box', () => {
  // At 45°, both box sides equal (width + height) × 0.7071, so the height of 20 limits the sum to
  // 28.284. Equal halves give the largest area.
  const { width, height } = unrotatedSizeForBox({ width: 100, height: 20 }, Math.PI / 4)
  expect([width, height]).toEqual([expect.closeTo(14.142, 3), expect.closeTo(14.142, 3)])
})
