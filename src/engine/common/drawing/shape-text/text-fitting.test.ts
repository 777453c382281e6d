/*
 * Checks that fitting changes the size of a shape only along the side that its lines of text don't
 * use, and that it settles after one call.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import { TextAutofit, VerticalText } from '../../base/constants/drawing-codes'
import { CTextAutofit } from '../format/text-body-properties'
import { shapeWith } from '../objects/shape/shapes.test-model'
import { fitToText } from './text-autofit'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const text = 'This text needs more room than it has, and so one of both has to give way.'
const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })

// The text area of these shapes jumps, or becomes narrower, as they grow.
test.each(['plus', 'corner', 'chevron', 'pie'])(
  'a shape with the preset "%s" grows to fit its text, and then keeps its size',
  preset => {
    const shape = shapeWith(text, { preset, box: [10, 10, 40, 20], body: { textFit } })
    // The array is evaluated from left to right, so the width and the layout are read after
    // fitting. The width stays 40 because wrapped horizontal lines only need more height.
    expect([fitToText(shape), shape.extX, shape.shownText!.measured.fits]).toEqual([true, 40, true])
    expect(fitToText(shape)).toBe(false)
  },
)

test('a shape with vertical text grows in width, and a shape in which the text never fits keeps its size', () => {
  // Vertical lines run along the height, so 20 is kept and the width grows from 40.
  const upright = shapeWith(text, { preset: 'plus', box: [10, 10, 40, 20], body: { textFit, vert: VerticalText.vert } })
  fitToText(upright)
  expect([upright.extX > 60, upright.extY, upright.shownText!.measured.fits]).toEqual([true, 20, true])
  // Here `false` means that no size was found, not that the text already fits.
  const star = shapeWith(text, { preset: 'star4', box: [10, 10, 40, 20], body: { textFit } })
  expect([fitToText(star), star.extX, star.extY]).toEqual([false, 40, 20])
})
