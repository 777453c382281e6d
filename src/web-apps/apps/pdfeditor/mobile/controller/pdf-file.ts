/** Access to the PDF editor for screens, which fetch it for each action instead of keeping it. */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { PdfEditor } from '../../../../../engine/pdf/editor/pdf-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isPdfEditor(editor: EditorBase | undefined): editor is PdfEditor {
  return editor !== undefined && 'zyl_openWithPassword' in editor
}

/** Returns the PDF editor, or undefined if it doesn't exist yet. */
export function pdfEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): PdfEditor | undefined {
  const editor = editorApi.get()
  return isPdfEditor(editor) ? editor : undefined
}
