/** Tables of sheets. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { type AddFilterOptions, rangeForAddDialog } from '../model/filters/filter-creation'
import { tableGrowth } from '../model/filters/filtering-mode'
import type { TableChangeKind } from '../model/filters/table-structure'
import type { AutoCorrectOption } from '../view/book/auto-correct-options'
import { addTable, changeTableStructure } from '../view/filters/table-changes'
import {
  fillTableEditOptions,
  selectTablePart,
  type TableEditOptions,
  type TablePartKind,
} from '../view/filters/table-selection'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

const tableQueries = {
  /** Whether tables take in what is typed right beside or below them. */
  zyl_setTableGrowth(_editor: SpreadsheetEditor, isOn: boolean): void {
    tableGrowth.isOn = isOn
  },
  /** What the user is asked before the selected cells become a table; false where they can't. */
  zyl_getAddTableOptions(editor: SpreadsheetEditor): AddFilterOptions | false {
    const sheet = editor.workbook.activeSheet
    return sheet ? rangeForAddDialog(sheet, sheet.selection.activeRange, '', true) : false
  },
  /** What may be done to the table around the active cell; undefined outside of tables. */
  zyl_getTableEditOptions(editor: SpreadsheetEditor): TableEditOptions | undefined {
    const view = editor.view?.activeSheetView
    const { row, column } = view?.model.selection.activeCell ?? {}
    const table = view?.model.tables.find(({ ref }) => ref?.containsCell(row ?? -1, column ?? -1))
    return view && table && fillTableEditOptions(view, table)
  },
  /** Answers false when there is no such table. */
  zyl_selectTablePart(editor: SpreadsheetEditor, tableName: string, kind: TablePartKind): boolean {
    const { view } = editor
    return view !== undefined && selectTablePart(view.activeSheetView, tableName, kind)
  },
}

const tableCommands = {
  /** `header`: whether the selected cells have a header row already, or the answers to the options. */
  zyl_addTable(editor: SpreadsheetEditor, styleName: string, header?: boolean | AddFilterOptions): void {
    const view = readySheetView(editor)
    if (view) addTable(view, styleName, header)
  },
  /** `isOutside`: a row comes above or below the table, which takes it in. False when the table does not allow it. */
  zyl_changeTable(editor: SpreadsheetEditor, tableName: string, kind: TableChangeKind, isOutside?: boolean): boolean {
    const view = readySheetView(editor)
    return view !== undefined && changeTableStructure(view, tableName, kind, isOutside)
  },
  /** Takes back that a table has grown, or lets it grow again: see `zyl_onToggleAutoCorrectOptions`. */
  zyl_applyAutoCorrectOption(editor: SpreadsheetEditor, option: AutoCorrectOption): void {
    editor.view?.autoCorrectOptions.apply(option)
  },
}

registerCommands(SpreadsheetEditor, 'none', tableQueries)
registerCommands(SpreadsheetEditor, 'edit', tableCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof tableQueries>, RestrictedCommandMethods<typeof tableCommands> {}
}
