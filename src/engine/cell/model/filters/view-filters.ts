/*
 * Puts a filter's range and column criteria into a copy of a named view and hands that copy over
 * as the view's replacement.
 */
import { NamedSheetViewFilter, NsvColumnFilter, type NamedSheetView } from '../sheet-views/named-sheet-view'
import { replaceNamedSheetView } from '../sheet-views/view-changes'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import { isSameName } from './auto-filter-manager'

/** Sets a filter in a named view instead of the filter of the sheet or table itself. */
export function filterInView(
  sheet: Worksheet,
  view: Readonly<NamedSheetView>,
  tableName: string | undefined,
  { ref, filterColumns = [] }: Readonly<AutoFilterModel>,
): void {
  const columnFilters = filterColumns.map(filter => new NsvColumnFilter({ colId: filter.colId, filter }))
  const known = view.filters?.find(each => isSameName(each.tableName, tableName))
  // A copy of the existing entry keeps its other fields, but a column missing from `filterColumns`
  // loses its filter.
  const changed = Object.assign(known?.copy() ?? new NamedSheetViewFilter({ tableName }), { ref, columnFilters })
  // Compared by identity, so only the entry replaced by `changed` drops out.
  const others = (view.filters ?? []).filter(each => each !== known)
  replaceNamedSheetView(sheet, view, Object.assign(view.copy(), { filters: [...others, changed] }).share())
}
