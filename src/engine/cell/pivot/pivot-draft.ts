import { objectRegistry } from '../../common/base/object-registry'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import { PivotCacheDefinition } from './cache/pivot-cache'
import { allPivotTables, findPivotCache, findPivotTable, replacePivotCache, replacePivotTable } from './pivot-store'
import { pivotSlicers } from './slicer-seam'
import { cacheNumber } from './table/new-table'
import { areFieldsSound } from './table/sound-fields'
import type { PivotTable } from './table/pivot-table'

/**
 * A pivot table and its cache while an edit changes them: both are copies. What they hold is still shared, and never changes, as that
 * of other records: to change a field of the table, put another list of fields in it. Who refuses an edit forgets the draft.
 */
export class PivotDraft {
  readonly workbook: Workbook
  readonly sheet: Worksheet
  table: PivotTable
  cache: PivotCacheDefinition
  private readonly tableBefore: Readonly<PivotTable> | undefined

  /** For a new table, on a new cache or one that stands in the workbook. Others come from `open`. */
  constructor(sheet: Worksheet, table: Readonly<PivotTable>, cache: Readonly<PivotCacheDefinition>) {
    this.sheet = sheet
    this.workbook = sheet.workbook
    this.tableBefore = findPivotTable(sheet, table.id)
    this.table = table.copy()
    this.cache = cache.copy()
  }

  /** Undefined when there is no such table, or when what the file says of it, or of its cache, is damaged. */
  static open(sheet: Worksheet, tableId: string | undefined): PivotDraft | undefined {
    const table = findPivotTable(sheet, tableId)
    const cache = findPivotCache(sheet.workbook, table?.cache)
    return table && cache && areFieldsSound(table, cache) ? new PivotDraft(sheet, table, cache) : undefined
  }

  /** From now on the table has its cache for itself: a copy with the same columns, unless no other table has it anyway. */
  separateCache(): void {
    const { workbook, table, cache } = this
    if (!allPivotTables(workbook).some(other => other.table.id !== table.id && other.table.cache === cache.id)) return
    cache.id = objectRegistry.newId()
    // Slicers stay with the others.
    if (cache.extension) cache.extension = Object.assign(cache.extension.copy(), { pivotCacheId: undefined })
    table.cache = cache.id
    table.cacheId = cacheNumber(workbook, cache.id)
  }

  /** Table and cache take their places again, as one action, as far as they have changed. */
  commit(): void {
    const { workbook, sheet, table, cache, tableBefore } = this
    // Another draft may have brought the same cache already.
    const cacheBefore = findPivotCache(workbook, cache.id)
    const [oldName, name] = [tableBefore?.name, table.name]
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      if (!cacheBefore?.isEqual(cache)) replacePivotCache(workbook, cacheBefore, cache.copy().share())
      if (!tableBefore?.isEqual(table)) replacePivotTable(sheet, tableBefore, table.copy().share())
      if (oldName !== undefined && name !== undefined && oldName !== name) pivotSlicers.renamed(sheet, oldName, name)
    })
  }
}
