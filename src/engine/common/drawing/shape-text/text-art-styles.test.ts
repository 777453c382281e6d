import { expect, test } from 'vitest'
import { textArtStyles, wordTextArtStyles } from './text-art-styles'

test.each([textArtStyles(), wordTextArtStyles()])(
  'applying a text art style replaces everything that another one has set',
  (...styles) => {
    expect(styles).toHaveLength(20)
    for (const before of styles) {
      for (const style of styles) expect(before.copy().merge(style).isEqual(style)).toBe(true)
      expect(styles.filter(style => style.isEqual(before))).toEqual([before])
    }
  },
)
