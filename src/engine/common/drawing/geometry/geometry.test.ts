/*
 * Tests outlines from their definition to the calculated paths, text rectangles, handles and
 * connection sites, for presets as well as custom geometries. Most preset tests go through
 * `preset`, which builds a geometry and calculates it for one size in mm. Tests that need
 * distances replay the paths into polylines and measure against those, as an independent check of
 * the hit test. The rest cover compiled programs shared between geometries, writing and reading,
 * the guide limit, handle hits and the search for a size that fits a text.
 */
import { createCanvas } from '@napi-rs/canvas'
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { findExtentsForTextRect } from '../shape-text/text-fitting'
import { hitToAdj } from './adjust-handles'
import { flattenCubicBezier } from './bezier'
import { CalculatedGeometry } from './calculated-geometry'
import { DrawingBounds } from './drawing-bounds'
import { Geometry, GeometryBuilder, GuideFormula, maxGuides } from './geometry'
import { GuideProgram } from './guide-formulas'
import { withOutlineDistance } from './hit-distances'
import { distanceToLine } from './path-hit-test'
import { programOf } from './outline-program'
import type { PathPen } from '../../graphics/path-pen'
import { getPresetNames, presetDefinition, presetGeometry, wholeGeometry } from './preset-geometries'

function preset(name: string, width: number, height: number, adjustments: { readonly [name: string]: number } = {}) {
  const builder = new GeometryBuilder(presetGeometry(name))
  for (const [guide, value] of Object.entries(adjustments)) builder.setAdjValue(guide, String(value))
  return new CalculatedGeometry(builder.build(), width, height)
}

/** Returns the paths as polylines that are fine enough to replace the curves. */
function polylines({ paths }: CalculatedGeometry): number[][] {
  const lines: number[][] = []
  let line: number[] = []
  const pen: PathPen = {
    // The array in `lines` and the one in `line` are the same object, so the commands that follow
    // extend the stored polyline in place.
    moveTo: (x, y) => lines.push((line = [x, y])),
    lineTo: (x, y) => line.push(x, y),
    quadTo(x1, y1, x2, y2) {
      const [x = 0, y = 0] = line.slice(-2)
      // Raises the quadratic curve to an equal cubic one, whose control points lie two thirds of
      // the way from each end to x1. With 0, 3 and 6 as start, control and end, they are 2 and 4.
      this.curveTo((x + 2 * x1) / 3, (y + 2 * y1) / 3, (x2 + 2 * x1) / 3, (y2 + 2 * y1) / 3, x2, y2)
    },
    curveTo(...curve) {
      const [x = 0, y = 0] = line.slice(-2)
      // Control points become corners of the polyline too. They are not on the curve, but pieces
      // with control lines shorter than 1 mm keep them close to it.
      for (const point of flattenCubicBezier(x, y, ...curve, 1)) line.push(point.x, point.y)
    },
    // Repeats the start of the polyline so that the closing side counts as a segment as well.
    closePath: () => line.push(...line.slice(0, 2)),
  }
  for (const path of paths) path.replay(pen)
  return lines
}

function distanceToOutline(lines: readonly number[][], x: number, y: number): number {
  let distance = Infinity
  for (const line of lines) {
    // Each step reads the segment that ends at index i. For [0, 0, 10, 0, 10, 5], i = 2 gives the
    // side from (0, 0) to (10, 0) and i = 4 the one to (10, 5). A lone point has no segment and
    // leaves the distance infinite.
    for (let i = 2; i < line.length; i += 2) {
      const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = line.slice(i - 2, i + 2)
      distance = Math.min(distance, distanceToLine(x, y, x0, y0, x1, y1))
    }
  }
  return distance
}

describe('preset shapes', () => {
  const builtIn = [
    ...'w h l t r b hc vc ss ls cd2 cd3 cd4 cd8 3cd4 3cd8 5cd8 7cd8'.split(' '),
    ...[2, 3, 4, 5, 6, 8, 10, 12, 32].flatMap(n => [`wd${n}`, `hd${n}`]),
    ...[2, 4, 6, 8, 16, 32].map(n => `ssd${n}`),
  ]

  test('there are 187 shapes and 40 text warps, and every name used in them is defined', () => {
    const names = getPresetNames()
    expect([names.length, names.filter(name => name.startsWith('text')).length]).toEqual([227, 40])
    const unknown: string[] = []
    for (const name of names) {
      const definition = presetDefinition(name) ?? new Geometry()
      const {
        adjustments = [],
        guides = [],
        rect,
        xyHandles = [],
        polarHandles = [],
        connectionSites = [],
      } = definition
      const known = new Set<unknown>([...builtIn, ...adjustments.map(adjustment => adjustment.name)])
      const check = (...values: readonly unknown[]): void => {
        for (const value of values) {
          if (value !== undefined && !known.has(value) && !/^-?\d+$/.test(String(value)))
            unknown.push(`${name}: ${value}`)
        }
      }
      // A guide's operands are checked before its own name is added, so a guide that refers to a
      // later one is reported. Handles, sites and paths come afterwards and may use every guide.
      for (const guide of guides) {
        check(guide.x, guide.y, guide.z)
        known.add(guide.name)
      }
      check(rect?.l, rect?.t, rect?.r, rect?.b)
      for (const { pos, ...handle } of [...xyHandles, ...polarHandles].map(handle => ({
        ...handle.toObject(),
        pos: handle.pos,
      })))
        check(pos.x, pos.y, ...Object.values(handle))
      for (const { ang, pos } of connectionSites) check(ang, pos.x, pos.y)
      for (const { commands = [] } of definition.paths ?? []) for (const { values } of commands) check(...values)
    }
    expect(unknown).toEqual([])
  })

  test.each([
    [200, 100],
    [100, 200],
    [0, 50],
  ])('all numbers are finite at %i × %i', (width, height) => {
    const faulty = getPresetNames().filter(name => {
      const { rect, xyHandles, polarHandles, connectionSites, paths } = preset(name, width, height)
      // Handles also contain the names of their adjustments, or undefined, so only the numeric
      // values are kept below.
      const parts = [rect, ...xyHandles, ...polarHandles, ...connectionSites].flatMap(part => Object.values(part))
      const numbers = [...parts.filter(value => typeof value === 'number'), ...paths.flatMap(path => path.numbers)]
      return paths.length === 0 || !numbers.every(Number.isFinite)
    })
    expect(faulty).toEqual([])
  })

  test('every shape has room for text, and its connection sites are within its bounds', () => {
    // Takes the shapes without the text warps, which relies on the 187 shapes coming first in the
    // list.
    const faulty = getPresetNames()
      .slice(0, 187)
      .filter(name => {
        const calculated = preset(name, 80, 55)
        const { rect, connectionSites } = calculated
        // An outline without bounds becomes an empty box at the origin, so a connection site
        // anywhere else makes the shape faulty.
        const { left, top, right, bottom } = calculated.getBounds() ?? new DrawingBounds()
        const isBetween = (value: number, from: number, to: number): boolean => value > from - 0.01 && value < to + 0.01
        const isAtShape = connectionSites.every(({ x, y }) => isBetween(x, left, right) && isBetween(y, top, bottom))
        return rect.r - rect.l < 5 || rect.b - rect.t < 5 || !isAtShape
      })
    expect(faulty).toEqual([])
  })

  test('a rounded rectangle has the right corner radius and text rectangle', () => {
    const { paths, rect } = preset('roundRect', 100, 100, { adj: 16_667 })
    // Index 2 is the y of the first command, after its id and x. The adjustment is in 1/100,000 of
    // the side, so 16,667 gives 16.667 mm. The text is inset by 16.667 × (1 - cos 45°) = 4.88 mm.
    expect(paths[0]?.numbers[2]).toBeCloseTo(16.667, 9)
    expect(rect.l).toBeCloseTo(4.88, 2)
    expect(rect.b).toBeCloseTo(95.12, 2)
    expect(preset('line', 30, 20).rect).toEqual({ l: 0, t: 0, r: 30, b: 20 })
  })

  test.each([
    ['arc', 'x2', 'y2'],
    ['pie', 'x2', 'y2'],
    ['chord', 'x2', 'y2'],
    ['blockArc', 'x2', 'y2'],
  ])('the arc of %s ends at the point that its guides define', (name, xGuide, yGuide) => {
    const calculated = preset(name, 200, 100)
    const program = new GuideProgram(wholeGeometry(calculated.geometry))
    const [x, y] = [program.indexOf(xGuide), program.indexOf(yGuide)]
    const values = program.evaluate(200, 100)
    // Guide values are in EMU, 36,000 to the millimetre, while the polylines are in mm.
    const [endX, endY] = [(values[x] ?? 0) / 36_000, (values[y] ?? 0) / 36_000]
    // Even indexes hold x and the next one y. Every corner is measured, because the arc need not
    // be the last part of the outline.
    const ends = polylines(calculated).flatMap(line =>
      line.flatMap((at, i) => (i % 2 === 0 ? [Math.hypot(at - endX, (line[i + 1] ?? 0) - endY)] : [])),
    )
    expect(Math.min(...ends)).toBeLessThan(1e-6)
  })

  test('the outline of a cloud is closed, and an unknown preset is drawn as a rectangle', () => {
    const [cloud = []] = polylines(preset('cloud', 200, 100))
    // Closing the path has appended the start again as the last two numbers, so the point where
    // the curves really end is at -4 and -3.
    expect(Math.hypot((cloud[0] ?? 0) - (cloud.at(-4) ?? 0), (cloud[1] ?? 0) - (cloud.at(-3) ?? 0))).toBeLessThan(0.5)
    expect(preset('unheardOf', 10, 5).paths[0]?.isRectangle()).toBe(true)
    expect(preset('ellipse', 10, 5).paths[0]?.isRectangle()).toBe(false)
  })

  test('a press hits an outline if and only if it is within the hit distance', () => {
    const random = new Random(22)
    const names = getPresetNames().slice(0, 187)
    for (let round = 0; round < 100; round++) {
      const calculated = preset(names[random.below(names.length)] ?? '', 60, 40)
      const [x, y] = [random.next() * 70 - 5, random.next() * 50 - 5]
      const distance = distanceToOutline(polylines(calculated), x, y)
      // The polyline only approximates the curves, so points within 0.25 mm of the limit could
      // fall on either side and are skipped.
      if (Math.abs(distance - 2) < 0.25) continue
      const isHit = withOutlineDistance(2, () => calculated.hitInStroke(x, y))
      // The name and the point are in both arrays only so that a failure shows which case it was.
      expect([calculated.geometry.preset, x, y, isHit]).toEqual([calculated.geometry.preset, x, y, distance < 2])
    }
  })
})

test('the inside of an outline excludes holes and paths without a fill', () => {
  const context = createCanvas(1, 1).getContext('2d') as unknown as CanvasRenderingContext2D
  const donut = preset('donut', 100, 100)
  // The first point is in the ring, the second in the hole.
  expect([donut.hitInFill(context, 5, 50), donut.hitInFill(context, 50, 50)]).toEqual([true, false])
  const brace = preset('leftBrace', 20, 100)
  expect([brace.hitInFill(context, 15, 50), brace.hitInStroke(10, 30)]).toEqual([true, true])
  expect(preset('line', 100, 100).hitInFill(context, 50, 50)).toBe(false)
})

describe('custom outlines', () => {
  test('coordinates are in EMU or relative to the path size, and guides can reuse built-in names', () => {
    const builder = new GeometryBuilder()
    builder.addGuide('w', GuideFormula['*/'], 'w', '1', '2').addGuide('inTheMiddle', GuideFormula.val, 'w')
    builder.startPath().addPathCommand(1, '36000', 72_000).addPathCommand(2, 'inTheMiddle', 'nowhere')
    builder.startPath({ pathW: 10, pathH: 0 }).addPathCommand(1, '5', '36000')
    const { paths } = new CalculatedGeometry(builder.build(), 50, 40)
    // The first guide halves `w` to 25 mm, and the next guide sees the new value. The unknown name
    // 'nowhere' counts as 0. In the second path, 5 of 10 units across the real width of 50 mm is
    // 25, not 12.5, and a path height of 0 leaves y in EMU: 36,000 is 1 mm.
    expect(paths.map(path => path.numbers)).toEqual([
      [0, 1, 2, 1, 25, 0],
      [0, 25, 1],
    ])
  })

  test('changing an adjustment changes the outline without compiling it again', () => {
    const builder = new GeometryBuilder().setAdjValue('a', '36000').startPath().addPathCommand(1, 'a', 0)
    const first = builder.build()
    const second = new GeometryBuilder(first).setAdjValue('a', '72000').build()
    // The first geometry is calculated again at the end to show that the values of the second
    // don't stay behind in the shared program.
    expect([first, second, first].map(geometry => new CalculatedGeometry(geometry, 9, 9).paths[0]?.numbers[1])).toEqual(
      [1, 2, 1],
    )
    expect(programOf(second)).toBe(programOf(first))
  })

  test('writing and reading an outline keeps its names and numbers unchanged', () => {
    const builder = new GeometryBuilder(presetGeometry('pie')).setAdjValue('adj1', '5')
    builder.startPath({ stroke: true, fill: 'none' })
    // '07' and 1.5 would change if values were normalized to whole numbers on the way.
    builder.addPathCommand(1, 'l', '07').addPathCommand(3, 1.5, 'h', 'cd4', 2).addPathCommand(6)
    const geometry = builder.build()
    const stream = new MemoryStream()
    geometry.write(stream)
    const reader = new BinaryStreamReader(stream.getData())
    const read = new Geometry().read(reader)
    expect(read.isEqual(geometry)).toBe(true)
    expect(read.paths?.[0]?.commands?.[1]?.values).toEqual([1.5, 'h', 'cd4', 2])
    expect(reader.damaged).toBe(false)
  })

  test('a path command with missing values does not affect the commands after it', () => {
    const geometry = new GeometryBuilder().startPath().addPathCommand(3, '7').addPathCommand(2, '1', '2').build()
    const stream = new MemoryStream()
    geometry.write(stream)
    const read = new Geometry().read(new BinaryStreamReader(stream.getData()))
    // The arc has one value of four. The others are filled with '0', so the next command is still
    // read from its own start. Stored ids are one less than the numbers given to the builder.
    expect(read.paths?.[0]?.commands).toEqual([
      { id: 2, values: ['7', '0', '0', '0'] },
      { id: 1, values: ['1', '2'] },
    ])
  })

  test('outlines that share their lists keep separate adjustments', () => {
    const shared = new GeometryBuilder(presetGeometry('round2SameRect')).addRect('l', 't', 'r', 'b').build()
    const adjusted = (name: string) =>
      new CalculatedGeometry(new GeometryBuilder(shared).setAdjValue(name, '50000').build(), 10, 10)
    expect(adjusted('adj1').paths[0]?.numbers[1]).toBe(5)
    // Here `adj1` keeps its default, 16.667% of 10 mm. A result of 5 would mean that the value set
    // for the other geometry had leaked into this one.
    expect(adjusted('adj2').paths[0]?.numbers[1]).toBeCloseTo(1.6667)
  })

  test('guides beyond the limit are left out', () => {
    const builder = new GeometryBuilder()
    // The loop runs once more than the limit allows, so exactly one guide is dropped and `isCut`
    // reports it.
    for (let i = 0; i <= maxGuides; i++) builder.addGuide(`g${i}`, GuideFormula.val, '1')
    expect([builder.build().guides?.length, builder.isCut]).toEqual([maxGuides, true])
  })
})

test('a handle is hit within the radius, and handles along x and y take precedence', () => {
  const callout = preset('wedgeRectCallout', 100, 100, { adj1: 0, adj2: 0 })
  // With both adjustments 0 the handle is at the centre, (50, 50). A distance of 2.9 is a hit, but
  // 3 is not, as the radius itself is excluded.
  expect(hitToAdj(callout, 50, 52.9, 3)).toEqual({ polar: false, index: 0 })
  expect(hitToAdj(callout, 50, 53, 3)).toBeUndefined()
  expect(hitToAdj(preset('arc', 100, 100), 50, 1, 3)).toEqual({ polar: true, index: 0 })
})

test('a drawing grows until its text rectangle is as large as its text', () => {
  const ellipse = presetGeometry('ellipse')
  const { w, h, failed } = findExtentsForTextRect(ellipse, 50, 20)
  const { rect } = new CalculatedGeometry(ellipse, w, h)
  // The text rectangle of an ellipse is about 0.707 of its width and height, so the result should
  // be near 70.7 × 28.3 mm.
  expect([rect.r - rect.l, rect.b - rect.t, failed]).toEqual([expect.closeTo(50, 2), expect.closeTo(20, 2), false])
  // A width passed as the last argument is kept, even though the text is wider than that.
  expect(findExtentsForTextRect(ellipse, 50, 20, 33).w).toBe(33)
  expect(findExtentsForTextRect(ellipse, NaN, 20).failed).toBe(true)
})
