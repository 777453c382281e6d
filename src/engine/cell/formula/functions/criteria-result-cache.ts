import { registerFormulaCache, type FormulaCache } from '../calculation/formula-caches'
import type { Reference } from '../function-arguments'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { ValueOperand } from '../value-operands'
import type { CriteriaSelection } from './criteria-selection'
import { rangeKey, RangeRegistry } from './range-registry'

export interface CriteriaEntry {
  /** The cells that meet this criterion and those of the entries above. */
  result: CriteriaSelection | undefined
  readonly next: Map<string, CriteriaEntry>
}

/** Selections with more positions than this altogether are not kept. */
const maximumPositions = 4_000_000

/**
 * What criteria have selected, so that sums over the same criteria share it. The next criterion of a call has its entry
 * below that of the criterion in front.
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

  /** The entry's result, which is kept unless a circle of formulas can still change it. */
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
