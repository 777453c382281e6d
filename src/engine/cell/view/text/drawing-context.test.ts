/*
 * Checks a pixel context at zoom 2 through the calls that reach its renderer, then a millimetre
 * context through its size and letter widths.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { platform } from '../../../common/base/platform'
import { ContextUnit, DrawingContext, getContext } from './drawing-context'

const font = { name: 'Arial', size: 12, bold: false, italic: false }

test('a context draws in its own unit and zoom, and draws no-break spaces as spaces', () => {
  installTestFonts()
  platform.screen = { pixelRatio: 2, isTouch: false }
  const context = getContext(60, 40, { defaultFont: font })
  context.setZoom(2)
  const drawn: unknown[][] = []
  // Replaced only after `setZoom`, because a zoom change swaps an existing canvas renderer for a
  // new one and would lose this recorder.
  context.renderer!.fillCodePoint = (...call) => void drawn.push(call)
  context.fillText('a\u00a0b', 10, 20)
  const letter = Math.round(context.measureChar(97) * 2)
  const blank = Math.round(context.measureChar(32) * 2)
  const millimetres = 25.4 / (96 * 2 * 2)
  expect(drawn).toEqual(
    [
      [10, 97],
      [10 + letter, 32],
      [10 + letter + blank, 98],
    ].map(([x, codePoint]) => [expect.closeTo(x! * millimetres), 20 * millimetres, codePoint]),
  )
  // The pixel ratio of 2 set above still counts: 192 pixels at 192 per inch are one inch, 25.4 mm.
  const inMillimetres = new DrawingContext({ font, canvas: platform.createCanvas(192, 96) })
  expect([context.width, inMillimetres.width, inMillimetres.height]).toEqual([60, 25.4, 12.7])
  expect(inMillimetres.measureChar(97, ContextUnit.Pixels)).toBeCloseTo((inMillimetres.measureChar(97) * 192) / 25.4)
  expect(() => new DrawingContext({ font: undefined })).toThrow('Can not set font in DrawingContext')
})
