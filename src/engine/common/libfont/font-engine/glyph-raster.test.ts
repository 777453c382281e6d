/*
 * Checks the raster and the outline functions on small shapes whose results can be worked out by
 * hand. `polygon` builds an outline from lists of corners, and `rows` rasterises it and splits the
 * coverage into pixel rows. Corners are written with y upwards, whereas the rows run from the top
 * down.
 */
import { expect, test } from 'vitest'
import {
  emboldenOutline,
  outlineBox,
  OutlineVerb,
  strokeBox,
  transformOutline,
  type GlyphOutline,
} from './glyph-outline'
import { MaxRasterSide, rasterizeOutline } from './glyph-raster'

const { Move, Line, Quadratic, Close } = OutlineVerb
const upright = (scale: number) => ({ xx: scale, xy: 0, yx: 0, yy: scale })

function polygon(...contours: [number, number][][]): GlyphOutline {
  return {
    verbs: Uint8Array.from(contours.flatMap(contour => [...contour.map((_, i) => (i === 0 ? Move : Line)), Close])),
    points: Float32Array.from(contours.flat(2)),
  }
}

function rows(outline: GlyphOutline, scale = 1): { left: number; top: number; rows: number[][] } {
  const raster = rasterizeOutline(outline, upright(scale))!
  const { width, height, coverage, left, top } = raster
  return {
    left,
    top,
    rows: Array.from({ length: height }, (_, y) => [...coverage.subarray(y * width, (y + 1) * width)]),
  }
}

/**
 * Clockwise, because y grows upwards: up the left side first, then along the top.
 */
const square = polygon([
  [0, 0],
  [0, 2],
  [2, 2],
  [2, 0],
])

test('the coverage of a pixel, from 0 to 255, is the share of its area that is inside the shape', () => {
  const shifted = polygon([
    [0.5, 0.5],
    [0.5, 2],
    [2.25, 2],
    [2.25, 0.5],
  ])
  // The top left pixel is half covered: 0.5 * 255 + 0.5 = 128. The bottom right one is covered by
  // 0.25 * 0.5 = 0.125, which gives 32.375 and is stored as 32.
  expect(rows(shifted)).toEqual({
    left: 0,
    top: 2,
    rows: [
      [128, 255, 64],
      [64, 128, 32],
    ],
  })
  const halfSquare = polygon([
    [0, 0],
    [0, 4],
    [4, 0],
  ])
  expect(rows(halfSquare).rows).toEqual([
    [128, 0, 0, 0],
    [255, 128, 0, 0],
    [255, 255, 128, 0],
    [255, 255, 255, 128],
  ])
})

test('an inner contour in the opposite direction cuts a hole, one in the same direction does not', () => {
  const outer: [number, number][] = [
    [0, 0],
    [0, 3],
    [3, 3],
    [3, 0],
  ]
  const inner: [number, number][] = [
    [1, 1],
    [2, 1],
    [2, 2],
    [1, 2],
  ]
  // In the middle pixel the opposite contours sum to 0. In the same direction the sum has size 2,
  // which is capped at 255.
  expect(rows(polygon(outer, inner)).rows[1]).toEqual([255, 0, 255])
  expect(rows(polygon(outer, inner.toReversed())).rows[1]).toEqual([255, 255, 255])
})

test('the raster of a circle has the area of the circle', () => {
  const radius = 20
  const k = Math.tan(Math.PI / 8)
  const verbs = [Move]
  const points = [radius, 0]
  for (let i = 1; i <= 8; i++) {
    const angle = (i * Math.PI) / 4
    const [x, y] = [Math.cos(angle) * radius, Math.sin(angle) * radius]
    verbs.push(Quadratic as never)
    // The control point is where the tangents at both ends of the 45° arc meet.
    points.push(x + y * k, y - x * k, x, y)
  }
  const circle = { verbs: Uint8Array.from(verbs), points: Float32Array.from(points) }
  const area = rasterizeOutline(circle, upright(1))!.coverage.reduce((sum, value) => sum + value / 255, 0)
  expect(area / (Math.PI * radius * radius)).toBeCloseTo(1, 2)
})

test('an outline that is too large for a picture has no raster', () => {
  expect(rasterizeOutline(square, upright(MaxRasterSide / 2))).toMatchObject({ width: MaxRasterSide })
  expect(rasterizeOutline(square, upright(MaxRasterSide))).toBeUndefined()
  // Infinite bounds make the width Infinity - Infinity = NaN, which passes the check for an empty
  // raster and must be caught by the size limit.
  expect(rasterizeOutline(square, upright(Infinity))).toBeUndefined()
  expect(rasterizeOutline(polygon(), upright(1))).toMatchObject({ width: 0, height: 0 })
})

test.each([
  ['clockwise', square],
  ['counter-clockwise', polygon([...chunks(square.points)].toReversed())],
])('emboldening a %s shape adds the whole strength and keeps its left edge and baseline', (_name, outline) => {
  // Each side moves out by 0.25, then the shape moves right and up by 0.25: 0 stays 0, and 2
  // becomes 2.5.
  expect(outlineBox(emboldenOutline(outline, 0.5))).toEqual({ left: 0, bottom: 0, right: 2.5, top: 2.5 })
})

test('a damaged shape with very many points in one place is measured quickly', () => {
  // Searching past all copies for a direction at each copy would take about 60,000 * 60,000 steps.
  // `repeatsPoint` avoids this in both functions.
  const outline = polygon([...Array.from({ length: 60_000 }, (): [number, number] => [0, 0]), [0, 2], [2, 2], [2, 0]])
  const start = performance.now()
  expect(outlineBox(emboldenOutline(outline, 0.5))).toEqual({ left: 0, bottom: 0, right: 2.5, top: 2.5 })
  expect(strokeBox(outline, 1)).toEqual({ left: -1, bottom: -1, right: 3, top: 3 })
  expect(performance.now() - start).toBeLessThan(2000)
})

test('slanting a shape keeps its baseline', () => {
  // The top right corner moves to 2 + 0.25 * 2 = 2.5, while points at y = 0 stay in place.
  expect(outlineBox(transformOutline(square, { xx: 1, xy: 0.25, yx: 0, yy: 1 }))).toEqual({
    left: 0,
    bottom: 0,
    right: 2.5,
    top: 2,
  })
})

function chunks(points: Float32Array): [number, number][] {
  return Array.from({ length: points.length / 2 }, (_, i) => [points[i * 2]!, points[i * 2 + 1]!])
}
