import { expect, test } from 'vitest'
import { erfcValue, erfValue } from './error-function'

// Published values of erfc: one for each part of the approximation, and on both sides of the transitions.
test.each([
  [1e-12, 0.9999999999988716],
  [0.5, 0.4795001221869535],
  [0.65, 0.35797067264432814],
  [1, 0.15729920705028513],
  [2, 0.004677734981047266],
  [3, 2.209049699858544e-5],
  [5, 1.537459794428035e-12],
  [7, 4.183825607779414e-23],
  [10, 2.088487583762545e-45],
])('erfc(%d) is %d', (x, complement) => {
  expect(erfcValue(x) / complement).toBeCloseTo(1, 9)
  expect(erfValue(x)).toBeCloseTo(1 - complement, 14)
  expect(erfValue(-x)).toBe(-erfValue(x))
  expect(erfcValue(-x)).toBeCloseTo(2 - complement, 14)
})

test('erf and erfc are exact at 0', () => {
  expect([erfValue(0), erfcValue(0)]).toEqual([0, 1])
})
