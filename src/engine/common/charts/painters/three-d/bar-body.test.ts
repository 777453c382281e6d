/*
 * Checks the order in which stacked bars are painted and the rule for which faces are visible. The
 * first test sorts random bars with `farthestFirst` and uses `hides`, a separate calculation with
 * lines of sight, to make sure that nothing painted earlier covers a later bar. It covers upright
 * bars only.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../../test/random'
import type { Point3D } from '../../layout/chart-space'
import { isFaceVisible } from '../../layout/three-d/visible-faces'
import { farthestFirst, type BodyPlace } from './bar-body'

/** Returns rows of groups of stacked bars, with space around them. */
function randomBodies(random: Random): readonly BodyPlace[] {
  const [rows, groups, pieces] = [1 + random.below(3), 1 + random.below(5), 1 + random.below(3)]
  const bodies: BodyPlace[] = []
  for (let row = 0; row < rows; row++) {
    for (let group = 0; group < groups; group++) {
      let base = 0
      // Groups begin 10 apart and are 6 or 10 wide, so neighbours have a gap or touch, but never
      // overlap.
      const end = group * 10 + random.pick(6, 10)
      for (let piece = 0; piece < pieces; piece++) {
        // Stacks grow towards smaller `y`, so `tip` is not above `base` in number. The next piece
        // begins where this one ends.
        const tip = base - random.next() * 20
        bodies.push({
          start: group * 10,
          end,
          base,
          tip,
          front: row * 8,
          back: row * 8 + 5,
        })
        base = tip
      }
    }
  }
  return bodies
}

/** Whether the body hides the point from the viewer. */
function hides({ start, end, base, tip, front, back }: BodyPlace, point: Point3D, viewer: Point3D): boolean {
  // Shares of the way from the viewer, at 0, to the point, at 1. The end is slightly before 1, so
  // that the point itself doesn't count.
  let [enter, leave] = [0, 1 - 1e-9]
  for (const [from, to, low, high] of [
    [viewer.x, point.x, start, end],
    [viewer.y, point.y, Math.min(base, tip), Math.max(base, tip)],
    [viewer.z, point.z, front, back],
  ] as const) {
    // Where the line of sight crosses both limits in this direction. From −100 to 20, a bar from 0
    // to 5 is crossed between 100 / 120 and 105 / 120. The body is hit only if the ranges of all
    // three directions overlap.
    const [a, b] = [(low - from) / (to - from), (high - from) / (to - from)]
    enter = Math.max(enter, Math.min(a, b))
    leave = Math.min(leave, Math.max(a, b))
  }
  // The margin ignores lines that merely graze an edge or a shared face.
  return enter < leave - 1e-6
}

test('no bar is painted over one that hides it, from any point of view', () => {
  let hidden = 0
  for (let seed = 0; seed < 400; seed++) {
    const random = new Random(seed)
    const bodies = randomBodies(random)
    // Near viewers give a strong perspective, distant ones almost parallel lines of sight.
    const far = random.pick(100, 1e6)
    const viewer = {
      x: (random.next() - 0.5) * far,
      y: (random.next() - 0.5) * far,
      z: random.pick(-1, -1, 1) * far * (0.4 + random.next()),
    }
    const ordered = farthestFirst(bodies, viewer, false)
    ordered.forEach((body, index) => {
      const { start, end, base, tip, front, back } = body
      const point = {
        x: start + (end - start) * random.next(),
        y: base + (tip - base) * random.next(),
        z: front + (back - front) * random.next(),
      }
      for (const before of ordered.slice(0, index)) {
        // Only bars that are painted later may hide the point.
        expect([seed, hides(before, point, viewer)]).toEqual([seed, false])
      }
      hidden += ordered.slice(index + 1).filter(later => hides(later, point, viewer)).length
    })
  }
  // Guards against an empty success: the bars have to hide each other often enough for the order
  // to matter.
  expect(hidden).toBeGreaterThan(1000)
})

test('a face is only visible from outside', () => {
  const [a, b, c] = [
    { x: 0, y: 0, z: 0 },
    { x: 1, y: 0, z: 0 },
    { x: 0, y: 1, z: 0 },
  ]
  // The face lies at `z` 0 and the body behind it at 1, so outside is where `z` is negative.
  const inside = { x: 0.2, y: 0.2, z: 1 }
  const isSeenFrom = (z: number): boolean => isFaceVisible([a, b, c], inside, { x: 5, y: 5, z })
  expect([isSeenFrom(-3), isSeenFrom(3)]).toEqual([true, false])
  // The order of the corners makes no difference, because `inside` tells which side is which.
  expect(isFaceVisible([c, b, a], inside, { x: 5, y: 5, z: -3 })).toBe(true)
})
