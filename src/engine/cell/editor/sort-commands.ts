/** Sorts what is selected, or the block of cells around it. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { columnName } from '../model/cell-rectangle'
import { applySortSettings, prepareSortSettings } from '../view/filters/sort-changes'
import { readySheetView } from './sheet-changes'
import { type SortAdvice, sortExpansionAdvice } from './sort-advice'
import { SpreadsheetEditor } from './spreadsheet-editor'

const sortQueries = {
  zyl_getSortAdvice(editor: SpreadsheetEditor): SortAdvice {
    const { view } = editor
    return view ? sortExpansionAdvice(view.activeSheetView.model) : 'SortAsIs'
  },

  /** The name of the column by which `zyl_sortCells` sorts. */
  zyl_getSortColumn(editor: SpreadsheetEditor): string {
    return columnName(editor.workbook.activeSheet?.selection.activeCell.column ?? 0)
  },
}

const sortCommands = {
  /** By the column of the active cell. `expands`: the whole block of cells around it is sorted. */
  zyl_sortCells(editor: SpreadsheetEditor, isDescending: boolean, expands: boolean): void {
    const view = readySheetView(editor)
    if (!view || view.model.isForbidden('sort')) return
    const { column } = view.model.selection.activeCell
    const settings = prepareSortSettings(view, expands)
    if (!settings) return
    settings.levels = [{ key: Math.max(0, column - settings.range.c1), isDescending }]
    applySortSettings(view, settings)
  },
}

registerCommands(SpreadsheetEditor, 'none', sortQueries)
registerCommands(SpreadsheetEditor, 'edit', sortCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof sortQueries>, RestrictedCommandMethods<typeof sortCommands> {}
}
