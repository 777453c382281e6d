/** Access to the command object of the document editor. The screens get it again for each action. */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { WordEditor } from '../../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isWordEditor(editor: EditorBase | undefined): editor is WordEditor {
  return editor !== undefined && 'zyl_getSelectionFormat' in editor
}

/** Returns the command object, or undefined if it doesn't exist yet. */
export function wordEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): WordEditor | undefined {
  const editor = editorApi.get()
  return isWordEditor(editor) ? editor : undefined
}
