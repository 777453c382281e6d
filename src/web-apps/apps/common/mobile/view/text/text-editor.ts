import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import type { SelectionFormat } from '../../../../../../engine/word/editor/selection-format'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../../services/application-services'
import { hasCommands } from '../../services/has-commands'

type TextCommand =
  | 'zyl_setTextProperty'
  | 'zyl_changeFontSize'
  | 'zyl_setParagraphProperty'
  | 'zyl_toggleAlignment'
  | 'zyl_changeIndent'
  | 'zyl_setList'

type TableCommand =
  | 'zyl_addTableRows'
  | 'zyl_addTableColumns'
  | 'zyl_removeTableRows'
  | 'zyl_removeTableColumns'
  | 'zyl_removeTable'
  | 'zyl_mergeTableCells'
  | 'zyl_splitTableCell'
  | 'zyl_setTableProperty'
  | 'zyl_getTableLines'
  | 'zyl_setTableLook'
  | 'zyl_setTableStyle'
  | 'zyl_getTableStylesPreviews'

/** Commands that are missing if table cells can't contain formulas. */
type OptionalCommand = 'zyl_getTableFormula' | 'zyl_setTableFormula'

/** Command object that formats text and tables, in any kind of document. */
export interface TextEditor
  extends EditorBase, Pick<WordEditor, TextCommand | TableCommand>, Partial<Pick<WordEditor, OptionalCommand>> {
  /** Returns the format of the selection, or undefined if nothing is selected that can contain text. */
  zyl_getSelectionFormat(): SelectionFormat | undefined
}

/**
 * Returns the editor, or undefined if it doesn't exist yet or has no commands for formatting text. The screens call
 * this again for each action.
 */
export function textEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): TextEditor | undefined {
  const editor = editorApi.get()
  return hasCommands<TextEditor>(editor, 'zyl_getSelectionFormat', 'zyl_setParagraphProperty') ? editor : undefined
}
