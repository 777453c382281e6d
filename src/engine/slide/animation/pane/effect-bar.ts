import { hitDistances } from '../../../common/drawing/geometry/hit-distances'
import { millimetresPerPixel } from '../../../common/base/constants/units'
import type { TimeRuler } from './time-ruler'

/** When an effect runs, counted from its click. Times are in ms. */
export interface BarTimes {
  /** No delay could be shorter. */
  readonly earliest: number
  readonly start: number
  /** One pass. */
  readonly length: number
  /** In thousandths, or a value of `RepeatUntil`. */
  readonly repeat: number
}

/** What of a bar is dragged. The border of a repetition has its number, the middle the distance from the bar's start. */
export type BarHandle =
  | { readonly type: 'left' | 'right' }
  | { readonly type: 'partition'; readonly index: number }
  | { readonly type: 'center'; readonly offset: number }

/** Shows that an effect goes on. */
export const endMarkWidth = 6
const shortest = 10
/** In thousandths of a pass. */
const fewest = 10
const once = 1000
/** In pixels, on both sides of an edge. */
const reach = hitDistances.outline / millimetresPerPixel / 2

export const isEndless = ({ repeat }: BarTimes): boolean => repeat < 0

/** In pixels of the ruler. `end` is its right edge. */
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

/** `before` is the bar when the drag began, `change` how far it has come, in ms. `seen`: where an endless bar seems to end. */
export function dragEffectBar(before: BarTimes, handle: BarHandle, change: number, seen = 0): BarTimes {
  const { earliest, start, length, repeat } = before
  const count = isEndless(before) ? 1 : repeat / once
  if (handle.type === 'center') return { ...before, start: Math.max(start + change, earliest) }
  if (handle.type === 'partition') return { ...before, length: Math.max(shortest, length + change / handle.index) }
  if (handle.type === 'right') {
    if (!isEndless(before)) return { ...before, length: Math.max(shortest, length + change / count) }
    // Whoever pulls at its end says how often it runs.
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

/** A change that nobody has meant. */
export function isSameBar(one: BarTimes, other: BarTimes): boolean {
  const isNear = (a: number, b: number): boolean => Math.abs(a - b) < 1
  return isNear(one.start, other.start) && isNear(one.length, other.length) && isNear(one.repeat, other.repeat)
}
