/** Filters of sheets and tables. The menu of a column comes with `zyl_onFilterMenu`. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { AutoFilterDialogOptions } from '../model/filters/filter-dialog-values'
import { sharedFilteringMode } from '../model/filters/filtering-mode'
import type { SortDialogLevel } from '../model/sort-captions'
import { applyFilterSettings, clearFilters, dropColumnFilter, setFilterOn } from '../view/filters/filter-changes'
import type { PivotSortButton } from '../view/filters/pivot-filters'
import { sortByColumn } from '../view/filters/sort-changes'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

const filterSettings = {
  /** Whether others get what the user filters: the host says so. */
  zyl_setSharedFiltering(_editor: SpreadsheetEditor, isOn: boolean): void {
    sharedFilteringMode.isOn = isOn
  },
}

const filterCommands = {
  /** Buttons in the header cells around the active cell. */
  zyl_setFilter(editor: SpreadsheetEditor, isOn: boolean): void {
    const view = readySheetView(editor)
    if (view) setFilterOn(view, isOn)
  },
  /** What the menu has offered, with what the user has chosen. */
  zyl_applyFilter(editor: SpreadsheetEditor, options: AutoFilterDialogOptions): void {
    const view = readySheetView(editor)
    if (view) applyFilterSettings(view, options)
  },
  /** Of all columns around the active cell. */
  zyl_clearFilters(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    if (view) clearFilters(view)
  },
  zyl_clearColumnFilter(editor: SpreadsheetEditor, cellId: string, displayName?: string): void {
    const view = readySheetView(editor)
    if (view) dropColumnFilter(view, cellId, displayName)
  },
  /** The rows of the filter by the column of a button: in the order of its values, or those with a colour first. */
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

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof filterSettings>, RestrictedCommandMethods<typeof filterCommands> {}
}
