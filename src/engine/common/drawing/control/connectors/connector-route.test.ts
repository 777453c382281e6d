/*
 * Checks connector routing by its visible result: a route's preset, adjustments and frame are
 * turned back into corners on the page, which must start and finish at the two ends and stay out
 * of both boxes. Random pairs of boxes test that rule, while fixed cases pin the exact preset and
 * adjustments for simple layouts and the frame of a flipped straight line.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../../test/random'
import { ConnectionDirection } from '../../objects/shape/connection-info'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { frameTransform } from '../../objects/drawing-transform'
import { GeometryBuilder } from '../../geometry/geometry'
import { presetGeometry } from '../../geometry/preset-geometries'
import { bentRoute, straightFrame, type ConnectorRoute, type RouteEnd } from './connector-route'

const { Right, Down, Left, Up } = ConnectionDirection

/** Returns the corners of a connector on the page. */
function cornersOf({ preset, adjustments, frame }: ConnectorRoute): readonly (readonly [number, number])[] {
  const builder = new GeometryBuilder(presetGeometry(preset))
  // Guides are numbered from adj1, the array from 0.
  adjustments.forEach((value, i) => builder.setAdjValue(`adj${i + 1}`, String(value)))
  const corners: [number, number][] = []
  const matrix = frameTransform(frame)
  const add = (x: number, y: number): void => void corners.push([matrix.mapX(x, y), matrix.mapY(x, y)])
  const [path] = new CalculatedGeometry(builder.build(), frame.extX, frame.extY).paths
  // Curve points are dropped, so this suits only presets made of straight segments.
  path?.replay({ moveTo: add, lineTo: add, quadTo() {}, curveTo() {}, closePath() {} })
  return corners
}

/**
 * Puts the end in the middle of the side that `dir` names, so the line leaves outwards: a box from
 * (0, 0) to (10, 20) with Right gives (10, 10).
 */
function siteOf(bounds: DrawingBounds, dir: ConnectionDirection): RouteEnd {
  const { left, top, right, bottom } = bounds
  const x = dir === Left ? left : dir === Right ? right : (left + right) / 2
  const y = dir === Up ? top : dir === Down ? bottom : (top + bottom) / 2
  return { x, y, dir, bounds }
}

test('bent connectors go around the boxes that they connect', () => {
  const random = new Random(37)
  const box = (x: number, y: number): DrawingBounds =>
    new DrawingBounds(x, y, x + 1 + random.next() * 60, y + 1 + random.next() * 60)
  for (let i = 0; i < 300; i++) {
    const one = box(random.next() * 100, random.next() * 100)
    const other = box(random.next() * 200, random.next() * 200)
    const isApart = one.right < other.left || other.right < one.left || one.bottom < other.top || other.bottom < one.top
    // Boxes that overlap or merely touch are skipped, as a route around both may not exist.
    if (!isApart) continue
    const start = siteOf(one, random.pick(Right, Down, Left, Up))
    const end = siteOf(other, random.pick(Right, Down, Left, Up))
    const corners = cornersOf(bentRoute('bentConnector', start, end))
    const message = JSON.stringify({ start, end, corners })
    // With NaN as the fallback, an outline without corners fails the distance checks below.
    const [first = [NaN, NaN]] = corners
    const last = corners.at(-1) ?? [NaN, NaN]
    // A level line still gets a frame 0.01 mm high, centred between the ends, which can shift its
    // corners by 0.005 mm.
    expect(Math.hypot(first[0] - start.x, first[1] - start.y), message).toBeLessThan(0.01)
    expect(Math.hypot(last[0] - end.x, last[1] - end.y), message).toBeLessThan(0.01)
    corners.slice(1).forEach(([x, y], at) => {
      // `slice(1)` shifts the index by one, so `corners[at]` is the corner before (x, y).
      const [fromX, fromY] = corners[at] ?? [NaN, NaN]
      for (const { left, top, right, bottom } of [one, other]) {
        const crosses =
          Math.max(x, fromX) > left + 0.02 &&
          Math.min(x, fromX) < right - 0.02 &&
          Math.max(y, fromY) > top + 0.02 &&
          Math.min(y, fromY) < bottom - 0.02
        expect(crosses, message).toBe(false)
      }
    })
  }
})

// The ends have no bounds here. In the first case the bend is at x = 20, and (20 - 10) / 20 of the
// width gives 50,000.
test.each([
  [
    'with its bends half-way across a gap',
    { x: 10, y: 5, dir: Right },
    { x: 30, y: 25, dir: Left },
    'bentConnector3',
    [50_000],
  ],
  ['around one corner', { x: 10, y: 5, dir: Right }, { x: 30, y: 25, dir: Up }, 'bentConnector2', []],
  ['downwards', { x: 5, y: 10, dir: Down }, { x: 25, y: 30, dir: Up }, 'bentConnector3', [50_000]],
])('the route of a connector: %s', (_way, start, end, preset, adjustments) => {
  const route = bentRoute('bentConnector', start, end)
  expect(route.preset).toBe(preset)
  expect(route.adjustments).toEqual(adjustments)
})

test('a straight connector to the left is flipped', () => {
  // dx is -20, so `flipH` is set and x is the left edge: (30 + 10 - 20) / 2 = 10.
  const frame = { x: 10, y: 20, extX: 20, extY: 0, rot: 0, flipH: true, flipV: false }
  expect(straightFrame({ x: 30, y: 20 }, { x: 10, y: 20 })).toEqual(frame)
})
