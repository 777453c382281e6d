/*
 * Checks the scroll formulas as pure functions of elapsed time, without a clock or an element. The
 * glide tests pass a released offset and speed to offsetAfter() and sample the result, either in
 * 16 ms frames until it reports standstill or in steps of 1 ms to compare neighbouring offsets.
 */
import { describe, expect, test } from 'vitest'
import { fingerForOffset, offsetAfter, offsetUnderFinger, releaseSpeed } from './scroll-motion'

const end = -1000

/** Returns where the content stops, and after how many ms, in steps of one frame. */
function rest(offset: number, speed: number) {
  // Only `isOver` ends the loop, so each motion passed in must come to rest.
  for (let time = 0; ; time += 16) {
    const now = offsetAfter({ offset, speed }, end, time)
    if (now.isOver) return { offset: Math.round(now.offset), time }
  }
}

test('past an end, the content moves half as far as the finger', () => {
  expect([40, -500, -1040].map(finger => offsetUnderFinger(finger, end))).toEqual([20, -500, -1020])
  expect([20, -500, -1020].map(offset => fingerForOffset(offset, end))).toEqual([40, -500, -1040])
})

describe('released content', () => {
  test('loses 0.2 % of its speed per millisecond', () => {
    const distance = offsetAfter({ offset: -100, speed: -0.5 }, end, 100).offset + 100
    let expected = 0
    // Adds up the speed at the middle of each ms, about -45.3 px in all, independently of the
    // closed formula under test.
    for (let time = 0; time < 100; time++) expected -= 0.5 * 0.998 ** (time + 0.5)
    expect(distance).toBeCloseTo(expected, 3)
  })

  // Times are upper limits: a return takes 300 ms, which frames first notice at 304. The last row
  // glides down to 0.01 px per ms: 10 - 0.49 / 0.002002 ≈ -235.
  test.each([
    // what                           offset speed  comes to rest at, before
    ['without speed', -500, 0, -500, 0],
    ['thrown past the end', -900, -3, -1000, 400],
    ['pulled past the end', -1100, 0, -1000, 320],
    ['pulled and thrown further out', 80, 1, 0, 320],
    ['thrown back inside', 10, -0.5, -235, 2100],
  ])('stops at the right place in time: %s', (_what, offset, speed, restingOffset, time) => {
    const resting = rest(offset, speed)
    expect(resting.offset).toBe(restingOffset)
    expect(resting.time).toBeLessThanOrEqual(time)
  })

  test('never jumps', () => {
    for (const [offset, speed] of [
      [-900, -3],
      [-100, 4],
      [60, -2],
      [60, 2],
    ] as const) {
      let last: number = offset
      for (let time = 1; time < 3000; time++) {
        const { offset: now } = offsetAfter({ offset, speed }, end, time)
        // The fastest start is 4 px per ms, so 5 px leaves room for motion but not for a break
        // where a glide turns into a return.
        expect(Math.abs(now - last)).toBeLessThan(5)
        last = now
      }
    }
  })
})

test('the release speed is measured over the last moments only', () => {
  const samples = [0, 100, 110, 120, 130].map((time, i) => ({ time: time * 10, x: 0, y: -i * 100 }))
  // Only the samples at 1200 and 1300 ms count: -100 px / 100 ms.
  expect(releaseSpeed(samples)).toEqual({ x: 0, y: -1 })
  // After 200 ms of rest, the new sample is alone in the period, which gives 0.
  expect(releaseSpeed([...samples, { time: 1500, x: 0, y: -400 }])).toEqual({ x: 0, y: 0 })
})
