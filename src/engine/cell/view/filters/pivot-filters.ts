/** Filter commands for cells in pivot tables. They are registered when the first pivot table is loaded. */
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** Button by which a pivot table is sorted. `pivot` specifies the field and the values. */
export type PivotSortButton = Pick<AutoFilterDialogOptions, 'cellId'> & Partial<Pick<AutoFilterDialogOptions, 'pivot'>>

/** Functions that return false if there is no pivot table, so that the command applies to the cells themselves. */
interface PivotFilters {
  apply(view: SheetGridView, options: AutoFilterDialogOptions): boolean
  sort(view: SheetGridView, button: PivotSortButton, isDescending: boolean): boolean
  /** Clears the filter of the field whose button is in the cell. */
  clear(view: SheetGridView, cellId: string): boolean
  /** Clears the filters of all fields of the table around the active cell. */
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
