/*
 * Checks path geometry by comparing calculated coordinates with values that can be worked out by
 * hand. Most cases build a `CPackedPath` in mm through `lines`, then read it back with
 * `getCommand` or turn it into a guide with `measure`. Curve splitting and scan edges are called
 * directly with plain numbers.
 */
import { expect, test } from 'vitest'
import { flattenCubicBezier, splitCubicAtParams } from './bezier'
import { DrawingBounds } from './drawing-bounds'
import { CPackedPath } from './packed-path'
import { measurePath } from './path-length'
import { CScanEdge } from './scan-edge'

/**
 * Paths multiply incoming coordinates by 1e-9, so `10 * mm` is stored as about 10.
 */
const mm = 1e9

/** Adds lines through the given points, in mm, to the path. */
function lines(path: CPackedPath, ...points: readonly (readonly [number, number])[]): CPackedPath {
  // The first point always starts a new subpath, even if the path already has commands.
  points.forEach(([x, y], i) => (i === 0 ? path.moveTo(x * mm, y * mm) : path.lnTo(x * mm, y * mm)))
  return path
}

test('curves are split at the given parameters and flattened to the tolerance', () => {
  expect(flattenCubicBezier(0, 0, 1, 0, 2, 0, 3, 0, 1.5)).toHaveLength(4)
  expect(flattenCubicBezier(0, 0, NaN, 0, 2, 0, 3, 0, 0.1)).toHaveLength(4)
  expect(flattenCubicBezier(0, 0, 10, 0, 20, 0, 30, 0, 0).length).toBe(4 * 2 ** 16)
  const curve = [0, 0, 0, 8, 8, 8, 8, 0] as const
  // The ends 0 and 1 and the repeated 0.5 add no parts, so a single cut at (4, 6) remains.
  expect(splitCubicAtParams(...curve, [0.5, 0, 1, 0.5])).toEqual([
    [0, 0, 0, 4, 2, 6, 4, 6],
    [4, 6, 6, 6, 8, 4, 8, 0],
  ])
  const parts = splitCubicAtParams(...curve, [0.25, 0.5, 'x'])
  // Index 6 is the x at which each part ends. At 0.25 it is 3 · 0.75 · 0.0625 · 8 + 0.015625 · 8 =
  // 1.25.
  expect(parts.map(part => part[6])).toEqual([1.25, 4, 8])
  expect(splitCubicAtParams(...curve, undefined)).toEqual([curve])
})

test('an arc in a packed path keeps its direction and a full turn', () => {
  const quarter = 5_400_000
  const radians = (units: number): number => (units / 10_800_000) * Math.PI
  const sweepOf = (start: number, sweep: number) => {
    const path = new CPackedPath()
    path.arcTo(mm, 2 * mm, start, sweep)
    const { stAng = NaN, swAng = NaN, wR, hR } = path.getCommand(0) ?? { id: -1 }
    expect([wR, hR]).toEqual([1, 2])
    return [stAng, swAng]
  }
  // A full turn is shortened by one unit, since its end would otherwise coincide with its start
  // and the direction would be lost.
  expect(sweepOf(0, 4 * quarter)).toEqual([0, expect.closeTo(radians(21_599_999), 9)])
  expect(sweepOf(0, -quarter)).toEqual([0, expect.closeTo(-Math.PI / 2, 9)])
  expect(sweepOf(quarter, quarter)).toEqual([Math.PI / 2, expect.closeTo(Math.PI / 2, 9)])
})

test('a packed path can be continued after another one was begun in the same buffer', () => {
  const buffer: number[] = []
  const first = lines(new CPackedPath(buffer), [0, 0], [10, 0], [10, 5], [0, 5])
  const second = lines(new CPackedPath(buffer), [1, 1], [2, 2])
  // `second` now occupies the end of the buffer, so closing `first` copies its count and 12
  // numbers behind it before adding the command.
  first.close()
  expect([first.isRectangle(), second.isRectangle()]).toEqual([true, false])
  expect(second.getCommand(1)).toEqual({ id: 1, x: 2, y: 2 })
  expect([first.getCommand(4), first.getCommand(5)]).toEqual([{ id: 5 }, undefined])
  // A sixth command, here a `moveTo`, is enough to stop the path being a rectangle.
  lines(first, [0, 0])
  expect(first.isRectangle()).toBe(false)
})

test('a measured path returns points and directions, also beyond its ends', () => {
  // The repeated first point gives a line without length, which is skipped, so the direction at 0
  // comes from the next line.
  const path = lines(new CPackedPath(), [0, 0], [0, 0], [10, 0], [10, 10]).measure()
  expect(path.length).toBe(20)
  expect(path.pointAt(0)).toEqual({ x: 0, y: 0, tangentX: 1, tangentY: 0 })
  expect(path.pointAt(0.75)).toEqual({ x: 10, y: 5, tangentX: 0, tangentY: 1 })
  // 1.1 · 20 = 22, which is 2 mm past the end along the last line.
  expect(path.pointAt(1.1)).toMatchObject({ x: 10, y: 12 })
  expect(measurePath([0, 3, 4]).pointAt(0.5)).toEqual({ x: 3, y: 4, tangentX: 0, tangentY: 0 })
})

test('outlines can be bent between two edges or placed along a guide', () => {
  const upper = lines(new CPackedPath(), [0, 0], [100, 0]).measure()
  const lower = lines(new CPackedPath(), [0, 50], [100, 100]).measure()
  const bent = lines(new CPackedPath(), [10, 10], [20, 20])
  bent.mapPointsIntoRect(new DrawingBounds(10, 10, 20, 20), upper, lower)
  expect([bent.getCommand(0), bent.getCommand(1)]).toEqual([
    { id: 0, x: 0, y: 0 },
    { id: 1, x: 100, y: 100 },
  ])
  const set = (reversed: boolean) => {
    const path = lines(new CPackedPath(), [5, 2])
    // The used height is 8 · 0.5 = 4, and x = 5 of 10 lands at the middle of the guide. With y =
    // 2, the distance from the guide is 2 either way.
    path.mapPointsOntoPath(lines(new CPackedPath(), [0, 50], [100, 50]).measure(), reversed, 10, 8, 0.5)
    return path.getCommand(0)
  }
  // Two millimetres above the guide, or two below it if reversed
  expect([set(false), set(true)]).toEqual([
    { id: 0, x: 50, y: 48 },
    { id: 0, x: 50, y: 52 },
  ])
})

test('a horizontal line crosses an edge once between its ends, and a horizontal edge at both ends', () => {
  const edge = new CScanEdge({ x: 10, y: 4 }, { x: 0, y: 0 })
  expect([-1, 0, 2, 4, 5].map(y => edge.crossingsAtY(y))).toEqual([[], [0], [5], [10], []])
  // Both ends are returned in ascending order, although the edge runs from 3 to 1.
  expect(new CScanEdge({ x: 3, y: 1 }, { x: 1, y: 1 }).crossingsAtY(1)).toEqual([1, 3])
})
