import { onResetEngine } from '../../../common/base/reset-engine'
import type { RunList } from './format-runs'

/** Runs that a format has returned, by number. */
export type ShownValues = Map<number, RunList>

/**
 * Largest number of cached results of all formats together. It is more than the cells on a screen. Much larger maps
 * cost more time than they save, and a sheet can have a million different numbers.
 */
const maxResults = 4000
let resultCount = 0
const filled = new Set<ShownValues>()

/** Caches a result. If there are too many, the results of all formats are removed. */
export function keepResult(results: ShownValues, value: number, runs: RunList): void {
  if (resultCount === maxResults) forgetResults()
  if (results.size === 0) filled.add(results)
  results.set(value, runs)
  resultCount++
}

function forgetResults(): void {
  for (const results of filled) results.clear()
  filled.clear()
  resultCount = 0
}

onResetEngine(forgetResults)
