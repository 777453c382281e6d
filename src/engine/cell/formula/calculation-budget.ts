/**
 * Limits the time that a formula spends on arrays. A short formula can ask for more elements than any device can
 * calculate, and the page would never react again.
 */
import { platform } from '../../common/base/platform'
import { ErrorValue } from './error-value'

/** Longest time for the arrays of one formula, in ms. */
export const longestCalculation = 2000

/** Result of a formula that was stopped because it took too long. No other error is this object. */
export const unfinished = new ErrorValue('num')

class OutOfTime extends Error {}

/** A running calculation. Its time begins with its first array, so that formulas without arrays need no clock. */
interface Budget {
  /** Time for the calculation, in ms. */
  readonly time: number
  /** Time at which the calculation is stopped, as returned by `platform.elapsed`. */
  end: number | undefined
}

let running: Budget | undefined
/** Time for the next calculation that begins, in ms. */
let nextTime = longestCalculation
let stepCount = 0

/**
 * Runs a calculation, and returns `whenStopped` if it takes too long. A calculation inside another one uses the time of
 * the outer one, and is stopped together with it.
 */
export function withBudget<Result>(calculate: () => Result, whenStopped: Result): Result {
  if (running) return calculate()
  running = { time: nextTime, end: undefined }
  try {
    return calculate()
  } catch (error) {
    if (error instanceof OutOfTime) return whenStopped
    throw error
  } finally {
    running = undefined
  }
}

/**
 * Runs calculations that get a time of their own, in ms, and not that of the running one. Afterwards the running one
 * continues with the time that it had left.
 */
export function withOwnTime<Result>(time: number, calculate: () => Result): Result {
  const outer = running
  const timeBefore = nextTime
  const start = outer?.end === undefined ? 0 : platform.elapsed()
  running = undefined
  nextTime = time
  try {
    return calculate()
  } finally {
    running = outer
    nextTime = timeBefore
    if (outer?.end !== undefined) outer.end += platform.elapsed() - start
  }
}

/** Stops the running calculation, because it can't be finished. */
export function stopCalculation(): never {
  throw new OutOfTime()
}

/** Stops the running calculation if its time is over. Call this before each step that can take long. */
export function checkTime(): void {
  if (!running) return
  const now = platform.elapsed()
  running.end ??= now + running.time
  if (now > running.end) stopCalculation()
}

/** Does the same as `checkTime`, but looks at the clock only now and then. Call this for each element of an array. */
export function countStep(): void {
  stepCount = (stepCount + 1) & 0xff
  if (stepCount === 0) checkTime()
}
