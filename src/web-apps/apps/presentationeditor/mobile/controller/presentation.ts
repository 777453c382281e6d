/** The command object of this application, as its screens take it at the moment of each action. */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { PresentationEditor } from '../../../../../engine/slide/editor/presentation-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isPresentationEditor(editor: EditorBase | undefined): editor is PresentationEditor {
  return editor !== undefined && 'zyl_getSlides' in editor
}

/** Undefined until it exists. */
export function presentationOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): PresentationEditor | undefined {
  const editor = editorApi.get()
  return isPresentationEditor(editor) ? editor : undefined
}
