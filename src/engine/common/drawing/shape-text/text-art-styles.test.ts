/*
 * Merges every ordered pair of styles within each list, and checks that no list holds duplicates.
 */
import { expect, test } from 'vitest'
import { textArtStyles, wordTextArtStyles } from './text-art-styles'

test.each([
  ['drawings', textArtStyles()],
  ['text documents', wordTextArtStyles()],
])('applying a text art style for %s replaces everything that another one has set', (_name, styles) => {
  expect(styles).toHaveLength(20)
  for (const before of styles) {
    // A field set in `before` but not in `style` would survive the merge and fail here.
    for (const style of styles) expect(before.copy().merge(style).isEqual(style)).toBe(true)
    expect(styles.filter(style => style.isEqual(before))).toEqual([before])
  }
})
