/*
 * Checks `isLegible` with the same text colours on a nearly black and on a white background.
 */
import { expect, test } from 'vitest'
import { RGBA } from '../../../common/drawing/format/rgba'
import { isLegible } from './text-colors'

const night = new RGBA(21, 23, 28)
const white = new RGBA(255, 255, 255)

// Dark blue has a brightness of about 35 and `night` about 23, so they differ by less than 40.
test.each([
  ['black', new RGBA(0, 0, 0), { onNight: false, onWhite: true }],
  ['dark blue', new RGBA(26, 13, 171), { onNight: false, onWhite: true }],
  ['red', new RGBA(255, 0, 0), { onNight: true, onWhite: true }],
  ['yellow', new RGBA(255, 255, 0), { onNight: true, onWhite: true }],
  ['a very light grey', new RGBA(230, 230, 230), { onNight: true, onWhite: false }],
])('%s text is only hidden on a background that looks the same', (_name, color, expected) => {
  expect({ onNight: isLegible(color, night), onWhite: isLegible(color, white) }).toEqual(expected)
})
