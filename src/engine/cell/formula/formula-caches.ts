// Functions that look things up in large areas remember what they found there. The recalculation tells them when that is out
// of date.

import type { CellRectangle } from '../model/cell-rectangle'

export interface FormulaCache {
  clear(): void
  /** Forgets what was read in these cells. */
  drop(sheetId: string, cells: CellRectangle): void
}

const caches: FormulaCache[] = []

export function registerFormulaCache(cache: FormulaCache): void {
  caches.push(cache)
}

export function clearFormulaCaches(): void {
  for (const cache of caches) cache.clear()
}

export function dropFromFormulaCaches(sheetId: string, cells: readonly CellRectangle[]): void {
  for (const cache of caches) for (const range of cells) cache.drop(sheetId, range)
}
