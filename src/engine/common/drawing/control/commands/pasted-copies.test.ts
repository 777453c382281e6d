/*
 * Checks when a pasted drawing must move off an existing one, in steps of `copyStep`.
 */
import { expect, test } from 'vitest'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { PlainPage } from '../plain-page.test-model'
import { copyStep, getPasteOffset } from './pasted-copies'

test.each([
  ['a copied drawing', [0, 1], false],
  ['a new drawing', [1, 1], true],
] as const)('%s in front of a smaller one, and of one of its size, is moved by %j steps', (_, steps, sparesSmaller) => {
  const page = new PlainPage()
  // Both are centred on x = 50 with equal heights, so only the widths 20 and 40 tell them apart.
  const [small, large] = [20, 40].map(width => shapeWith('', { box: [50 - width / 2, 10, width, 30] }, page))
  page.fill([small!, large!])
  const offsets = [small!, large!].map(other => getPasteOffset([other], [large!], { sparesSmaller }))
  expect(offsets.map(offset => offset / copyStep)).toEqual(steps)
})
