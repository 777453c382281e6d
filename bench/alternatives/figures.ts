/** What one round of measuring has found: times in ms, memory in MB. */
export type Figures = Readonly<Record<string, number>>

/** What the step takes of its thread, in ms: other work on the machine hardly counts. */
export function timeOf(step: () => void): number {
  const before = process.threadCpuUsage()
  step()
  const { user, system } = process.threadCpuUsage(before)
  return (user + system) / 1000
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN
}

/** The same work everywhere, by which the speed of a machine is told. It runs in pages too. */
export function fixedWork(): void {
  let seed = 1
  const numbers = Array.from({ length: 1_000_000 }, () => (seed = (seed * 48_271) % 2_147_483_647))
  numbers.sort((a, b) => a - b)
}

/** In MB, without garbage. Node has to run with `--expose-gc`. */
export function usedMemory(): number {
  global.gc?.()
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  return (heapUsed + arrayBuffers) / 1e6
}

// The sheet that both sides build: two numbers and a formula in each row, and a chain of formulas

export const rowCount = 100_000
export const formulaOf = (row: number): string => `=A${row + 1}*2+B${row + 1}`
export const chainOf = (row: number): string => (row === 0 ? '1' : `=A${row}+1`)
