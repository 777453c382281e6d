/*
 * Checks with a minimal page object that the distance added by `placeMoved` persists in the middle
 * of the pages and vanishes at both ends.
 */
import { expect, test } from 'vitest'
import { PagesTouchDelegate, type TouchedPages } from './pages-touch'

class Delegate extends PagesTouchDelegate<TouchedPages> {
  pointerDown(): void {}
  pointerMove(): void {}
  pointerUp(): void {}
  pointerCancel(): void {}
}

test.each([
  ['hidden', -56],
  ['shown', 56],
])('pages reach both ends although a bar above them was %s while they moved', (_name, distance) => {
  const size = { width: 300, height: 500 }
  const view = {
    size,
    openSize: size,
    scroll: { x: 0, y: 0 },
    covered: { left: 0, right: 0 },
    places: { contentWidth: 300, contentHeight: 1500, count: 0 },
  }
  const page = { view, pagesMoved() {}, editor: { raise() {} }, frames: { flush() {} } }
  const delegate = new Delegate(page as unknown as TouchedPages)
  const scrolledTo = (offset: number): number => {
    delegate.scrollByOffset({ x: 0, y: -offset, endX: 0, endY: -1000, direction: 'v' })
    return view.scroll.y
  }
  // For -56, offset 400 scrolls to 344. At 0 and 1000, no room is left for the lift, so it becomes
  // 0, and the second round starts without it.
  for (const end of [0, 1000]) {
    scrolledTo(500)
    delegate.placeMoved(distance)
    expect([scrolledTo(400), scrolledTo(end)]).toEqual([400 + distance, end])
  }
})
