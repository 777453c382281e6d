/*
 * Checks the colours, clipping, page sharing and repainting of glyph pictures by reading back real
 * pixels. `glyph` builds a bitmap from given coverage, and `target` supplies a small canvas with a
 * reader for its painted pixels. Pages are created through a mock in `platform.createCanvas`, so
 * tests can count them, measure them or empty them.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetKeptCanvases } from '../../base/kept-canvases'
import { platform } from '../../base/platform'
import { resetEngine } from '../../base/reset-engine'
import { GlyphBitmap } from './glyph-bitmap'
import { MaxSharedSide, PageSide } from './glyph-heap'

const createTestCanvas = vi.fn<typeof platform.createCanvas>(
  (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement,
)

beforeEach(() => {
  resetEngine()
  // Forgets recorded calls and canvases but keeps the implementation, so each test sees only its
  // own pages.
  createTestCanvas.mockClear()
  platform.createCanvas = createTestCanvas
})

/** Creates a glyph. `coverage` applies to all pixels, or is a list that begins with the top left pixel. */
function glyph(width: number, height: number, coverage: number | number[] = 255): GlyphBitmap {
  const bytes = new Uint8Array(width * height)
  if (typeof coverage === 'number') bytes.fill(coverage)
  else bytes.set(coverage)
  const raster = { width, height, left: 0, top: 0, coverage: bytes }
  // The second argument returns the same raster again, which lets a glyph be painted after its
  // coverage was released.
  return new GlyphBitmap(raster, () => raster)
}

function target(width = 4, height = 3) {
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  /** Returns x, y, red, green, blue and alpha of all pixels that aren't empty. */
  const pixels = () => {
    const { data } = context.getImageData(0, 0, width, height)
    // Pixel 5 of a target 4 wide is at x 1, y 1, and its colour starts at byte 20.
    const painted = Array.from({ length: width * height }, (_, i) => [
      i % width,
      Math.floor(i / width),
      ...data.slice(i * 4, i * 4 + 4),
    ])
    return painted.filter(pixel => pixel[5] !== 0)
  }
  return { context, pixels }
}

test('a glyph has the colour that was set last, and white is slightly darker unless it must be exact', () => {
  const dot = glyph(1, 1)
  const { context, pixels } = target()
  dot.setColor(10, 20, 30)
  dot.draw(context, 0, 0)
  dot.setColor(255, 255, 255)
  dot.draw(context, 1, 0)
  dot.setColorExact(255, 255, 255)
  dot.draw(context, 2, 0)
  expect(pixels()).toEqual([
    [0, 0, 10, 20, 30, 255],
    [1, 0, 255, 255, 254, 255],
    [2, 0, 255, 255, 255, 255],
  ])
})

test.each([
  ['the corner inside', -1, -1, { left: 0, top: 0, right: 4, bottom: 3 }, [[0, 0, 4]]],
  ['the middle', 0, 0, { left: 1, top: 0, right: 2, bottom: 1 }, [[1, 0, 2]]],
  ['nothing to the left of the clip', -2, 0, { left: 0, top: 0, right: 4, bottom: 3 }, []],
  ['nothing below the clip', 0, 2, { left: 0, top: 0, right: 4, bottom: 2 }, []],
])('a clip leaves %s', (_what, x, y, clip, expected) => {
  // The coverages are 1 to 4 times 51, so dividing alpha by 51 tells which pixel was drawn. With
  // the corner at (-1, -1), only the bottom right one is inside, at (0, 0) with value 4.
  const square = glyph(2, 2, [51, 102, 153, 204])
  const { context, pixels } = target()
  square.setColor(0, 0, 0)
  square.drawClipped(context, x, y, clip)
  expect(pixels().map(([px, py, , , , alpha]) => [px, py, alpha! / 51])).toEqual(expected)
})

test('small glyphs of one colour share a page, other colours and large glyphs have their own canvas', () => {
  // The first glyph also creates everything that all glyphs share.
  glyph(1, 1).setColor(1, 1, 1)
  createTestCanvas.mockClear()
  const small = glyph(MaxSharedSide, 10)
  const other = glyph(5, MaxSharedSide)
  // The third call finds the picture of `small` and paints nothing, so one page is enough for both
  // glyphs.
  for (const shape of [small, other, small]) shape.setColor(0, 0, 0)
  expect(createTestCanvas.mock.calls).toEqual([[PageSide, PageSide]])
  small.setColor(255, 0, 0)
  // The black picture was kept while red was added, so returning to black creates no canvas.
  small.setColor(0, 0, 0)
  glyph(MaxSharedSide + 1, 7).setColor(0, 0, 0)
  expect(createTestCanvas.mock.calls.slice(1)).toEqual([
    [PageSide, PageSide],
    [MaxSharedSide + 1, 7],
  ])
  // A glyph without pixels returns before it asks for a place, so the count stays at 3.
  glyph(0, 0).setColor(0, 0, 0)
  expect(createTestCanvas).toHaveBeenCalledTimes(3)
})

test('glyph pictures stay within their memory limit, and are painted again when they are needed', () => {
  const first = glyph(1, 1)
  first.setColor(1, 1, 1)
  // Gives 600 different colours, each needing its own page: shade 300 is red 44, green 1. Blue 0
  // keeps them all apart from the colour of `first`.
  for (let shade = 0; shade < 600; shade++) glyph(1, 1).setColor(shade % 256, shade >> 8, 0)
  const pages = createTestCanvas.mock.results.map(result => result.value as HTMLCanvasElement)
  // Every canvas created in this test counts with its present size, including those whose pictures
  // were dropped.
  expect(pages.reduce((sum, page) => sum + page.width * page.height * 4, 0)).toBeLessThanOrEqual(32 * 1024 * 1024)
  const { context, pixels } = target()
  // If its picture was dropped, `draw` paints it again in the colour that is still set.
  first.draw(context, 0, 0)
  expect(pixels()).toEqual([[0, 0, 1, 1, 1, 255]])
})

test('glyphs are painted again after the web view has emptied their canvases', () => {
  const dot = glyph(1, 1)
  dot.setColor(1, 1, 1)
  for (const { value } of createTestCanvas.mock.results) {
    const page = value as HTMLCanvasElement
    page.getContext('2d')!.clearRect(0, 0, page.width, page.height)
  }
  // Without this call the glyph would still rely on its old picture and copy empty pixels. No
  // colour is set afterwards, so `draw` itself has to repaint.
  forgetKeptCanvases()
  const { context, pixels } = target()
  dot.draw(context, 0, 0)
  expect(pixels()).toEqual([[0, 0, 1, 1, 1, 255]])
})
