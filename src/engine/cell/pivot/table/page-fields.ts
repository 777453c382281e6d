/** Filters above a pivot table: where they stand, and what they say. */
import { CellValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { pageCounts } from './page-cells'
import { DataConsolidateFunction, pivotCaptions } from './pivot-codes'
import type { PivotTable } from './pivot-table'

/** To be called when page fields, or how they are arranged, have changed. `pageFieldCells` answers where they stand. */
export function placePageFields(table: PivotTable): void {
  const { location } = table
  if (!location) return
  const { rows, columns } = pageCounts(table)
  if (location.rowPageCount === rows && location.colPageCount === columns) return
  table.location = Object.assign(location.copy(), { rowPageCount: rows, colPageCount: columns })
}

/** What stands beside the name of the page field. */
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
  if (!field?.multipleItemSelectionAllowed) return CellValue.text(pivotCaptions.all())
  const listed = items.flatMap(({ t }, place) => (t === DataConsolidateFunction.data ? [place] : []))
  const visible = listed.filter(place => !items[place]!.h)
  if (visible.length === 1) return valueOf(visible[0]!)
  return CellValue.text(visible.length === listed.length ? pivotCaptions.all() : pivotCaptions.multiple())
}
