/*
 * Checks how a picture is fitted into a control: first the visible part as pure arithmetic, then
 * the size of the drawing after several replacements in one control.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { textDocument } from '../document/document.test-model'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CPictureFormProps, PictureScale } from './control-kinds'
import { addControl } from './control.test-model'
import { setControlPicture, shownPart } from './picture-form'

beforeEach(resetEngine)

const { Always, Never, WhenSmaller, WhenLarger } = PictureScale
const square = { width: 20, height: 20 }

// Expected edges are percentages of the image, so values below 0 or above 100 mean empty space. In
// the first row, l = 100 * 0.5 * (20 - 40) / 20 = -50 and r = -50 + 100 * 40 / 20 = 150.
test.each([
  ['keeps its size, in the middle', { scaleRule: Never }, square, [-50, 0, 150, 100]],
  ['keeps its size, at the right', { scaleRule: Never, shiftX: 1 }, square, [-100, 0, 100, 100]],
  ['fits into the frame', {}, { width: 40, height: 40 }, [-50, 0, 150, 100]],
  ['fills the frame', { scaleRule: Always, lockProportions: false }, square, [0, 0, 100, 100]],
  ['stays larger than the frame', { scaleRule: WhenSmaller }, { width: 80, height: 20 }, [25, 0, 75, 100]],
  ['stays smaller than the frame', { scaleRule: WhenLarger }, { width: 10, height: 10 }, [-150, -50, 250, 150]],
])('a picture in a form %s', (_, props, image, [l, t, r, b]) => {
  expect(shownPart(new CPictureFormProps(props), { width: 40, height: 20 }, image)).toMatchObject({ l, t, r, b })
})

test('a new picture keeps the longest side of the previous one, and the frame of a form keeps its size', () => {
  const document = textDocument('|')
  for (const [settings, size] of [
    [{ isPicture: true }, [25, 50]],
    [{ pictureForm: new CPictureFormProps() }, [50, 50]],
  ] as const) {
    const control = addControl(document, settings)
    // Each size starts from the previous result, so rounding or shrinking would add up. Without a
    // form, the 50 mm side gives 50 by 25, 25 by 50, 50 by 25 and finally 25 by 50.
    for (const [width, height] of [
      [40, 20],
      [10, 20],
      [200, 100],
      [100, 200],
    ] as const) {
      setControlPicture(control, 'a.png', { width, height })
    }
    // The new run goes in at index 0, so the first element is the picture set last.
    const [shown] = [...runsOf(control)].flatMap(({ elements }) => elements)
    expect(shown instanceof CParagraphDrawing && [shown.extent?.Width, shown.extent?.Height]).toEqual(size)
  }
})
