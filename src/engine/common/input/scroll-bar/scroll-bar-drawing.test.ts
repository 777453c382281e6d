import { expect, test } from 'vitest'
import { fadeLevels, hoverLevels, normalLevels } from './scroll-bar-drawing'
import { defaultScrollBarSettings as settings } from './scroll-bar-settings'

test('the thumb takes 17 even steps to its colour under the pointer', () => {
  const levels = normalLevels(settings)
  const seen = []
  while (fadeLevels(levels, normalLevels(settings), hoverLevels(settings))) seen.push(levels.thumb)
  expect(seen).toEqual(Array.from({ length: 17 }, (_, i) => 239 - 2 * i))
})
