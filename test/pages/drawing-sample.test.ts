import { expect } from 'vitest'
import { millimetresPerPixel } from '../../src/engine/common/base/constants/units'
import { test } from './page-test'

/** Column and row of the page that contain nothing but lines, in mm. The column ends at `bottom`. */
const lines = { x: 124, y: 123, bottom: 125 }
/** Number, position and size of the rows of text, in mm. */
const texts = { count: 14, left: 10, width: 110, top: 9, height: 7, distance: 8 }

test.for([1, 3])(
  'at pixel ratio %d and different zooms, a hairline is one black row of pixels and every text is visible',
  async (pixelRatio, { openPage }) => {
    const page = await openPage('editor91/debug/drawing_sample.html', { deviceScaleFactor: pixelRatio })
    await page.waitForSelector('canvas', { state: 'attached' })
    for (const zoom of [0.5, 1, 1.37, 2]) {
      const pixels = (mm: number) => Math.round((mm / millimetresPerPixel) * zoom * pixelRatio)
      await page.evaluate(async newZoom => {
        const isDrawn = new Promise(resolve => window.addEventListener('hashchange', resolve, { once: true }))
        location.hash = `#${newZoom}`
        await isDrawn
      }, zoom)
      /**
       * Returns a character for each pixel in a part of the page: "#" for black, a blank for white, and "?" for all
       * others.
       */
      const pixelsIn = (x: number, y: number, width: number, height: number) =>
        page.evaluate(
          ([left, top, partWidth, partHeight]) => {
            const context = document.querySelector('canvas')!.getContext('2d')!
            const { data } = context.getImageData(left, top, partWidth, partHeight)
            let text = ''
            for (let i = 0; i < data.length; i += 4) text += data[i] === 0 ? '#' : data[i] === 255 ? ' ' : '?'
            return text
          },
          [x, y, width, height] as const,
        )
      const across = await pixelsIn(pixels(lines.x), 0, 1, pixels(lines.bottom))
      expect([zoom, across.match(/\S+/g)]).toEqual([zoom, Array.from({ length: texts.count + 1 }, () => '#')])
      const down = await pixelsIn(0, pixels(lines.y), pixels(lines.x), 1)
      expect([zoom, down.match(/\S+/g)]).toEqual([zoom, ['#', '#']])

      for (let row = 0; row < texts.count; row++) {
        const top = pixels(texts.top + row * texts.distance)
        const text = await pixelsIn(pixels(texts.left), top, pixels(texts.width), pixels(texts.height))
        expect([zoom, row, text.trim().length > 20]).toEqual([zoom, row, true])
      }
    }
  },
)
