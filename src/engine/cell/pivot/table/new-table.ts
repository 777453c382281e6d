import { objectRegistry } from '../../../common/base/object-registry'
import { translate } from '../../../common/base/translate'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { allPivotTables } from '../pivot-store'
import { withDefaults } from './own-kinds'
import { PivotField } from './pivot-field'
import { PivotLocation, PivotTable, PivotTableStyleInfo } from './pivot-table'

/** Returns the number that identifies a cache in files: that of its pivot tables, or the next free one. */
export function cacheNumber(workbook: Workbook, cacheId: string | undefined): number {
  const tables = allPivotTables(workbook).map(({ table }) => table)
  const known = tables.find(({ cache }) => cache === cacheId)
  return known?.cacheId ?? Math.max(0, ...tables.map(table => table.cacheId ?? 0)) + 1
}

/** Returns a name that no other pivot table of the workbook has. */
export function nextPivotTableName({ workbook }: Worksheet): string {
  const usedNames = new Set(allPivotTables(workbook).map(({ table }) => table.name?.toUpperCase()))
  for (;;) {
    const name = workbook.dependencyGraph.nextPivotTableName()
    if (!usedNames.has(name.toUpperCase())) return name
  }
}

/**
 * Creates a pivot table without fields. It isn't on the sheet until the `PivotDraft` that is made from it is committed.
 */
export function newPivotTable(
  sheet: Worksheet,
  name: string,
  cache: Readonly<PivotCacheDefinition>,
  ref: CellRectangle,
): PivotTable {
  return withDefaults(PivotTable, {
    id: objectRegistry.newId(),
    cache: cache.id,
    name,
    cacheId: cacheNumber(sheet.workbook, cache.id),
    applyNumberFormats: false,
    applyBorderFormats: false,
    applyFontFormats: false,
    applyPatternFormats: false,
    applyAlignmentFormats: false,
    applyWidthHeightFormats: true,
    dataCaption: translate('Values'),
    itemPrintTitles: true,
    useAutoFormatting: true,
    updatedVersion: 4,
    createdVersion: 4,
    minRefreshableVersion: 3,
    indent: 0,
    outline: true,
    outlineData: true,
    multipleFieldFilters: false,
    // With the default `showAll`, each field would also list items without data.
    pivotFields: (cache.cacheFields ?? []).map(() => withDefaults(PivotField, { showAll: false })),
    location: withDefaults(PivotLocation, { ref, firstHeaderRow: 0, firstDataRow: 1, firstDataCol: 0 }),
    pivotTableStyleInfo: new PivotTableStyleInfo({
      name: sheet.workbook.tableStyles.defaultPivotStyle,
      showRowHeaders: true,
      showColHeaders: true,
      showRowStripes: false,
      showColStripes: false,
      showLastColumn: true,
    }),
  })
}
