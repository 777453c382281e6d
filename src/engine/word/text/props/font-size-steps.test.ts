/*
 * Checks both directions of `stepFontSize` with sizes on, between and beyond its steps.
 */
import { expect, test } from 'vitest'
import { stepFontSize } from './font-size-steps'

test.each([
  [6.2, 7],
  [7.5, 8],
  [8, 9],
  [11, 12],
  [28, 36],
  [71, 72],
  [72, 80],
  [295, 300],
  [300, 300],
  [400, 400],
])('font size %d is increased to %d', (size, larger) => expect(stepFontSize(true, size)).toBe(larger))

// Above 72, sizes fall to the next lower multiple of ten, but 75 stops at 72.
test.each([
  [1, 1],
  [8, 7],
  [8.5, 8],
  [9, 8],
  [36, 28],
  [72, 48],
  [75, 72],
  [80, 72],
  [85, 80],
  [90, 80],
])('font size %d is decreased to %d', (size, smaller) => expect(stepFontSize(false, size)).toBe(smaller))
