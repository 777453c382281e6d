/*
 * Feeds wheel events and options to normalizeWheelDelta and compares the distances that come back,
 * row by row.
 */
import { expect, test } from 'vitest'
import { type WheelInput, type WheelOptions, normalizeWheelDelta } from './wheel-delta'

/**
 * At 45 units a notch, the x delta of 120 gives -45 and the y delta of -30 gives 11.25, cut to 11.
 */
const slanted = { wheelDeltaX: 120, wheelDeltaY: -30 }

test.each<[WheelInput, WheelOptions, number, number]>([
  [{ wheelDelta: -120 }, {}, 0, 45],
  [{ detail: 3 }, {}, 0, 45],
  [{}, { horizontal: true }, 0, 0],
  [{ wheelDelta: Number.NaN, wheelDeltaY: Number.NaN }, { bothAxes: true }, 0, 0],
  [slanted, {}, 0, 11],
  [slanted, { horizontal: true }, -45, 0],
  [slanted, { horizontal: true, dominantAxis: true }, -45, 0],
  [slanted, { horizontal: true, bothAxes: true }, -45, 11],
  [{ wheelDeltaX: 60, wheelDeltaY: -120 }, { horizontal: true, dominantAxis: true }, 0, 45],
  [{ wheelDeltaX: 60, wheelDeltaY: -120 }, { horizontal: true }, -22, 0],
  [{ wheelDelta: -120, axis: 1, HORIZONTAL_AXIS: 1 }, { horizontal: true }, 45, 0],
])('the event %j, with the options %j, scrolls by x = %d and y = %d', (event, options, x, y) => {
  // toEqual tells -0 from 0, so a result of -0 would fail here.
  expect(normalizeWheelDelta(event, options)).toEqual({ x, y })
})
