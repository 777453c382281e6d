import { onResetEngine } from '../../../common/base/reset-engine'
import type { RunList } from './format-runs'

/** What a format showed, by number. */
export type ShownValues = Map<number, RunList>

/**
 * Of all formats together: more than the cells on a screen. Much larger maps cost more time than they save, and a sheet may
 * have a million different numbers.
 */
const maxResults = 4000
let resultCount = 0
const filled = new Set<ShownValues>()

/** Remembers a result. When there are too many, all formats forget theirs. */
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
