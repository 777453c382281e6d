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

/** Not everywhere cells can compute. */
type OptionalCommand = 'zyl_getTableFormula' | 'zyl_setTableFormula'

/** A command object that formats texts and tables, whatever they stand in. */
export interface TextEditor
  extends EditorBase, Pick<WordEditor, TextCommand | TableCommand>, Partial<Pick<WordEditor, OptionalCommand>> {
  /** Undefined where nothing is selected that can hold text. */
  zyl_getSelectionFormat(): SelectionFormat | undefined
}

/** As the screens take it at the moment of each action. Undefined until it exists, and for sheets. */
export function textEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): TextEditor | undefined {
  const editor = editorApi.get()
  return hasCommands<TextEditor>(editor, 'zyl_getSelectionFormat', 'zyl_setParagraphProperty') ? editor : undefined
}
