/** Position and values of the page fields above a pivot table. */
import { CellValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { pageCounts } from './page-cells'
import { DataConsolidateFunction, pivotCaptions } from './pivot-codes'
import type { PivotPageField, PivotTable } from './pivot-table'

/**
 * Updates the numbers of page field rows and columns. Call it after page fields or their arrangement have changed. For
 * their cells, see `pageFieldCells`.
 */
export function placePageFields(table: PivotTable): void {
  const { location } = table
  if (!location) return
  const { rows, columns } = pageCounts(table)
  if (location.rowPageCount === rows && location.colPageCount === columns) return
  table.location = Object.assign(location.copy(), { rowPageCount: rows, colPageCount: columns })
}

/**
 * Returns the position of the only item that a page field shows, or undefined if it shows several or is filtered by
 * labels.
 */
export function onlyPageItem(table: Readonly<PivotTable>, { fld, item }: Readonly<PivotPageField>): number | undefined {
  if (item !== undefined) return item
  const { items = [], multipleItemSelectionAllowed } = table.pivotFields?.[fld ?? -1] ?? {}
  // In files, items can be hidden even if the field doesn't allow several.
  const isMultiple = multipleItemSelectionAllowed || items.some(({ h }) => h)
  if (!isMultiple || isFilteredByLabels(table, fld)) return undefined
  const visible = items.flatMap(({ t, h }, index) => (t === DataConsolidateFunction.data && !h ? index : []))
  return visible.length === 1 ? visible[0] : undefined
}

/** Whether a filter by labels applies to a page field. Filters by values have no effect on page fields. */
const isFilteredByLabels = ({ filters = [] }: Readonly<PivotTable>, field: number | undefined): boolean =>
  filters.some(({ fld, iMeasureFld }) => fld === field && iMeasureFld === undefined)

/** Returns the value that is shown next to the name of a page field. */
export function pivotPageFieldValue(
  { table, cache }: Pick<PivotDraft, 'table' | 'cache'>,
  position: number,
): CellValue {
  const page = table.pageFields?.[position]
  const { fld = -1 } = page ?? {}
  const { items = [] } = table.pivotFields?.[fld] ?? {}
  const only = page && onlyPageItem(table, page)
  if (only !== undefined) {
    const { n, x } = items[only] ?? {}
    if (n !== undefined) return CellValue.text(n)
    const value = x === undefined ? undefined : cache.cacheFields?.[fld]?.items?.get(x)
    return value?.toCellValue() ?? CellValue.text('')
  }
  const areSeveral = isFilteredByLabels(table, fld) || items.some(({ h }) => h)
  return CellValue.text(areSeveral ? pivotCaptions.multiple() : pivotCaptions.all())
}
