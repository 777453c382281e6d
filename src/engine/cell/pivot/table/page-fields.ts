/** Position and values of the page fields above a pivot table. */
import { CellValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { pageCounts } from './page-cells'
import { DataConsolidateFunction, pivotCaptions } from './pivot-codes'
import type { PivotTable } from './pivot-table'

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

/** Returns the value that is shown next to the name of a page field. */
export function pivotPageFieldValue(
  { table, cache }: Pick<PivotDraft, 'table' | 'cache'>,
  position: number,
): CellValue {
  const { fld = -1, item: chosen } = table.pageFields?.[position] ?? {}
  const field = table.pivotFields?.[fld]
  const { items = [] } = field ?? {}
  const valueOf = (place: number): CellValue => {
    const { n, x } = items[place] ?? {}
    if (n !== undefined) return CellValue.text(n)
    const value = x === undefined ? undefined : cache.cacheFields?.[fld]?.items?.get(x)
    return value?.toCellValue() ?? CellValue.text('')
  }
  if (chosen !== undefined) return valueOf(chosen)
  // Filters by values have no effect on page fields.
  const isFilteredByLabels = table.filters?.some(filter => filter.fld === fld && filter.iMeasureFld === undefined)
  if (isFilteredByLabels) return CellValue.text(pivotCaptions.multiple())
  // In files, items can be hidden even if the field doesn't allow several.
  const isMultiple = field?.multipleItemSelectionAllowed || items.some(({ h }) => h)
  if (!isMultiple) return CellValue.text(pivotCaptions.all())
  const listed = items.flatMap(({ t }, place) => (t === DataConsolidateFunction.data ? [place] : []))
  const visible = listed.filter(place => !items[place]!.h)
  if (visible.length === 1) return valueOf(visible[0]!)
  return CellValue.text(visible.length === listed.length ? pivotCaptions.all() : pivotCaptions.multiple())
}
