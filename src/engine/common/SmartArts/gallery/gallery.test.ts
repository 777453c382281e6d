import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import { TestSheet } from '../../drawing/objects/shapes.test-model'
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

/** A radial cycle and trees have one point above all others. */
const hasRoot = (title: string): boolean => /Radial|chart|Tree/.test(title)

function pointsFor(title: string, count: number): readonly NewPoint[] {
  const points = Array.from({ length: count }, (_, index) => ({ text: textOfPoint(`Point ${index + 1}`) }))
  const [first, ...others] = points
  return hasRoot(title) && first ? [{ ...first, children: others }] : points
}

const sizes = [
  { width: 180, height: 120 },
  { width: 60, height: 160 },
  { width: 200, height: 40 },
]

describe.each(galleryLayouts.map(({ title }, id) => [title, id] as const))('%s', (title, id) => {
  test('keeps all shapes in the frame, and none lies on another', () => {
    for (const size of sizes) {
      for (let count = 1; count <= 12; count++) {
        const diagram = createSmartArt(id, size, new TestSheet().colorContext, pointsFor(title, count))!
        const laidOut = layOutDiagram(diagram.art, size)!
        const boxes = laidOut.drawn.map(({ shape, type }) => ({ type, ...shape.getBounds(false) }))
        const place = `${count} in ${size.width} × ${size.height}`
        expect(boxes.length, place).toBeGreaterThanOrEqual(count)
        for (const { left, top, right, bottom, type } of boxes) {
          if (type === AlgorithmType.conn) continue
          expect(Math.min(left, top), place).toBeGreaterThan(-0.001)
          expect(right, place).toBeLessThan(size.width + 0.001)
          expect(bottom, place).toBeLessThan(size.height + 0.001)
        }
        const nodes = boxes.filter(({ type }) => type !== AlgorithmType.conn)
        nodes.forEach((one, index) => {
          for (const other of nodes.slice(index + 1)) {
            const across = Math.min(one.right, other.right) - Math.max(one.left, other.left)
            const down = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top)
            expect(Math.min(across, down), place).toBeLessThan(0.001)
          }
        })
      }
    }
  })

  test('changes nothing when it is laid out again', () => {
    const diagram = createSmartArt(id, { width: 150, height: 100 }, new TestSheet().colorContext)!
    const { art } = diagram
    const shapes = [...diagram.drawingPart!.spTree]
    const frames = shapes.map(({ props }) => props)
    expect(arrange(diagram)).toBe(true)
    expect(diagram.art).toBe(art)
    expect(diagram.drawingPart!.spTree).toEqual(shapes)
    expect(shapes.map(({ props }) => props)).toEqual(frames)
  })
})
