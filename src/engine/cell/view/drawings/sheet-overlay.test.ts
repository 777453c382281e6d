/*
 * Checks the overlay by its results on a canvas. The first two tests read the alpha of single
 * pixels after a flush, and the third records what a fake layer receives and compares it with the
 * geometry of the sheet view. New overlay sources are drawn only when the view flushes its
 * canvases, so each check of pixels or calls comes after a flush.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import type { Point } from '../../../common/graphics/matrix-2d'
import { TestUser } from '../book/book-view.test-model'
import './drawing-layer'
import { drawingObjectsOf } from './sheet-drawing-objects'
import { type OverlayPlace, sheetOverlayHitTest } from './sheet-overlay'

beforeEach(resetEngine)
// The last test sets this global flag, which would otherwise make hit tests return null in later
// tests.
afterEach(() => void Reflect.deleteProperty(globalThis, 'IS_NATIVE_EDITOR'))

test('a tiled picture covers the cells, but not the headers', () => {
  const { view } = new TestUser()
  const image = platform.createCanvas(20, 10)
  const context = image.getContext('2d')!
  context.fillStyle = '#123456'
  // Only the left half of the tile is opaque. An offset of 5 is therefore covered and 15 is not,
  // while 205 = 10 * 20 + 5 and 105 = 10 * 10 + 5 hit the opaque half again, ten tiles further on.
  context.fillRect(0, 0, 10, 10)
  drawingObjectsOf(view)
  const { drawings } = view.canvases.canvases
  const shows = (x: number, y: number): boolean => drawings.getContext('2d')!.getImageData(x, y, 1, 1).data[3] === 255
  const look = (): boolean[] => {
    view.requestMarks()
    view.canvases.flush()
    const { cellsLeft: left, cellsTop: top } = view.activeSheetView
    const points = [
      [left + 5, top + 5],
      [left + 15, top + 5],
      [left + 205, top + 105],
      [left - 5, top + 5],
      [left + 5, top - 5],
    ] as const
    return points.map(point => shows(...point))
  }
  view.overlaySources = { tiledPicture: { image, width: 20, height: 10 } }
  expect(look()).toEqual([true, false, true, false, false])
  // Tiles keep their size in device pixels at every zoom, so the same offsets from the corner of
  // the cells give the same answers.
  view.setZoom(2)
  expect(look()).toEqual([true, false, true, false, false])
  // A width of 0 must count as no picture, because the loop over the columns would never end with
  // a step of 0.
  view.overlaySources = { tiledPicture: { image, width: 0, height: 10 } }
  expect(look()).not.toContain(true)
})

test('a picture that is removed while a keyboard covers it does not appear again', () => {
  const { view } = new TestUser()
  const image = platform.createCanvas(1, 1)
  image.getContext('2d')!.fillRect(0, 0, 1, 1)
  drawingObjectsOf(view)
  const { drawings } = view.canvases.canvases
  // The pixel at y = 500 is within a height of 600 but below one of 300, so the picture goes away
  // while that pixel is out of view.
  const isSeenBelow = [
    { height: 600, overlaySources: { tiledPicture: { image, width: 1, height: 1 } } },
    { height: 300, overlaySources: {} },
    { height: 600, overlaySources: {} },
  ].map(({ height, overlaySources }) => {
    view.overlaySources = overlaySources
    view.resize({ width: 400, height })
    view.canvases.flush()
    return drawings.getContext('2d')!.getImageData(200, 500, 1, 1).data[3] === 255
  })
  expect(isSeenBelow).toEqual([true, false, false])
})

test('a layer above the sheets receives their position, and finds its items at a point', () => {
  const { view } = new TestUser()
  const objects = drawingObjectsOf(view)
  const drawn: OverlayPlace[] = []
  const layer = {
    hasItems: false,
    draw: (_overlay: unknown, place: OverlayPlace) => void drawn.push(place),
    hitTest: (point: Point, place: OverlayPlace) => ({ point, place }),
  }
  const { activeSheetView: sheetView } = view
  const point = { x: sheetView.cellsLeft + 10, y: sheetView.cellsTop + 20 }
  expect(sheetOverlayHitTest(objects, point)).toBeNull()
  view.overlaySources = { layer }
  view.requestMarks()
  view.canvases.flush()
  // A layer without items is not asked to draw.
  expect(drawn).toEqual([])
  layer.hasItems = true
  view.requestMarks()
  view.canvases.flush()
  const { cellsLeft, cellsTop, cellCanvas } = sheetView
  const { width, height, millimetresPerPixelX: scale } = cellCanvas
  const viewport = { left: cellsLeft, top: cellsTop, right: cellsLeft + width, bottom: cellsTop + height }
  const place = { sheetIndex: 0, viewport, width: width * scale, height: height * scale }
  // The sheet is not scrolled, so the viewport begins at the corner of the cells.
  expect(drawn).toEqual([place])
  expect(sheetOverlayHitTest(objects, point)).toEqual({ point: { x: 10 * scale, y: 20 * scale }, place })
  Reflect.set(globalThis, 'IS_NATIVE_EDITOR', true)
  expect(sheetOverlayHitTest(objects, point)).toBeNull()
})
