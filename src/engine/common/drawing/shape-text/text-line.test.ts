/*
 * Checks the measured size of single lines that belong to no document.
 */
import { expect, test } from 'vitest'
import '../../../word/text/registrations'
import { TextLine } from './text-line'

test('the width of a line is the sum of the widths of its characters', () => {
  const [one, two] = ['ab', 'abab'].map(text => new TextLine(text, { name: 'Arial', size: 10 }))
  // Without this lower bound, widths of 0 would also pass the doubling check below.
  expect(one!.width).toBeGreaterThan(1)
  expect(two!.width).toBeCloseTo(2 * one!.width)
  expect(one!.height).toBeGreaterThan(3)
  expect(new TextLine('', { name: 'Arial', size: 10 }).height).toBeCloseTo(one!.height)
})
