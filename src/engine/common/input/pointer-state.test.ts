/*
 * Feeds made-up presses, moves and releases into the shared `pointerState` and checks click
 * counting, the matching of releases to presses, capture and coordinates. Each event is stamped
 * with the module's `now`, so a test lets time pass by raising that variable instead of waiting.
 * Because all tests use the same state, it is reset before each of them.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../base/reset-engine'
import { registerInputHooks } from './input-hooks'
import {
  type PointerInput,
  type PointerSender,
  onPointerDown,
  onPointerMove,
  onPointerUp,
  pointerState,
} from './pointer-state'

/** Creates an event target with an id, like an element. */
function element(id: string): EventTarget & PointerSender {
  // A string `id` is enough for the object to be accepted as a sender, so no DOM is needed.
  return Object.assign(new EventTarget(), { id })
}

const canvas = element('canvas')

/**
 * `changes` is spread last, so a test can override any default.
 */
function at(x: number, y = 10, changes: Partial<PointerInput> = {}): PointerInput {
  const keys = { altKey: false, shiftKey: false, ctrlKey: false, metaKey: false }
  const place = { pageX: x, pageY: y, clientX: 0, clientY: 0 }
  return { ...place, ...keys, button: 0, buttons: 1, target: canvas, timeStamp: now, ...changes }
}

let now = 0

beforeEach(() => {
  resetEngine()
  now = 1000
})

describe('clicks', () => {
  // Distances count from the first press at 100: 103 is exactly at the limit of 3, 104 is beyond
  // it. With scale 7 the limit is 21, so the move to 120 and the press at 121 both stay within it.
  test.each([
    // what                      time  x    button  moved to  scale  count
    ['in time and place', 499, 103, 0, undefined, 1, 2],
    ['too late', 500, 100, 0, undefined, 1, 1],
    ['too far away', 100, 104, 0, undefined, 1, 1],
    ['with another button', 100, 100, 2, undefined, 1, 1],
    ['after the pointer was moved away', 100, 100, 0, 104, 1, 1],
    ['of a finger, which may be further away', 100, 121, 0, 120, 7, 2],
  ])(
    'a second press counts as a double click only in time, nearby and with the same button: %s',
    (_what, time, x, button, movedTo, scale, count) => {
      pointerState.clickDistanceScale = scale
      onPointerDown(at(100), true)
      // Moving to 104 clears the count, so the press back at 100 starts again at 1.
      if (movedTo !== undefined) onPointerMove(at(movedTo))
      now += time
      onPointerDown(at(x, 10, { button }), true)
      expect(pointerState.clickCount).toBe(count)
    },
  )
})

describe('onPointerUp()', () => {
  test.each([
    ['on the pressed element', canvas, canvas],
    ['on one with the same id', element('canvas'), canvas],
    ['on another one', element('menu'), undefined],
    ['on nothing', null, undefined],
  ])('returns the pressed element only for a release on an element with the same id: %s', (_where, target, answer) => {
    onPointerDown(at(100), false)
    expect(onPointerUp(at(100, 10, { target }))).toBe(answer)
  })

  test('returns nothing for a release on a different element if neither has an id', () => {
    onPointerDown(at(100, 10, { target: element('') }), false)
    expect(onPointerUp(at(100, 10, { target: element('') }))).toBeUndefined()
  })

  test('ends the capture and reports that the release was outside', () => {
    const heard: string[] = []
    registerInputHooks({
      pointerCaptured: () => heard.push('captured'),
      pointerReleased: () => heard.push('released'),
      releasedOutside: () => heard.push('outside'),
    })
    onPointerDown(at(100), false)
    pointerState.lockCapture()
    // A second lock must not report `captured` again.
    pointerState.lockCapture()
    onPointerMove(at(300, 10, { target: element('menu') }))
    expect(pointerState.sender).toBe(canvas)
    onPointerUp(at(300, 10, { target: element('menu') }))
    // `outside` comes first because the capture is given up only after the release has been
    // compared with the pressed element.
    expect(heard).toEqual(['captured', 'outside', 'released'])
  })
})

test('positions are whole page pixels, also for events that have only window coordinates', () => {
  pointerState.pageZoom = 1.5
  onPointerMove(at(101, 3))
  // 101 * 1.5 = 151.5 and 3 * 1.5 = 4.5 are truncated, not rounded.
  expect([pointerState.x, pointerState.y]).toEqual([151, 4])
  onPointerMove(at(0, 0, { clientX: 10, clientY: 20 }))
  expect([pointerState.x, pointerState.y]).toEqual([15, 30])
  // An event without any coordinates keeps the last position.
  onPointerMove(at(0, 0))
  expect([pointerState.x, pointerState.y]).toEqual([15, 30])
})
