/*
 * Checks that a fade takes equal steps and that fadeLevels() reports when it is over.
 */
import { expect, test } from 'vitest'
import { fadeLevels, hoverLevels, normalLevels } from './scroll-bar-drawing'
import { defaultScrollBarSettings as settings } from './scroll-bar-settings'

test('the thumb fades to its colour under the pointer in 17 even steps', () => {
  const levels = normalLevels(settings)
  const seen = []
  while (fadeLevels(levels, normalLevels(settings), hoverLevels(settings))) seen.push(levels.thumb)
  // From 241 to 207: 34 levels / 17 steps = 2.
  expect(seen).toEqual(Array.from({ length: 17 }, (_, i) => 239 - 2 * i))
})
