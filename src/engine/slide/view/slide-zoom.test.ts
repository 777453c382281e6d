import { expect, test } from 'vitest'
import { fitZoom } from './slide-zoom'

test.each([
  // what            changes                                 zoom
  ['a wide view', {}, 100],
  ['a low view', { notesHeight: 96 }, 84],
  ['no slide', { slideWidth: 0, slideHeight: 0 }, 99],
  ['a tiny view', { viewWidth: 50 }, 5],
])('fits the whole slide into the view: %s', (_what, changes, zoom) => {
  const view = { viewWidth: 2000, pixelRatio: 2, viewHeight: 177.8, topHeight: 12.7, notesHeight: 0, margin: 10 }
  // The slide has 640 by 600 layout pixels, in a space of 980 by 604.
  expect(fitZoom({ ...view, slideWidth: 169.34, slideHeight: 158.75, ...changes })).toBe(zoom)
})
