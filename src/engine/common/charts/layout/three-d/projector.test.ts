/*
 * Checks the projector through the positions of projected points, with one small plot shared by
 * the tests. The first test draws random views and boxes from numbered seeds and looks at the
 * eight projected corners; the others fix the view to check a flat chart, the directions of depth
 * and an extreme perspective.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../../test/random'
import { CView3D } from '../../model/parts/records'
import { ChartMetrics } from '../chart-metrics'
import { CChart3DProjector } from './projector'

const plot = { left: 12, right: 90, top: 8, bottom: 52 }
const metrics = new ChartMetrics(110, 64)
/**
 * The plot is in millimetres, but the projector takes its box in pixels.
 */
const width = (plot.right - plot.left) * metrics.pxPerMm
const height = (plot.bottom - plot.top) * metrics.pxPerMm

/** Returns the corners of the box as they are seen, first the front and then the back. */
function cornersOf(projector: CChart3DProjector) {
  return [0, projector.depth].flatMap(z =>
    [plot.left, plot.right].flatMap(x => [plot.top, plot.bottom].map(y => projector.project(x, y, z))),
  )
}

test('the whole box fits into the plot and touches its edges from any angle', () => {
  for (let seed = 0; seed < 2000; seed++) {
    const random = new Random(seed)
    const view = new CView3D({
      rotX: random.below(181) - 90,
      rotY: random.below(361),
      rAngAx: random.below(2) === 0,
      perspective: random.pick(0, 30, 100, 240),
    })
    // A right-angled box exactly as wide as the plot has a `scaleX` of 1, so both directions are
    // stretched separately; other boxes keep their shape.
    const box = {
      width: view.rAngAx && random.below(2) === 0 ? width : height * (0.2 + 4 * random.next()),
      depth: width * random.pick(0.02, 0.3, 1, 10) * (0.1 + random.next()),
    }
    const seen = cornersOf(new CChart3DProjector(metrics, plot, view, box))
    const [across, down] = [seen.map(({ x }) => x), seen.map(({ y }) => y)]
    // A box that keeps its shape may fill only one direction, so just the smallest margin has to
    // be 0.
    const free = [
      Math.min(...across) - plot.left,
      plot.right - Math.max(...across),
      Math.min(...down) - plot.top,
      plot.bottom - Math.max(...down),
    ]
    // The seed is on both sides so that a failure shows which one to repeat.
    expect([seed, Math.min(...free) > -1e-6, Math.min(...free) < 1e-6]).toEqual([seed, true, true])
  }
})

test('without rotation, points have the same positions as in a flat chart', () => {
  const view = new CView3D({ rotX: 0, rotY: 0, rAngAx: true })
  const projector = new CChart3DProjector(metrics, plot, view, { width, depth: 80 })
  // `radians(0)` is -0, which `toEqual` distinguishes from 0, hence `Math.abs`.
  expect([projector.angleX, projector.angleY].map(Math.abs)).toEqual([0, 0])
  for (const z of [0, 20]) {
    const { x, y } = projector.project(30, 20, z)
    expect([x, y].map(value => Number(value.toFixed(6)))).toEqual([30, 20])
  }
})

test('seen from above, points farther back are higher, and seen from the right, they are farther to the right', () => {
  const view = new CView3D({ rotX: 15, rotY: 20, rAngAx: true })
  const projector = new CChart3DProjector(metrics, plot, view, { width, depth: 80 })
  const [front, back] = [projector.project(30, 20, 0), projector.project(30, 20, 10)]
  // y grows downwards, so a higher point has the smaller y.
  expect([back.x > front.x, back.y < front.y]).toEqual([true, true])
})

test('the camera never moves into the box', () => {
  const view = new CView3D({ rotX: 15, rotY: 40, rAngAx: false, perspective: 240 })
  const seen = cornersOf(new CChart3DProjector(metrics, plot, view, { width, depth: 4 * width }))
  // The sum is finite only if both coordinates are; a corner at distance 0 from the camera would
  // be divided by 0.
  expect(seen.every(({ x, y }) => Number.isFinite(x + y))).toBe(true)
})
