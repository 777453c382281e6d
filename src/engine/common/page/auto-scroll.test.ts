/*
 * Checks that `quietArea` cuts off only those sides of a view that are too near the edge of the
 * screen.
 */
import { expect, test } from 'vitest'
import { quietArea } from './auto-scroll'

test.each([
  ['between bars', [30, 50, 500, 700], { left: 0, top: 0, right: 500, bottom: 700 }],
  ['on the whole screen', [0, 0, 600, 800], { left: 5, top: 20, right: 595, bottom: 795 }],
  ['below a toolbar and beside a list', [100, 50, 500, 750], { left: 0, top: 0, right: 495, bottom: 745 }],
] as const)('in a view %s, the mouse can reach the places where dragging scrolls', (_place, box, expected) => {
  const [left, top, width, height] = box
  // Client position minus point gives the view's offset. With a left of 100, the right side is
  // min(500, -100 + 600 - 5) = 495.
  const event = { clientX: left + 100, clientY: top + 100, view: { innerWidth: 600, innerHeight: 800 } } as MouseEvent
  expect(quietArea(event, { x: 100, y: 100 }, { width, height })).toEqual(expected)
})
