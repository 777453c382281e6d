import { expect, test } from 'vitest'
import { computeThumb, thumbStart } from './thumb-geometry'

const bar = {
  barLength: 1000,
  arrowLength: 26,
  viewLength: 1000,
  maximum: 1500,
  minThumbLength: 34,
  maxThumbLength: 99_999,
  pixelRatio: 2,
}

test.each([
  // what                  changed                                    length lowest highest
  ['a quarter of the content is visible', {}, 238, 26, 736],
  ['all content is visible', { maximum: 0 }, 948, 26, 26],
  ['a long document', { maximum: 1e6 }, 68, 26, 906],
  ['no arrows', { arrowLength: 0 }, 250, 0, 750],
  ['no room for a thumb', { barLength: 80, viewLength: 80 }, 28, 26, 26],
])('the length and range of the thumb fit the content and the bar: %s', (_what, changed, length, lowest, highest) => {
  const thumb = computeThumb({ ...bar, ...changed })
  expect(thumb).toMatchObject({ length, lowest, highest })
  const maximum = { ...bar, ...changed }.maximum
  expect([thumbStart(thumb, 0), thumbStart(thumb, maximum)]).toEqual([lowest, highest])
})
