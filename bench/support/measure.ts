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
  print(what, median, 'ms')
  return median
}

/** Prints the median duration of several calls after a first one, and returns the last result of `step`. */
export function measureResult<Result>(what: string, step: () => Result, count = 7): Result {
  let result = step()
  measure(what, () => (result = step()), count)
  return result
}

/** Prints the duration of a call that can't be repeated, because it changes what it works on. Returns its result. */
export function measureOnce<Result>(what: string, step: () => Result): Result {
  const start = performance.now()
  const result = step()
  print(what, performance.now() - start, 'ms')
  return result
}

/** Prints how many million things, such as cells, the second call of `step` handles in a second. */
export function measureRate(what: string, count: number, step: () => unknown): void {
  step()
  const milliseconds = time(step)
  const rate = count / milliseconds / 1000
  console.log(
    `${what.padEnd(48)} ${milliseconds.toFixed(0).padStart(6)} ms ${rate.toFixed(2).padStart(8)} million a second`,
  )
}

/** Prints the duration of the second call of `step`, and the one that is wanted, in ms. */
export function compareWithLimit(what: string, limit: number, step: () => unknown): void {
  step()
  console.log(`${what.padEnd(60)} ${time(step).toFixed(0).padStart(6)} ms (wanted ${limit})`)
}

export function print(what: string, value: number, unit: string): void {
  console.log(what.padEnd(62), `${value.toFixed(3).padStart(9)} ${unit}`)
}
