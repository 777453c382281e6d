import { hitDistances } from '../../../common/drawing/geometry/hit-distances'
import { millimetresPerPixel } from '../../../common/base/constants/units'
import type { TimeRuler } from './time-ruler'

/** Times of an effect since its click, in ms. */
export interface BarTimes {
  /** Earliest possible start, at which the effect has no delay. */
  readonly earliest: number
  readonly start: number
  /** Duration of one pass. */
  readonly length: number
  /** Number of passes in thousandths, or a value of `RepeatUntil`. */
  readonly repeat: number
}

/**
 * The dragged part of a bar: an edge, the border after pass `index`, or the middle at `offset` px from the bar's start.
 */
export type BarHandle =
  | { readonly type: 'left' | 'right' }
  | { readonly type: 'partition'; readonly index: number }
  | { readonly type: 'center'; readonly offset: number }

/** Width, in px, of the arrow that marks an effect without an end. */
export const endMarkWidth = 6
/** Shortest duration of a pass, in ms. */
const shortest = 10
/** Smallest repeat count, in thousandths of a pass. */
const fewest = 10
const once = 1000
/** Distance, in px, on both sides of an edge at which a press still hits it. */
const reach = hitDistances.outline / millimetresPerPixel / 2

export const isEndless = ({ repeat }: BarTimes): boolean => repeat < 0

/** Returns the edges of a bar, in px of the ruler. A bar without an end reaches to the right edge of the ruler. */
export function edgesOf(times: BarTimes, ruler: TimeRuler): { readonly left: number; readonly right: number } {
  const left = ruler.placeOf(times.start)
  const length = ruler.toPixels((times.length * times.repeat) / once)
  return { left, right: isEndless(times) ? ruler.width : left + Math.max(length, ruler.toPixels(shortest)) }
}

export function hitTestEffectBar(times: BarTimes, ruler: TimeRuler, x: number): BarHandle | undefined {
  if (x < 0 || x > ruler.width) return undefined
  const { left, right } = edgesOf(times, ruler)
  if (times.length > 0) {
    if (Math.abs(x - left) <= reach) return { type: 'left' }
    const markBegin = isEndless(times) ? right - endMarkWidth : right
    if (x >= markBegin - reach && x <= right + reach) return { type: 'right' }
    const pass = ruler.toPixels(times.length)
    const nearest = Math.round((x - left) / pass)
    const isInside = nearest > 0 && (isEndless(times) || nearest < times.repeat / once)
    if (isInside && Math.abs(x - left - nearest * pass) <= reach) return { type: 'partition', index: nearest }
  }
  return x > left && x < right ? { type: 'center', offset: x - left } : undefined
}

/**
 * Returns the times of a bar while it is dragged. `before` are its times when the drag began, `change` is the dragged
 * distance in ms, and `seen` is the time at which an endless bar seems to end.
 */
export function dragEffectBar(before: BarTimes, handle: BarHandle, change: number, seen = 0): BarTimes {
  const { earliest, start, length, repeat } = before
  const count = isEndless(before) ? 1 : repeat / once
  if (handle.type === 'center') return { ...before, start: Math.max(start + change, earliest) }
  if (handle.type === 'partition') return { ...before, length: Math.max(shortest, length + change / handle.index) }
  if (handle.type === 'right') {
    if (!isEndless(before)) return { ...before, length: Math.max(shortest, length + change / count) }
    // Dragging the end of an endless bar gives it a repeat count.
    const passes = (Math.max(seen - start, length) / length) * once
    return { ...before, repeat: Math.max(passes + change / (length / once), fewest) }
  }
  if (isEndless(before)) return { ...before, start: Math.max(start + change, earliest) }
  const longest = (start - earliest) / count + length
  return {
    ...before,
    length: Math.min(Math.max(length - change / count, shortest), longest),
    start: Math.min(Math.max(start + change, earliest), start + (length - shortest) * count),
  }
}

/** Whether two bars differ so little that no change was intended. */
export function isSameBar(one: BarTimes, other: BarTimes): boolean {
  const isNear = (a: number, b: number): boolean => Math.abs(a - b) < 1
  return isNear(one.start, other.start) && isNear(one.length, other.length) && isNear(one.repeat, other.repeat)
}
