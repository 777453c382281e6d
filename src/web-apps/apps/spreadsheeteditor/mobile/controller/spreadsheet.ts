/** Access to the spreadsheet editor for screens, which fetch it for each action instead of keeping it. */
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isSpreadsheet(editor: EditorBase | undefined): editor is SpreadsheetEditor {
  return editor !== undefined && 'zyl_getSheetTabs' in editor
}

/** Returns the spreadsheet editor, or undefined if it doesn't exist yet. */
export function spreadsheetOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): SpreadsheetEditor | undefined {
  const editor = editorApi.get()
  return isSpreadsheet(editor) ? editor : undefined
}
