/*
 * Checks collectWrapRanges on random outlines against a slower second method. Each round puts one
 * tight object beside one line and measures the outline by walking its edges. The returned range
 * must match that extent plus the distances.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import type { Point } from '../../common/graphics/matrix-2d'
import { WrapKind } from '../text/floating/paragraph-drawing'
import { collectWrapRanges, type WrapObject } from './wrap-ranges'

/** Returns the horizontal extent of an outline between two heights, found by walking along its edges in small steps. */
function walked(points: readonly Point[], top: number, bottom: number): { min: number; max: number } {
  const found = { min: Infinity, max: -Infinity }
  const steps = 2000
  points.forEach((to, i) => {
    // For the first point this is the last one, which closes the outline.
    const from = points.at(i - 1)!
    for (let step = 0; step <= steps; step++) {
      const y = from.y + ((to.y - from.y) * step) / steps
      if (y < top || y > bottom) continue
      const x = from.x + ((to.x - from.x) * step) / steps
      found.min = Math.min(found.min, x)
      found.max = Math.max(found.max, x)
    }
  })
  return found
}

test('keeps a line clear of the outline beside it and uses all free space', () => {
  const random = new Random(44)
  const distances = { left: 2, top: 0, right: 3, bottom: 0 }
  for (let count = 0; count < 100; count++) {
    const polygon = Array.from({ length: 3 + random.below(6) }, () => ({
      x: 40 + random.next() * 80,
      y: random.next() * 60,
    }))
    const top = random.next() * 55
    const line = { left: 0, right: 160, top, bottom: top + 5 }
    const { min, max } = walked(polygon, line.top, line.bottom)
    // The bounds exceed the outline, so the polygon alone decides whether a line is affected.
    const object: WrapObject = { left: 0, top: -1, right: 160, bottom: 61, wrap: WrapKind.Tight, polygon, distances }
    const [range, ...others] = collectWrapRanges([object], line)
    expect(others).toEqual([])
    if (min > max) expect(range).toBeUndefined()
    else {
      // The left edge is at least 40 - 2 = 38 mm, well beyond the narrow gap of 3.175, so the
      // range isn't extended to the line's edge.
      expect(range?.left).toBeCloseTo(min - 2, 0)
      expect(range?.right).toBeCloseTo(max + 3, 0)
    }
  }
})
