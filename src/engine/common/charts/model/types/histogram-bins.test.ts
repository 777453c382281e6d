/*
 * Checks how values are divided by width, by number or by neither, through a helper that returns
 * width, count, underflow and overflow in this order.
 */
import { expect, test } from 'vitest'
import { computeBinning } from './histogram-bins'
import { CBinning } from '../parts/extended-parts'

function binsOf(values: readonly number[], settings: Partial<CBinning> = {}): readonly unknown[] {
  const binning = new CBinning(settings)
  const { overflow, underflow } = binning
  const range = { min: Math.min(...values), max: Math.max(...values) }
  const outer = { hasOverflow: overflow !== undefined, hasUnderflow: underflow !== undefined }
  const bins = computeBinning(binning, { ...range, ...outer }, values)
  // The caller's settings must come out unchanged.
  expect(binning.isEqual(new CBinning(settings), true)).toBe(true)
  return [bins.binSize, bins.binCount, bins.underflow, bins.overflow]
}

test('bins are as wide as the spread of the values suggests, rounded up', () => {
  // The deviation is √2.5 ≈ 1.58, so the width is 3.5 × 1.58 / ∛5 ≈ 3.24, rounded up to 3.3.
  expect(binsOf([1, 2, 3, 4, 5])).toEqual([3.3, 2, undefined, undefined])
  expect(binsOf([1000, 2000, 3000, 4000, 5000])[0]).toBe(3300)
  expect(binsOf([0.001, 0.002, 0.003, 0.004, 0.005])[0]).toBe(0.0033)
})

test('equal values share one bin', () => {
  for (const values of [[7, 7, 7], [7]]) {
    expect(binsOf(values, { overflow: 9, underflow: 'auto' })).toEqual([5, 1, undefined, undefined])
  }
})

test('the underflow and overflow bins are included in the chosen number of bins', () => {
  const values = [0, 16]
  const outer = { overflow: 12, underflow: 2 }
  // Two of the 10 bins are the outer ones, and the other 8 divide the full range of 16.
  expect(binsOf(values, { binCount: 10, ...outer })).toEqual([2, 8, 2, 12])
  // 1 − 2 is raised to 0, which leaves no width.
  expect(binsOf(values, { binCount: 1, ...outer })).toEqual([undefined, 0, 2, 12])
})

test('a bin width takes precedence over a number of bins, and is corrected if it would give no bins or too many', () => {
  expect(binsOf([0, 10], { binSize: 4, binCount: 7 }).slice(0, 2)).toEqual([4, 3])
  // A width of 0 is ignored, so the number applies: 10 / 2 = 5.
  expect(binsOf([0, 10], { binSize: 0, binCount: 2 }).slice(0, 2)).toEqual([5, 2])
  // The count is capped at 10,000, which widens the bins.
  expect(binsOf([0, 1e9], { binSize: 1e-9 }).slice(0, 2)).toEqual([1e5, 10_000])
})
