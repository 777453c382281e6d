import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { FormulaCache } from '../calculation/formula-caches'
import type { Reference } from '../function-arguments'

interface Entry {
  readonly range: CellRectangle
  readonly forget: () => void
}

/** Registers the ranges that cached data depends on, so that changed cells drop only the entries that read them. */
export class RangeRegistry implements FormulaCache {
  private readonly sheets = new Map<string, RangeIndex2D<Entry>>()

  /** Registers a range, and calls `forget` when one of its cells changes. Returns a function that removes the entry. */
  add(sheetId: string, range: CellRectangle, forget: () => void): () => void {
    const index = this.sheets.get(sheetId) ?? new RangeIndex2D<Entry>()
    this.sheets.set(sheetId, index)
    const entry = { range, forget }
    index.insert(range, entry)
    return () => void index.remove(range, entry)
  }

  drop(sheetId: string, cells: CellRectangle): void {
    const index = this.sheets.get(sheetId)
    if (!index) return
    for (const { data } of index.searchRecords(cells)) {
      index.remove(data.range, data)
      data.forget()
    }
  }

  hasSheet(sheetId: string): boolean {
    return this.sheets.has(sheetId)
  }

  clear(): void {
    this.sheets.clear()
  }
}

export function rangeKey({ sheet, range }: Reference): string {
  return `${sheet.id}!${range.c1},${range.r1},${range.c2},${range.r2}`
}
