/*
 * Checks that drawTextHandles keeps handles inside the view and leaves out those whose corner lies
 * outside it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { platform } from '../base/platform'
import type { OverlayCanvas } from '../graphics/overlay-canvas'
import { drawTextHandles } from './selected-text'

afterEach(() => void vi.restoreAllMocks())

test.each([
  // from       to          handles
  [[50, 50], [90, 60], 2],
  [[0, 0], [100, 100], 2],
  [[-1, 50], [90, 60], 1],
  [[50, -9], [90, 101], 0],
] as const)('a selection from %j to %j in a view of 100 pixels has %i complete handles', (from, to, count) => {
  // With this ratio a handle is 14 pixels wide. For the corner 0, 0 its centre would be near -4.7,
  // but is moved to 7, so the circle spans 0 to 14.
  vi.spyOn(platform, 'screen', 'get').mockReturnValue({ pixelRatio: 1, isTouch: true })
  const drawn: number[] = []
  const overlay = {
    canvas: { width: 100, height: 100 },
    drawCircle: (x: number, y: number, size: number) =>
      void drawn.push(x - size / 2, y - size / 2, x + size / 2, y + size / 2),
  } as unknown as OverlayCanvas
  // Without width and height all four corners coincide, so each handle belongs exactly to the
  // given point.
  const rect = ([x, y]: readonly [number, number]) => ({ x, y, width: 0, height: 0, page: 0 })
  drawTextHandles({ toScreen: point => point }, overlay, { start: rect(from), end: rect(to), direction: 1 }, undefined)
  expect([drawn.length / 4, drawn.every(coordinate => coordinate >= 0 && coordinate <= 100)]).toEqual([count, true])
})
