/** Commands for conditional formats, rules for typed values, and ranges with passwords. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { FormatScope } from '../../model/conditional/cond-format-list'
import type { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { unlockPasswordRange } from '../../model/protection/sheet-protection'
import type { CellPosition } from '../../model/sheet-selection'
import type { ValidationRule } from '../../model/validation/validation-rule'
import {
  applyConditionalFormats,
  clearConditionalFormats,
  type RulePreset,
} from '../../view/commands/conditional-format-changes'
import { selectSameValidationRanges } from '../../view/commands/validation-selection'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

type Rules = readonly Readonly<CondFormatRule>[]

const unrestricted = {
  /**
   * Selects all cells with the same validation settings as the rule. With `isOn` false, restores the previous
   * selection.
   */
  zyl_selectSameValidation(editor: SpreadsheetEditor, rule: Readonly<ValidationRule>, isOn: boolean): void {
    if (editor.view) selectSameValidationRanges(editor.view.activeSheetView, rule, isOn)
  },
}

const ruleCommands = {
  /**
   * Adds the rule of `preset`, or the only rule in `rules`. Otherwise `rules` has a list for each sheet: the rules in
   * the list of the active sheet are added, or replace those with the same ids. Rules in `deletedIds` are removed.
   */
  zyl_setConditionalFormats(
    editor: SpreadsheetEditor,
    rules: Rules | readonly (Rules | undefined)[],
    deletedIds?: readonly string[],
    preset?: RulePreset,
  ): void {
    const view = readySheetView(editor)
    if (view) applyConditionalFormats(view, rules, deletedIds, preset)
  },
  zyl_clearConditionalFormats(editor: SpreadsheetEditor, rules: Rules, scope: FormatScope): void {
    const view = readySheetView(editor)
    if (view) clearConditionalFormats(view, rules, scope)
  },
  /**
   * Unlocks the range with a password that contains the cell, until the workbook is closed. Returns whether the
   * password was right.
   */
  async zyl_unlockRange(editor: SpreadsheetEditor, password: string, cell: CellPosition): Promise<boolean> {
    const sheet = editor.workbook.activeSheet
    return sheet !== undefined && (await unlockPasswordRange(sheet, password, cell))
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', ruleCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof ruleCommands> {}
}
