/** Conditional formats, rules for typed values, and ranges with passwords. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { FormatScope } from '../model/conditional/cond-format-list'
import type { CondFormatRule } from '../model/conditional/cond-format-rule'
import { unlockPasswordRange } from '../model/protection/sheet-protection'
import type { CellPosition } from '../model/sheet-selection'
import type { ValidationRule } from '../model/validation/validation-rule'
import {
  applyConditionalFormats,
  clearConditionalFormats,
  type RulePreset,
} from '../view/commands/conditional-format-changes'
import { selectSameValidationRanges } from '../view/commands/validation-selection'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

type Rules = readonly Readonly<CondFormatRule>[]

const ruleQueries = {
  /** All cells with the same settings as the rule, or what was selected before. */
  zyl_selectSameValidation(editor: SpreadsheetEditor, rule: Readonly<ValidationRule>, isOn: boolean): void {
    if (editor.view) selectSameValidationRanges(editor.view.activeSheetView, rule, isOn)
  },
}

const ruleCommands = {
  /** One new rule, or the rules of each sheet. */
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
  /** True when the password unlocks the cell, until the workbook is closed. */
  async zyl_unlockRange(editor: SpreadsheetEditor, password: string, cell: CellPosition): Promise<boolean> {
    const sheet = editor.workbook.activeSheet
    return sheet !== undefined && (await unlockPasswordRange(sheet, password, cell))
  },
}

registerCommands(SpreadsheetEditor, 'none', ruleQueries)
registerCommands(SpreadsheetEditor, 'edit', ruleCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof ruleQueries>, RestrictedCommandMethods<typeof ruleCommands> {}
}
