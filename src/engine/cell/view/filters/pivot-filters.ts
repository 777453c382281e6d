/** What the commands for filters ask when a pivot table has the cell. Its answers come with the first pivot table. */
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** `pivot` says of which field, and by which values. */
export type PivotSortButton = Pick<AutoFilterDialogOptions, 'cellId'> & Partial<Pick<AutoFilterDialogOptions, 'pivot'>>

/** Each answers false where there is no pivot table: then the cells themselves are meant. */
interface PivotFilters {
  apply(view: SheetGridView, options: AutoFilterDialogOptions): boolean
  sort(view: SheetGridView, button: PivotSortButton, isDescending: boolean): boolean
  /** Of the field whose button stands in the cell. */
  clear(view: SheetGridView, cellId: string): boolean
  /** Of all fields of the table around the active cell. */
  clearAll(view: SheetGridView): boolean
}

export const pivotFilters: PivotFilters = {
  apply: () => false,
  sort: () => false,
  clear: () => false,
  clearAll: () => false,
}

export function registerPivotFilters(answers: PivotFilters): void {
  Object.assign(pivotFilters, answers)
}
