/*
 * Checks the conversion of colour lists by their length, including an ignored fifth number and
 * clamping: [2, -1, 0] becomes 255, 0, 0.
 */
import { expect, test } from 'vitest'
import { pdfColorToRgb } from './pdf-colors'

test.each([
  [[], [255, 255, 255]],
  [[0.5], [128, 128, 128]],
  [
    [0.5, 0.5],
    [255, 255, 255],
  ],
  [
    [0, 0, 0, 1],
    [0, 0, 0],
  ],
  [
    [0, 1, 1, 0],
    [255, 0, 0],
  ],
  [
    [1, 0, 0, 0.5, 0.5],
    [255, 0, 0],
  ],
  [
    [2, -1, 0],
    [255, 0, 0],
  ],
])('the PDF colour %j is %j in RGB', (components, [r, g, b]) => {
  expect(pdfColorToRgb(components)).toEqual({ r, g, b })
})
