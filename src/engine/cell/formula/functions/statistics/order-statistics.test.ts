/*
 * Checks ranks and percent ranks on lists short enough to work out by hand, including ties,
 * numbers outside the list and too few digits.
 */
import { expect, test } from 'vitest'
import { percentRankCore, rankOf } from './order-statistics'

test('Equal numbers share a rank, and missing numbers have none', () => {
  const numbers = [7, 3, 7, 1]
  expect([rankOf(7, numbers, 0), rankOf(7, numbers, 0, true), rankOf(7, numbers, 1), rankOf(2, numbers, 0)]).toEqual([
    1,
    1.5,
    3,
    undefined,
  ])
})

// In the first row, one number is below 2, which gives 1 / 3, cut to 0.333, and 2 / 5.
test.each([
  [[1, 2, 2, 3], 2, 3, 0.333, 0.4],
  [[1, 3], 2, 3, 0.5, 0.5],
  [[1, 3], 1, 3, 0, 0.333],
  [[1, 3], 4, 3, 'na', 'na'],
  [[1, 3], 2, 0, 'num', 'num'],
] as const)(
  'in %j, the percent rank of %i with %i digits is %s, and the exclusive one %s',
  (numbers, x, digits, inclusive, exclusive) => {
    expect([true, false].map(isInclusive => percentRankCore(numbers, x, digits, isInclusive))).toEqual([
      inclusive,
      exclusive,
    ])
  },
)
