/** Commands for the filters of sheets and tables. The event `zyl_onFilterMenu` shows the menu of a column. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import type { SortDialogLevel } from '../../model/sort-captions'
import { applyFilterSettings, clearFilters, dropColumnFilter, setFilterOn } from '../../view/filters/filter-changes'
import type { PivotSortButton } from '../../view/filters/pivot-filters'
import { sortByColumn } from '../../view/filters/sort-changes'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const filterSettings = {
  /** Sets whether other users see the filters that this user applies. The host decides this. */
  zyl_setSharedFiltering(_editor: SpreadsheetEditor, isOn: boolean): void {
    sharedFilteringMode.isOn = isOn
  },
}

const filterCommands = {
  /**
   * Adds filter buttons to the header of the selected cells, or of the list around the active cell. Removes them if
   * `isOn` is false, which shows all rows again.
   */
  zyl_setFilter(editor: SpreadsheetEditor, isOn: boolean): void {
    const view = readySheetView(editor)
    if (view) setFilterOn(view, isOn)
  },
  /** Applies a filter. `options` are those that the menu has offered, changed by the user's choices. */
  zyl_applyFilter(editor: SpreadsheetEditor, options: AutoFilterDialogOptions): void {
    const view = readySheetView(editor)
    if (view) applyFilterSettings(view, options)
  },
  /** Removes the conditions of all columns from the filter around the active cell. */
  zyl_clearFilters(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    if (view) clearFilters(view)
  },
  zyl_clearColumnFilter(editor: SpreadsheetEditor, cellId: string, displayName?: string): void {
    const view = readySheetView(editor)
    if (view) dropColumnFilter(view, cellId, displayName)
  },
  /** Sorts the rows of a filter by the column of a button, either by values or with the cells of a colour first. */
  zyl_sortByColumn(
    editor: SpreadsheetEditor,
    button: Pick<AutoFilterDialogOptions, 'displayName'> & PivotSortButton,
    level: Omit<SortDialogLevel, 'key'>,
  ): void {
    const view = readySheetView(editor)
    if (view) sortByColumn(view, button, level)
  },
}

registerCommands(SpreadsheetEditor, 'none', filterSettings)
registerCommands(SpreadsheetEditor, 'edit', filterCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof filterSettings>, RestrictedCommandMethods<typeof filterCommands> {}
}
