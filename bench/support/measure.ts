/** Returns the duration of a call, in ms. */
export function time(step: () => unknown): number {
  const start = performance.now()
  step()
  return performance.now() - start
}

/**
 * Returns the median duration of several calls, in ms, because fonts and the garbage collector disturb single ones.
 * `step` gets the index of the call.
 */
export function medianTime(step: (call: number) => unknown, count = 100): number {
  const times = Array.from({ length: count }, (_, call) => time(() => step(call)))
  return times.sort((a, b) => a - b)[count >> 1]!
}

/** Prints the median duration of several calls, and returns it in ms. `step` gets the index of the call. */
export function measure(what: string, step: (call: number) => unknown, count?: number): number {
  const median = medianTime(step, count)
  print(what, median)
  return median
}

/** Prints the duration of a call that can't be repeated, because it changes what it works on. */
export function measureOnce(what: string, step: () => unknown): void {
  print(what, time(step))
}

function print(what: string, milliseconds: number): void {
  console.log(`${what.padEnd(62)} ${milliseconds.toFixed(3).padStart(9)} ms`)
}
