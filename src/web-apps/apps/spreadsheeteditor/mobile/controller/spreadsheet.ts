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
