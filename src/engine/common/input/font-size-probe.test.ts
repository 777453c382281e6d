/*
 * Runs the probe on a fake document that reports a given computed size, where only whole pixels
 * mean that fractions are lost.
 */
import { expect, test } from 'vitest'
import { detectFractionalFontSize } from './font-size-probe'

test.each([
  ['10.6667px', true],
  ['11px', false],
  ['', true],
])('if 8 pt are reported as "%s", font sizes keep their fractions: %s', (fontSize, keepsFractions) => {
  // The elements in the body. A size is reported only for these, so the probe must be measured
  // between append() and remove().
  const elements = new Set<object>()
  const document = {
    createElement() {
      const element = { style: { fontSize: '' }, remove: () => elements.delete(element) }
      return element
    },
    body: { append: (element: object) => elements.add(element) },
    defaultView: { getComputedStyle: (element: object) => (elements.has(element) ? { fontSize } : {}) },
  }
  expect(detectFractionalFontSize(document as unknown as Document)).toBe(keepsFractions)
  expect(elements.size).toBe(0)
})
