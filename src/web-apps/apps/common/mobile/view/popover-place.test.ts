/*
 * Checks `popoverPlace` with a fixed page and menu, while only the top and height of the selection
 * vary.
 */
import { expect, test } from 'vitest'
import { popoverPlace } from './popover-place'

test.each([
  // selection                       top  height  popover's top
  ['in the middle of the view', 300, 20, 246],
  ['below the toolbar', 100, 20, 130],
  ['filling the view', 56, 700, 64],
  ['reaching from the toolbar to the lower edge', 100, 620, 64],
  ['above the view', -60, 20, 64],
])('a menu is above, below or on a selection %s, and never over the toolbar', (_what, top, height, expected) => {
  const place = popoverPlace({
    anchor: { left: 200, top, height },
    popover: { width: 300, height: 44 },
    room: { top: 56, bottom: 756 },
    pageWidth: 390,
    insets: { left: 0, right: 0 },
  })
  // Centring gives 200 - 300 / 2 = 50, which lies between the margin 8 and the right limit 390 -
  // 300 - 8 = 82.
  expect(place).toEqual({ left: 50, top: expected })
})
