/*
 * Checks when `onParentSizeChanged` asks for a new layout, by passing one shape a series of parent
 * sizes and comparing the answers.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import { TextAutofit } from '../../base/constants/drawing-codes'
import { CTextAutofit } from '../format/text-body-properties'
import { onParentSizeChanged } from './parent-size'
import { shapeWith } from './shape/shapes.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('a shape that follows its text is laid out again if the size of its parent has changed', () => {
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  const shape = shapeWith('Words', { body: { textFit } })
  // Each answer depends on the size noted before: nothing to forget, first size, a change within
  // the tolerance, a real change, size forgotten, and again nothing to forget.
  const sizes = [undefined, 50, 50.0005, 60, undefined, undefined]
  const answers = sizes.map(width => onParentSizeChanged(shape, width === undefined ? width : { width, height: 20 }))
  expect(answers).toEqual([false, true, false, true, true, false])
  expect(onParentSizeChanged(shapeWith('Words'), { width: 50, height: 20 })).toBe(false)
})
