/*
 * Checks shortening against a plain limit on `length`, down to limits that leave only dots or
 * nothing.
 */
import { expect, test } from 'vitest'
import { fitTextWithEllipsis } from './text-ellipsis'

// In the last case, three code units would end inside the emoji, so it is dropped whole.
test.each([
  ['North and South', 20, 'North and South'],
  ['North and South', 15, 'North and South'],
  ['North and South', 14, 'North and S...'],
  ['North and South', 4, 'N...'],
  ['North and South', 3, '...'],
  ['North and South', 1, '.'],
  ['North and South', 0, ''],
  ['ab😀cdef', 6, 'ab...'],
])('%j is shortened to at most %i characters', (text, limit, shown) => {
  expect(fitTextWithEllipsis(text, candidate => candidate.length <= limit)).toBe(shown)
})
