/*
 * Checks the area that a drawing is found to paint, and the picture that is cut to that area. The
 * first tests compare calculated bounds with coordinates worked out by hand; the others inspect
 * the pixels, the size and the export mode of finished pictures.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../base/reset-engine'
import { BoundsCollector } from './bounds-collector'
import { isExportingPicture, MaxPictureSide, renderDrawingToPicture } from './drawing-picture'
import type { RendererBase } from './renderer-base'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/**
 * Returns left, top, right and bottom of the painted pixels, at one pixel per millimetre, or undefined if there are
 * none.
 */
function boundsOf(draw: (renderer: RendererBase) => void): number[] | undefined {
  const collector = new BoundsCollector({ width: 200, height: 200, widthMm: 200, heightMm: 200 })
  collector.setIntegerGrid(false)
  draw(collector)
  const { bounds } = collector
  return bounds && [bounds.x, bounds.y, bounds.r, bounds.b]
}

test('the bounding box includes curves, pen widths and rotated shapes, and is limited to the clip', () => {
  const curve = (renderer: RendererBase) => {
    renderer.beginPath()
    renderer.moveTo(10, 50)
    // The curve doesn't reach its control points at y = 10. Its top is at (50 + 3 × 10 + 3 × 10 +
    // 50) / 8 = 20.
    renderer.curveTo(10, 10, 90, 10, 90, 50)
  }
  const filled = (renderer: RendererBase) => {
    curve(renderer)
    renderer.fill()
  }
  expect(boundsOf(filled)).toEqual([10, 20, 90, 50])
  expect(
    boundsOf(renderer => {
      // A pen of 4 mm adds 2 on each side, so 10, 20, 90, 50 become 8, 18, 92, 52.
      renderer.setPenWidth(4000)
      curve(renderer)
      renderer.stroke()
    }),
  ).toEqual([8, 18, 92, 52])
  expect(
    boundsOf(renderer => {
      // Maps (x, y) to (100 - y, x), so the heights 20 to 50 become the columns 80 to 50.
      renderer.transform(0, 1, -1, 0, 100, 0)
      filled(renderer)
    }),
  ).toEqual([50, 10, 80, 90])
  expect(
    boundsOf(renderer => {
      renderer.saveState()
      renderer.addClipRect(30, 0, 20, 25)
      filled(renderer)
      renderer.restoreState()
      // Lies outside the clip, so it only counts if restoring the state has removed the clip.
      renderer.fillRect(60, 60, 1, 1)
    }),
  ).toEqual([30, 20, 61, 61])
  expect(boundsOf(() => {})).toBeUndefined()
})

// The upper corner is a right angle, so its tip extends 2 / sin 45° = 2.83 above y = 50, to 47.17,
// and the bounds are rounded outwards to 47. At the narrow corner a tip would be about 100 long;
// it is cut off, which leaves half the pen width: 50 - 2 = 48.
test.each([
  ['the corners of a triangle', 30, 130, true, [25, 47, 135, 102]],
  ['the one corner of an open line', 30, 130, false, [28, 47, 132, 102]],
  ['none at a very narrow corner', 79, 81, false, [77, 48, 83, 102]],
])('the bounds of a stroke of 4 pixels include its sharp tips: %s', (_what, left, right, isClosed, expected) => {
  const bounds = boundsOf(renderer => {
    renderer.setPenWidth(4000)
    renderer.beginPath()
    renderer.moveTo(left, 100)
    renderer.lineTo(80, 50)
    renderer.lineTo(right, 100)
    if (isClosed) renderer.closePath()
    renderer.stroke()
  })
  expect(bounds).toEqual(expected)
})

test('a picture contains the whole drawing without a margin', () => {
  const marks: boolean[] = []
  const picture = renderDrawingToPicture(renderer => {
    marks.push(isExportingPicture())
    renderer.setFontByName('Arial', 30, 0)
    // The drawing extends beyond the left and upper edges of the page.
    renderer.fillText('Whole', -10, 5)
    renderer.drawHorizontalLine(0, 7, -10, 30, 0)
  })!
  const { width, height } = picture.canvas
  const { data } = picture.canvas.getContext('2d')!.getImageData(0, 0, width, height)
  // Each pixel has four bytes, the last of which is its alpha.
  const isPainted = (x: number, y: number) => data[(y * width + x) * 4 + 3]! > 0
  const columns = Array.from({ length: width }, (_, x) => x)
  const rows = Array.from({ length: height }, (_, y) => y)
  // The first and last rows and columns must each contain a painted pixel; a margin would leave
  // one of them empty.
  expect([0, height - 1].map(y => columns.some(x => isPainted(x, y)))).toEqual([true, true])
  expect([0, width - 1].map(x => rows.some(y => isPainted(x, y)))).toEqual([true, true])
  // The drawing function runs twice, both times in export mode, which is off again afterwards.
  expect([...marks, isExportingPicture()]).toEqual([true, true, false])
})

test('large drawings are scaled down, and export mode also ends when drawing fails', () => {
  const { canvas } = renderDrawingToPicture(renderer => renderer.fillRect(0, 0, 5000, 100))!
  // The longer side is reduced to the limit and the height shrinks in proportion.
  expect([canvas.width, canvas.height]).toEqual([MaxPictureSide, 82])
  expect(renderDrawingToPicture(() => {})).toBeUndefined()
  expect(() =>
    renderDrawingToPicture(() => {
      throw new Error('Damaged drawing')
    }),
  ).toThrow('Damaged drawing')
  expect(isExportingPicture()).toBe(false)
})
