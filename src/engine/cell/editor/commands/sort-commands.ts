/** Commands that sort the selected cells or the block of cells around them. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { CellRectangle, columnName, lastSheetRow } from '../../model/cell-rectangle'
import { regionToSort } from '../../model/filters/current-region'
import type { Worksheet } from '../../model/worksheet'
import { applySortSettings, prepareSortSettings } from '../../view/filters/sort-changes'
import { setSelection } from '../../view/selection/change-selection'
import { readySheetView } from '../sheet-changes'
import { type SortAdvice, sortExpansionAdvice } from '../sort-advice'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const sortQueries = {
  zyl_getSortAdvice(editor: SpreadsheetEditor): SortAdvice {
    const { view } = editor
    return view ? sortExpansionAdvice(view.activeSheetView.model) : 'SortAsIs'
  },

  /** Returns the name of the column by which `zyl_sortCells` sorts, such as "B". */
  zyl_getSortColumn(editor: SpreadsheetEditor): string {
    return columnName(editor.workbook.activeSheet?.selection.activeCell.column ?? 0)
  },
}

/**
 * Returns the selected rows of the surrounding block if several cells of a column are selected, but not the whole
 * column. A total below them is not included, because it has to stay there.
 */
function selectedRows(sheet: Worksheet): CellRectangle | undefined {
  const { activeRange: selected } = sheet.selection
  const isPart = selected.height > 1 && selected.height <= lastSheetRow
  if (!isPart || sortExpansionAdvice(sheet) !== 'SortAskExpand') return undefined
  const { c1, r1, c2, r2 } = regionToSort(sheet, selected)
  return new CellRectangle(c1, Math.max(r1, selected.r1), c2, Math.min(r2, selected.r2))
}

const sortCommands = {
  /**
   * Sorts by the column of the active cell. With `expands`, the block of cells around it is sorted, or only its
   * selected rows if there are several.
   */
  zyl_sortCells(editor: SpreadsheetEditor, isDescending: boolean, expands: boolean): void {
    const view = readySheetView(editor)
    if (!view || view.model.isForbidden('sort')) return
    const { activeRange, activeCell } = view.model.selection
    const { column } = activeCell
    const rows = expands ? selectedRows(view.model) : undefined
    if (rows) setSelection(view, rows)
    const settings = prepareSortSettings(view, expands && !rows)
    if (!settings) return
    if (rows) Object.assign(settings, { selection: activeRange, activeCell })
    settings.levels = [{ key: Math.max(0, column - settings.range.c1), isDescending }]
    applySortSettings(view, settings)
  },
}

registerCommands(SpreadsheetEditor, 'none', sortQueries)
registerCommands(SpreadsheetEditor, 'edit', sortCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof sortQueries>, RestrictedCommandMethods<typeof sortCommands> {}
}
