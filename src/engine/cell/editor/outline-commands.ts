/** Groups of rows and columns. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { changeGrouping, clearOutline, setSummaryPosition, showOutlineLevel } from '../view/outline/outline-changes'
import type { LineKind } from './selected-lines'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

/** Who may only look at the workbook folds it for himself. */
const foldingCommands = {
  /** Of the lines in groups, those in fewer than `level` groups show: 1 closes all groups. */
  zyl_showOutlineLevel(editor: SpreadsheetEditor, kind: LineKind, level: number): void {
    const view = readySheetView(editor)
    if (view) showOutlineLevel(view, kind === 'rows', level)
  },
}

const outlineCommands = {
  /** The selected columns, or else the rows of the selection, lie in one group more, or in one less. */
  zyl_changeOutline(editor: SpreadsheetEditor, isGrouping: boolean): void {
    const view = readySheetView(editor)
    if (view) changeGrouping(view, isGrouping)
  },

  /** The selected lines lie in no group any more; with one cell selected, no line does. */
  zyl_clearOutline(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    if (view) clearOutline(view)
  },

  /** Whether the buttons of groups stand behind them. */
  zyl_setSummaryPosition(editor: SpreadsheetEditor, isBehind: boolean, kind: LineKind): void {
    const view = readySheetView(editor)
    if (view) setSummaryPosition(view, isBehind, kind === 'rows')
  },
}

registerCommands(SpreadsheetEditor, 'none', foldingCommands)
registerCommands(SpreadsheetEditor, 'edit', outlineCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof foldingCommands>, RestrictedCommandMethods<typeof outlineCommands> {}
}
