import { expect, test } from 'vitest'
import { medianOf, percentileExclusive, percentileInclusive, percentRankCore, rankOf } from './order-statistics'

test('percentiles lie on the line between neighbours', () => {
  const numbers = [4, 1, 3, 2]
  expect([0, 0.3, 0.5, 1, 1.1].map(share => percentileInclusive(numbers, share))).toEqual([1, 1.9, 2.5, 4, 'num'])
  expect([0.1, 0.2, 0.3, 0.8].map(share => percentileExclusive(numbers, share))).toEqual(['num', 1, 1.5, 4])
  expect([medianOf([5]), medianOf([])]).toEqual([5, 'num'])
})

test('ranks count what comes before; ties share one', () => {
  const numbers = [7, 3, 7, 1]
  expect([rankOf(7, numbers, 0), rankOf(7, numbers, 0, true), rankOf(7, numbers, 1), rankOf(2, numbers, 0)]).toEqual([
    1,
    1.5,
    3,
    undefined,
  ])
})

test.each([
  [[1, 2, 2, 3], 2, 3, 0.333, 0.4],
  [[1, 3], 2, 3, 0.5, 0.5],
  [[1, 3], 1, 3, 0, 0.333],
  [[1, 3], 4, 3, 'na', 'na'],
  [[1, 3], 2, 0, 'num', 'num'],
] as const)('percent rank in %j of %i with %i digits', (numbers, x, digits, inclusive, exclusive) => {
  expect([true, false].map(isInclusive => percentRankCore(numbers, x, digits, isInclusive))).toEqual([
    inclusive,
    exclusive,
  ])
})
