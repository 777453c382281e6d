/*
 * Lays out the layouts of the gallery with generated points and checks the resulting geometry. A
 * layout's id is its index in `galleryLayouts`, and `createSmartArt` takes that id. General tests
 * run for each layout, while the later ones pick ids 7 to 10 to check trees and pyramids more
 * closely. The engine is reset and the test fonts are installed before each test, so no test
 * depends on what an earlier one left behind.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import type { Bounds } from '../../../word/text/layout/layout-records'
import { Random } from '../../../../../test/random'
import { groupBy } from '../../base/groups'
import { resetEngine } from '../../base/reset-engine'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { arrange } from '../arrange'
import { AlgorithmType } from '../model/codes'
import { layOutDiagram } from '../layout/run'
import { textOfPoint } from '../text-of-points'
import { createSmartArt, type NewPoint } from './create-smart-art'
import { galleryLayouts } from './definitions'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Two boxes overlap only if they share space in both directions, so the smaller of the two
 * overlaps decides. A gap gives a negative number: with 2 across and -3 down the result is -3,
 * which passes. Touching edges give 0 and pass too.
 */
function expectApart(boxes: readonly Bounds[], message: string): void {
  boxes.forEach((one, index) => {
    for (const other of boxes.slice(index + 1)) {
      const across = Math.min(one.right, other.right) - Math.max(one.left, other.left)
      const down = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top)
      expect(Math.min(across, down), message).toBeLessThan(0.001)
    }
  })
}

/** Whether the layout has one point above all others, like a radial cycle or a tree. */
const hasRoot = (title: string): boolean => /Radial|chart|Tree/.test(title)

/**
 * Returns `count` points in total in either form. With 4 points, a layout with a root gets one
 * point with three children, and the others get four points side by side.
 */
function pointsFor(title: string, count: number): readonly NewPoint[] {
  const points = Array.from({ length: count }, (_, index) => ({ text: textOfPoint(`Point ${index + 1}`) }))
  const [first, ...others] = points
  return hasRoot(title) && first ? [{ ...first, children: others }] : points
}

/**
 * A moderately wide, a tall and a very flat frame, so that both width and height get to be the
 * scarce dimension.
 */
const sizes = [
  { width: 180, height: 120 },
  { width: 60, height: 160 },
  { width: 200, height: 40 },
]

describe.each(galleryLayouts.map(({ title }, id) => [title, id] as const))('%s', (title, id) => {
  test('keeps all shapes inside the frame, without overlaps', () => {
    for (const size of sizes) {
      for (let count = 1; count <= 12; count++) {
        const diagram = createSmartArt(id, size, new TestSheet().colorContext, pointsFor(title, count))!
        const laidOut = layOutDiagram(diagram.art, size)!
        const boxes = laidOut.drawn.map(({ shape, type }) => ({ type, ...shape.getBounds(false) }))
        const message = `${count} in ${size.width} × ${size.height}`
        // Connectors are still included here, so this is only a lower limit of one shape per
        // point.
        expect(boxes.length, message).toBeGreaterThanOrEqual(count)
        for (const { left, top, right, bottom, type } of boxes) {
          // Connectors are exempt from the frame check, and from the overlap check below.
          if (type === AlgorithmType.conn) continue
          expect(Math.min(left, top), message).toBeGreaterThan(-0.001)
          expect(right, message).toBeLessThan(size.width + 0.001)
          expect(bottom, message).toBeLessThan(size.height + 0.001)
        }
        const nodes = boxes.filter(({ type }) => type !== AlgorithmType.conn)
        expectApart(nodes, message)
      }
    }
  })

  test('changes nothing when it is laid out again', () => {
    const diagram = createSmartArt(id, { width: 150, height: 100 }, new TestSheet().colorContext)!
    const { art } = diagram
    // Copied into a new array, so that the comparison still holds the earlier shapes if `arrange`
    // changes the list in place.
    const shapes = [...diagram.drawingPart!.spTree]
    const frames = shapes.map(({ props }) => props)
    expect(arrange(diagram)).toBe(true)
    // The model has to remain the same object, whereas the shapes are compared by value.
    expect(diagram.art).toBe(art)
    expect(diagram.drawingPart!.spTree).toEqual(shapes)
    expect(shapes.map(({ props }) => props)).toEqual(frames)
  })
})

test.each([
  ['an organisation chart', 7],
  ['a tree', 8],
])('the nodes of %s are aligned by level and do not overlap', (_, id) => {
  const random = new Random(id)
  // The root has depth 0 and points at depth 4 get no children, so a tree has at most five levels.
  // A root without children is possible as well.
  const grow = (depth: number): NewPoint => ({
    text: textOfPoint('x'),
    children: depth < 4 ? Array.from({ length: random.below(4) }, () => grow(depth + 1)) : [],
  })
  for (let count = 0; count < 20; count++) {
    const size = { width: 200, height: 200 }
    const diagram = createSmartArt(id, size, new TestSheet().colorContext, [grow(0)])!
    const nodes = layOutDiagram(diagram.art, size)!.drawn.filter(({ type }) => type === AlgorithmType.tx)
    expectApart(
      nodes.map(({ shape }) => shape.getBounds()),
      `tree ${count}`,
    )
    // Levels are rows with a common y for id 7, and columns with a common x for id 8.
    for (const level of groupBy(nodes, ({ data }) => data.depth).values()) {
      const lines = level.map(({ shape }) => (id === 7 ? shape.y : shape.x))
      expect(Math.max(...lines) - Math.min(...lines)).toBeLessThan(0.001)
    }
  }
})

test('a deep branch extends below neighbours that have no children', () => {
  const leaves = Array.from({ length: 3 }, () => ({}))
  // Returns the width of the first text shape when a single root has these children. The frame is
  // much higher than wide, so that an additional level doesn't make the shapes narrower.
  const widthOf = (children: readonly NewPoint[]) => {
    const size = { width: 100, height: 400 }
    const diagram = createSmartArt(7, size, new TestSheet().colorContext, [{ children }])!
    return layOutDiagram(diagram.art, size)!.drawn.find(({ type }) => type === AlgorithmType.tx)!.shape.width
  }
  // Both trees need three columns. If the three leaves widened their own branch instead, the first
  // tree would need 1 + 3 + 1 = 5 columns and its shapes would be narrower.
  expect(widthOf([{}, { children: leaves }, {}])).toBeCloseTo(widthOf(leaves))
})

test.each([
  ['a pyramid', 9],
  ['an inverted pyramid', 10],
])('the text of each level lies inside %s', (_name, id) => {
  const size = { width: 100, height: 100 }
  for (let count = 1; count < 6; count++) {
    const points = pointsFor('Pyramid', count)
    const { drawingPart } = createSmartArt(id, size, new TestSheet().colorContext, points)!
    for (const { props } of drawingPart!.spTree) {
      const { offX = 0, offY = 0, extX = 0, extY = 0 } = props.txXfrm
      // The narrow side is the upper one, or the lower one in an inverted pyramid.
      const narrow = id === 9 ? offY : 100 - offY - extY
      // Also fails if the text frame has no size, since missing values count as 0 above.
      expect(extX * extY).toBeGreaterThan(0)
      expect(Math.abs(offX + extX / 2 - 50)).toBeCloseTo(0)
      expect(extX).toBeLessThan(narrow + 0.001)
    }
  }
})
