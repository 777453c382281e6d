/** Commands for the tables of sheets. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { type AddFilterOptions, rangeForAddDialog } from '../../model/filters/filter-creation'
import { tableGrowth } from '../../model/filters/filtering-mode'
import type { TableChangeKind } from '../../model/filters/table-structure'
import type { AutoCorrectOption } from '../../view/book/auto-correct-options'
import { addTable, changeTableStructure } from '../../view/filters/table-changes'
import {
  fillTableEditOptions,
  selectTablePart,
  type TableEditOptions,
  type TablePartKind,
} from '../../view/filters/table-selection'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const unrestricted = {
  /** Sets whether tables grow when something is typed right beside or below them. */
  zyl_setTableGrowth(_editor: SpreadsheetEditor, isOn: boolean): void {
    tableGrowth.isOn = isOn
  },
  /**
   * Returns the suggested options for a new table. Inside a table, `range` is its name. Returns false if no sheet is
   * open.
   */
  zyl_getAddTableOptions(editor: SpreadsheetEditor): AddFilterOptions | false {
    const sheet = editor.workbook.activeSheet
    return sheet ? rangeForAddDialog(sheet, sheet.selection.activeRange, '', true) : false
  },
  /** Returns which changes of the table around the active cell are possible, or undefined if there is no table. */
  zyl_getTableEditOptions(editor: SpreadsheetEditor): TableEditOptions | undefined {
    const view = editor.view?.activeSheetView
    const { row, column } = view?.model.selection.activeCell ?? {}
    const table = view?.model.tables.find(({ ref }) => ref?.containsCell(row ?? -1, column ?? -1))
    return view && table && fillTableEditOptions(view, table)
  },
  /** Selects a part of a table. Returns false if there is no such table. */
  zyl_selectTablePart(editor: SpreadsheetEditor, tableName: string, kind: TablePartKind): boolean {
    const { view } = editor
    return view !== undefined && selectTablePart(view.activeSheetView, tableName, kind)
  },
}

const tableCommands = {
  /**
   * Turns the selected cells into a table. `header` tells whether they already have a header row, or contains the
   * user's answers to the options.
   */
  zyl_addTable(editor: SpreadsheetEditor, styleName: string, header?: boolean | AddFilterOptions): void {
    const view = readySheetView(editor)
    if (view) addTable(view, styleName, header)
  },
  /**
   * Adds or deletes rows or columns of a table. With `isOutside`, a row is added above or below the table, which then
   * includes it. Returns false if the table doesn't allow the change.
   */
  zyl_changeTable(editor: SpreadsheetEditor, tableName: string, kind: TableChangeKind, isOutside?: boolean): boolean {
    const view = readySheetView(editor)
    return view !== undefined && changeTableStructure(view, tableName, kind, isOutside)
  },
  /** Undoes the growth of a table, or lets it grow again. See `zyl_onToggleAutoCorrectOptions`. */
  zyl_applyAutoCorrectOption(editor: SpreadsheetEditor, option: AutoCorrectOption): void {
    editor.view?.autoCorrectOptions.apply(option)
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', tableCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof tableCommands> {}
}
