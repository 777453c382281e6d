/*
 * Records the path calls of `traceHighlights` for one upright and one turned highlight and
 * compares their pixel positions.
 */
import { expect, test } from 'vitest'
import { traceHighlights } from './highlights'

test('highlights lie on whole pixels, follow turned text, and cover at least one pixel', () => {
  const calls: (readonly [name: string, ...places: number[]])[] = []
  const recorder = (...names: readonly string[]) =>
    Object.assign(
      Object.create(null),
      ...names.map(name => ({ [name]: (...numbers: number[]) => calls.push([name, ...numbers]) })),
    )
  const overlay = Object.assign(Object.create(null), { checkRect() {}, checkPoint() {} })
  traceHighlights(
    overlay,
    recorder('rect', 'moveTo', 'lineTo', 'closePath'),
    { left: 100, top: 50, scaleX: 2, scaleY: 2 },
    [
      { x: 10, y: 5, width: 0, height: 4 },
      { x: 10, y: 5, width: 8, height: 4, direction: [0, 1] },
    ],
  )
  // The page maps x = 10 to 100 + 2 * 10 = 120, less 0.5 for the upright one, whose zero width
  // becomes 1. Turned by 90 degrees, the width of 8 runs down from 60 to 76.
  expect(calls).toEqual([
    ['rect', 119.5, 59.5, 1, 9],
    ['moveTo', 120, 60],
    ['lineTo', 120, 76],
    ['lineTo', 112, 76],
    ['lineTo', 112, 60],
    ['closePath'],
  ])
})
