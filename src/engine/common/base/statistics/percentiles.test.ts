/*
 * Checks interpolation and the limits of the share on a short unsorted list.
 */
import { expect, test } from 'vitest'
import { medianOf, percentileExclusive, percentileInclusive } from './percentiles'

test('interpolates linearly between neighbouring numbers', () => {
  const numbers = [4, 1, 3, 2]
  expect([0, 0.3, 0.5, 1, 1.1].map(share => percentileInclusive(numbers, share))).toEqual([1, 1.9, 2.5, 4, 'num'])
  // Shares must lie within 1/5 and 4/5; 0.3 gives index 0.3 * 5 - 1 = 0.5, hence 1.5.
  expect([0.1, 0.2, 0.3, 0.8].map(share => percentileExclusive(numbers, share))).toEqual(['num', 1, 1.5, 4])
  expect([medianOf([5]), medianOf([])]).toEqual([5, 'num'])
})
