/*
 * Checks how portrait, landscape and square pages are scaled and stacked in one column.
 */
import { expect, test } from 'vitest'
import { layOutThumbnails } from './thumbnails-layout'

test('the longer side of each thumbnail is as long as the column is wide', () => {
  const sizes = [
    [595, 842],
    [842, 595],
    [100, 100],
  ] as const
  const pages = sizes.map(([width, height]) => ({ width, height }))
  const { places, height } = layOutThumbnails(pages, { width: 130, gap: 10, labelHeight: 23 })
  // Values follow the property order x, y, width, height; 595 * 130 / 842 truncates to 91, and
  // (130 - 91) / 2 to 19.
  expect(places.map(place => Object.values(place))).toEqual([
    [19, 10, 91, 130],
    [0, 173, 130, 91],
    [0, 297, 130, 130],
  ])
  // The last label and gap count too: 297 + 130 + 23 + 10.
  expect(height).toBe(460)
})
