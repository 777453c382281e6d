import { expect, test } from 'vitest'
import { erfcValue, erfValue } from './error-function'

// Published values of erfc; one on each piece of the approximation, and on both sides of where pieces meet.
test.each([
  [1e-12, 0.999999999998871620832904],
  [0.5, 0.479500122186953462317253],
  [0.65, 0.35797067264432814],
  [1, 0.157299207050285130658779],
  [2, 0.00467773498104726583793075],
  [3, 2.20904969985854413727762e-5],
  [5, 1.53745979442803485018834e-12],
  [7, 4.183825607779414e-23],
  [10, 2.08848758376254475700079e-45],
])('erfc(%d) is %d', (x, complement) => {
  expect(erfcValue(x) / complement).toBeCloseTo(1, 9)
  expect(erfValue(x)).toBeCloseTo(1 - complement, 14)
  expect(erfValue(-x)).toBe(-erfValue(x))
  expect(erfcValue(-x)).toBeCloseTo(2 - complement, 14)
})

test('both are exact at 0', () => {
  expect([erfValue(0), erfcValue(0)]).toEqual([0, 1])
})
