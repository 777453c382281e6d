/** Access to the presentation editor for screens, which fetch it for each action instead of keeping it. */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { PresentationEditor } from '../../../../../engine/slide/editor/presentation-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isPresentationEditor(editor: EditorBase | undefined): editor is PresentationEditor {
  return editor !== undefined && 'zyl_getSlides' in editor
}

/** Returns the presentation editor, or undefined if it doesn't exist yet. */
export function presentationOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): PresentationEditor | undefined {
  const editor = editorApi.get()
  return isPresentationEditor(editor) ? editor : undefined
}
