import type { CellRectangle } from '../../model/cell-rectangle'
import { type FormulaCache, registerFormulaCache } from '../calculation/formula-caches'
import type { Reference } from '../function-arguments'
import { rangeKey, RangeRegistry } from './range-registry'

/**
 * Caches data that is calculated from the values of ranges, until one of their cells changes. If an area covers several
 * sheets, only the first sheet is considered.
 */
export class RangeCache<Value extends object> implements FormulaCache {
  private readonly values = new Map<string, Value>()
  private readonly ranges = new RangeRegistry()

  constructor() {
    registerFormulaCache(this)
  }

  get(area: Reference, make: () => Value): Value {
    const { sheet, range } = area
    const { dependencyGraph } = sheet.workbook
    if (!dependencyGraph.readsFinalValues) return make()
    const key = rangeKey(area)
    const known = this.values.get(key)
    if (known) return known
    const value = make()
    // Reading the cells may have calculated some of them in a circular reference, so the value may not be final.
    if (dependencyGraph.readsFinalValues && !this.values.has(key)) {
      this.values.set(key, value)
      this.ranges.add(sheet.id, range, () => this.values.delete(key))
    }
    return value
  }

  drop(sheetId: string, cells: CellRectangle): void {
    this.ranges.drop(sheetId, cells)
  }

  hasSheet(sheetId: string): boolean {
    return this.ranges.hasSheet(sheetId)
  }

  clear(): void {
    this.values.clear()
    this.ranges.clear()
  }
}
