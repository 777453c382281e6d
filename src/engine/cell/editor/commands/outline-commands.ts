/** Commands for groups of rows and columns. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { changeGrouping, clearOutline, setSummaryPosition, showOutlineLevel } from '../../view/outline/outline-changes'
import type { LineKind } from '../selected-lines'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

/** Commands that close and open groups. In read-only mode, this only affects the user's own view. */
const foldingCommands = {
  /**
   * Shows the grouped rows or columns that are in fewer than `level` groups and hides the others. Level 1 closes all
   * groups.
   */
  zyl_showOutlineLevel(editor: SpreadsheetEditor, kind: LineKind, level: number): void {
    const view = readySheetView(editor)
    if (view) showOutlineLevel(view, kind === 'rows', level)
  },
}

const outlineCommands = {
  /**
   * Puts the selected columns or rows into one more group, or takes them out of one. If only cells are selected, the
   * command applies to their rows.
   */
  zyl_changeOutline(editor: SpreadsheetEditor, isGrouping: boolean): void {
    const view = readySheetView(editor)
    if (view) changeGrouping(view, isGrouping)
  },

  /**
   * Removes the selected rows and columns from all groups. If a single cell is selected, all groups of the sheet are
   * removed.
   */
  zyl_clearOutline(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    if (view) clearOutline(view)
  },

  /** Sets whether the buttons of groups are after their rows or columns, instead of before them. */
  zyl_setSummaryPosition(editor: SpreadsheetEditor, isBehind: boolean, kind: LineKind): void {
    const view = readySheetView(editor)
    if (view) setSummaryPosition(view, isBehind, kind === 'rows')
  },
}

registerCommands(SpreadsheetEditor, 'none', foldingCommands)
registerCommands(SpreadsheetEditor, 'edit', outlineCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof foldingCommands>, RestrictedCommandMethods<typeof outlineCommands> {}
}
