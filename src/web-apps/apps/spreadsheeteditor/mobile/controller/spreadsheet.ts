/** The command object of this application, as its screens take it at the moment of each action. */
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isSpreadsheet(editor: EditorBase | undefined): editor is SpreadsheetEditor {
  return editor !== undefined && 'zyl_getSheetTabs' in editor
}

/** Undefined until it exists. */
export function spreadsheetOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): SpreadsheetEditor | undefined {
  const editor = editorApi.get()
  return isSpreadsheet(editor) ? editor : undefined
}

/** Whether the command object has all of these commands. Screens for what it can't do yet stay hidden. */
export function hasCommands<Commands>(
  editor: EditorBase | undefined,
  ...names: readonly (keyof Commands & string)[]
): editor is EditorBase & Commands {
  return editor !== undefined && names.every(name => name in editor)
}
