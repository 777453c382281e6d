/** The command object of this application, as its screens take it at the moment of each action. */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { PdfEditor } from '../../../../../engine/pdf/editor/pdf-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isPdfEditor(editor: EditorBase | undefined): editor is PdfEditor {
  return editor !== undefined && 'zyl_openWithPassword' in editor
}

/** Undefined until it exists. */
export function pdfEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): PdfEditor | undefined {
  const editor = editorApi.get()
  return isPdfEditor(editor) ? editor : undefined
}
