// Caches of functions that look up values in large areas. The recalculation clears what is out of date.

import { onResetEngine } from '../../../common/base/reset-engine'
import { CellRectangle } from '../../model/cell-rectangle'

export interface FormulaCache {
  clear(): void
  /** Removes everything that was read from these cells. */
  drop(sheetId: string, cells: CellRectangle): void
  /** Whether anything from the sheet is cached. */
  hasSheet(sheetId: string): boolean
}

const caches: FormulaCache[] = []

export function registerFormulaCache(cache: FormulaCache): void {
  caches.push(cache)
}

export function clearFormulaCaches(): void {
  for (const cache of caches) cache.clear()
}
// The sheets of the next document can have the same ids.
onResetEngine(clearFormulaCaches)

export function dropFromFormulaCaches(sheetId: string, cells: readonly CellRectangle[]): void {
  for (const cache of caches) {
    if (cache.hasSheet(sheetId)) for (const range of cells) cache.drop(sheetId, range)
  }
}

export function dropCellFromFormulaCaches(sheetId: string, row: number, column: number): void {
  if (caches.some(cache => cache.hasSheet(sheetId))) dropFromFormulaCaches(sheetId, [new CellRectangle(column, row)])
}
