import { expect, test } from 'vitest'
import { quietArea } from './auto-scroll'

test.each([
  ['between bars', { top: 50, height: 700 }, { top: 0, bottom: 700 }],
  ['on the whole screen', { top: 0, height: 800 }, { top: 20, bottom: 795 }],
  ['below a toolbar', { top: 50, height: 750 }, { top: 0, bottom: 745 }],
])('in a view %s, the mouse can reach the places where dragging scrolls', (_place, { top, height }, expected) => {
  const event = { clientY: top + 100, view: { innerHeight: 800 } } as MouseEvent
  expect(quietArea(event, { x: 0, y: 100 }, { width: 600, height })).toMatchObject(expected)
})
