/*
 * Checks that the picture covers just the selected drawings, by comparing its size in mm as shapes
 * join the selection.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { resetEngine } from '../../../base/reset-engine'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { PlainPage } from '../plain-page.test-model'
import { getSelectionImage } from './selection-image'
import { selectDrawing } from './selection'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('returns one picture of the selected drawings, in the size of the selection', () => {
  const page = new PlainPage()
  // The third shape is never selected. Starting at x = 0, it would widen both pictures if it were
  // drawn too.
  const [left, right, other] = [10, 400, 0].map(x => shapeWith('', { box: [x, 310, 20, 10] }, page))
  page.fill([left!, right!, other!])
  expect(getSelectionImage(page.controller)).toBeUndefined()
  selectDrawing(page.controller, left!, 0)
  // 96 pixels per inch, at 25.4 mm per inch.
  const pixelsPerMm = 96 / 25.4
  /** Returns the size of the picture in mm, including the outlines of the shapes. */
  const sizeInMm = () => {
    const { width = 0, height = 0, src } = getSelectionImage(page.controller) ?? {}
    return [Math.round(width / pixelsPerMm), Math.round(height / pixelsPerMm), src?.slice(0, 14)]
  }
  expect(sizeInMm()).toEqual([21, 11, 'data:image/png'])
  selectDrawing(page.controller, right!, 0)
  // The gap counts too: from 10 to 400 + 20 is 410 mm, and the outlines round it up to 411.
  expect(sizeInMm()).toEqual([411, 11, 'data:image/png'])
})
