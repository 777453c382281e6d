/*
 * Runs the redraw on fake timers and compares the recorded indexes and the timers left over after
 * three calls that share one redrawer.
 */
import { expect, test, vi } from 'vitest'
import { refreshSlidesProgressively, type SlideRedrawer } from './slide-redraw'

test('slides are redrawn outward from the current one, and a new redraw ends the old', () => {
  vi.useFakeTimers()
  const drawn: number[] = []
  const redrawer: SlideRedrawer = {
    startTimer: setTimeout(() => drawn.push(-1)),
    backwardTimer: undefined,
    forwardTimer: undefined,
    redrawPage: index => void drawn.push(index),
  }
  const order = ['a', 'b', 'gone', 'd', 'e']
  const slides = new Map(['a', 'b', 'd', 'e'].map(id => [id, { recalculateIfNeeded() {} }]))
  refreshSlidesProgressively(redrawer, order, 1, slides)
  vi.advanceTimersByTime(30)
  // Index 2 came due after 30 ms as well, but 'gone' has no entry in the map, so nothing is
  // recorded.
  expect(drawn.splice(0)).toEqual([1, 0])
  refreshSlidesProgressively(redrawer, order, 0, slides)
  expect([drawn.splice(0), redrawer.backwardTimer]).toEqual([[0], undefined])
  vi.runAllTimers()
  expect(drawn.splice(0)).toEqual([1, 3, 4])
  refreshSlidesProgressively(redrawer, order, 4, slides)
  // Nothing follows index 4, so only the backward timer is waiting.
  expect([redrawer.forwardTimer, vi.getTimerCount()]).toEqual([undefined, 1])
  vi.useRealTimers()
})
