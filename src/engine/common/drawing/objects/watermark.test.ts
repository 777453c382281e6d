/*
 * Reads a watermark shape back twice, plain and then with a half-transparent red fill, and finally
 * checks sizes that count as fitted: 35 is below the limit of 36, and 48.5 is a fraction.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import { rgbColor } from '../format/colors'
import { solidFill } from '../format/fills'
import { applyParagraphProps } from './copied-formatting'
import { transformFields } from './drawing-props'
import { shapeWith } from './shape/shapes.test-model'
import { describeWatermark } from './watermark'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('a watermark is described by its text, rotation, colour, opacity and chosen font size', () => {
  const shape = shapeWith('Top\nsecret', { size: 48 })
  transformFields.rot.set(shape, -Math.PI / 4)
  shape.recalculate()
  const plain = describeWatermark(shape)
  // The line break leaves no trace in the text, and without a fill the opacity falls back to 255.
  expect(plain).toMatchObject({ text: 'Topsecret', fontSize: 48, opacity: 255, color: undefined })
  // Normalizing adds a full turn to the negative angle: -π/4 + 2π = 7π/4.
  expect(plain.rotation).toBeCloseTo((7 * Math.PI) / 4)

  const TextFill = Object.assign(solidFill(rgbColor(255, 0, 0)), { transparent: 128 })
  applyParagraphProps(shape, { TextPr: { TextFill, FontSize: 48 } })
  expect(describeWatermark(shape)).toMatchObject({ opacity: 128, color: { R: 255, G: 0, B: 0 } })
  // These sizes were calculated to fit the page.
  expect([35, 48.5].map(size => describeWatermark(shapeWith('Draft', { size })).fontSize)).toEqual([-1, -1])
})
