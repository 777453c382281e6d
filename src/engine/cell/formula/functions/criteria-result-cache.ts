import { registerFormulaCache, type FormulaCache } from '../calculation/formula-caches'
import type { Reference } from '../function-arguments'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { ValueOperand } from '../value-operands'
import type { CriteriaSelection } from './criteria-selection'
import { rangeKey, RangeRegistry } from './range-registry'

export interface CriteriaEntry {
  /** Cells that meet this criterion and the ones before it in the call. Undefined if they haven't been selected yet. */
  result: CriteriaSelection | undefined
  readonly next: Map<string, CriteriaEntry>
}

/** Once this many positions have been cached, no more selections are cached until the cache is cleared. */
const maximumPositions = 4_000_000

/**
 * Caches the cells that criteria select, so that functions with the same criteria share them. The entries form a tree:
 * the entry of a call's second criterion is in the `next` map of the first one, and so on.
 */
class CriteriaResultCache implements FormulaCache {
  private entries = new Map<string, CriteriaEntry>()
  private readonly ranges = new RangeRegistry()
  private positionCount = 0

  getEntry(range: Reference, criterion: ValueOperand, parent?: CriteriaEntry): CriteriaEntry {
    const { sheet } = range
    const isKept = sheet.workbook.dependencyGraph.readsFinalValues && this.positionCount < maximumPositions
    if (!isKept) return { result: undefined, next: new Map() }
    const key = `${criterion.type}:${String(criterion.value)}\n${rangeKey(range)}`
    const entries = parent?.next ?? this.entries
    let entry = entries.get(key)
    if (!entry) {
      entry = { result: undefined, next: new Map() }
      entries.set(key, entry)
      this.ranges.add(sheet.id, range.range, () => entries.delete(key))
    }
    return entry
  }

  /**
   * Returns the entry's result, or calls `select` if there is none. Its result is not cached while a circular reference
   * can still change it.
   */
  getResult(entry: CriteriaEntry, { sheet }: Reference, select: () => CriteriaSelection): CriteriaSelection {
    if (entry.result) return entry.result
    const result = select()
    if (sheet.workbook.dependencyGraph.readsFinalValues) {
      entry.result = result
      this.positionCount += result.positions.length
    }
    return result
  }

  drop(sheetId: string, cells: CellRectangle): void {
    this.ranges.drop(sheetId, cells)
  }

  hasSheet(sheetId: string): boolean {
    return this.ranges.hasSheet(sheetId)
  }

  clear(): void {
    this.entries = new Map()
    this.ranges.clear()
    this.positionCount = 0
  }
}

export const criteriaResults = new CriteriaResultCache()
registerFormulaCache(criteriaResults)
