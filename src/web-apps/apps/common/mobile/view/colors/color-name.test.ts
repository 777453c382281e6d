/*
 * Checks `nameOfColor` with the real English texts, so a wrong hue, shade or wording fails.
 */
import { expect, test } from 'vitest'
import { englishTexts } from '../../lang/english-texts'
import { nameOfColor } from './color-name'

test('colours have names that can be read out', () => {
  const { ColorNames: texts } = englishTexts('word')['Common'] as { ColorNames: Record<string, string> }
  // ff0010 has a hue of about 356 degrees, past the last limit of 345, and falls back to red. The
  // channels of eeece1 differ by only 13, so it counts as gray.
  const names = Object.entries({
    ffffff: 'white',
    '000000': 'black',
    eeece1: 'very light gray',
    '7f7f7f': 'gray',
    // The two greys of the highlighter.
    a9a9a9: 'gray',
    d3d3d3: 'light gray',
    ff0000: 'red',
    c00000: 'dark red',
    ff0010: 'red',
    ffc000: 'orange',
    ffff00: 'yellow',
    '00b050': 'dark green',
    '4bacc6': 'turquoise',
    '1f497d': 'dark blue',
    dce6f2: 'very light blue',
    '002060': 'very dark blue',
    '7030a0': 'purple',
    ff1493: 'pink',
  })
  expect(names.map(([color]) => nameOfColor(color, key => texts[key] ?? key))).toEqual(names.map(([, name]) => name))
})
