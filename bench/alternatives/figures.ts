/** Results of one round of measuring. Times are in ms, and memory is in MB. */
export type Figures = Readonly<Record<string, number>>

/** Returns the processor time that a step takes in its thread, in ms. Other work on the machine hardly changes it. */
export function timeOf(step: () => void): number {
  const before = process.threadCpuUsage()
  step()
  const { user, system } = process.threadCpuUsage(before)
  return (user + system) / 1000
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN
}

/** Does the same work everywhere, which shows the speed of a machine. This function also runs in pages. */
export function fixedWork(): void {
  let seed = 1
  const numbers = Array.from({ length: 1_000_000 }, () => (seed = (seed * 48_271) % 2_147_483_647))
  numbers.sort((a, b) => a - b)
}

/** Returns the used memory without garbage, in MB. Node must run with `--expose-gc`. */
export function usedMemory(): number {
  global.gc?.()
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  return (heapUsed + arrayBuffers) / 1e6
}

// Contents of the compared sheets: two numbers and a formula in each row, or a chain of formulas

export const rowCount = 100_000
export const formulaOf = (row: number): string => `=A${row + 1}*2+B${row + 1}`
export const chainOf = (row: number): string => (row === 0 ? '1' : `=A${row}+1`)
