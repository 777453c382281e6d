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
 * Copies of a pivot table and its cache that an edit can change before they are committed. An edit that is refused just
 * drops its draft.
 *
 * The copies share their nested records with other tables, so these must not be changed. To change a field, replace the
 * whole list of fields.
 */
export class PivotDraft {
  readonly workbook: Workbook
  readonly sheet: Worksheet
  table: PivotTable
  cache: PivotCacheDefinition
  private readonly tableBefore: Readonly<PivotTable> | undefined

  /** Creates a draft for a new table on a new or existing cache. To edit an existing table, use `open`. */
  constructor(sheet: Worksheet, table: Readonly<PivotTable>, cache: Readonly<PivotCacheDefinition>) {
    this.sheet = sheet
    this.workbook = sheet.workbook
    this.tableBefore = findPivotTable(sheet, table.id)
    this.table = table.copy()
    this.cache = cache.copy()
  }

  /**
   * Opens a draft of an existing table. Returns undefined if there is no such table, or if its definition or its cache
   * is damaged.
   */
  static open(sheet: Worksheet, tableId: string | undefined): PivotDraft | undefined {
    const table = findPivotTable(sheet, tableId)
    const cache = findPivotCache(sheet.workbook, table?.cache)
    return table && cache && areFieldsSound(table, cache) ? new PivotDraft(sheet, table, cache) : undefined
  }

  /** Gives the table its own copy of the cache, unless no other table uses the cache. */
  separateCache(): void {
    const { workbook, table, cache } = this
    if (!allPivotTables(workbook).some(other => other.table.id !== table.id && other.table.cache === cache.id)) return
    cache.id = objectRegistry.newId()
    // Slicers stay connected to the old cache.
    if (cache.extension) cache.extension = Object.assign(cache.extension.copy(), { pivotCacheId: undefined })
    table.cache = cache.id
    table.cacheId = cacheNumber(workbook, cache.id)
  }

  /** Replaces the table and its cache in the workbook with the changed copies, as one undoable action. */
  commit(): void {
    const { workbook, sheet, table, cache, tableBefore } = this
    // Another draft may have added the same cache already.
    const cacheBefore = findPivotCache(workbook, cache.id)
    const [oldName, name] = [tableBefore?.name, table.name]
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      if (!cacheBefore?.isEqual(cache)) replacePivotCache(workbook, cacheBefore, cache.copy().share())
      if (!tableBefore?.isEqual(table)) replacePivotTable(sheet, tableBefore, table.copy().share())
      if (oldName !== undefined && name !== undefined && oldName !== name) pivotSlicers.renamed(sheet, oldName, name)
    })
  }
}
