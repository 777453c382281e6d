/*
 * Describes the document editor to the shared start code. The engine is loaded by dynamic imports,
 * and loadEngine then resolves to a function that builds the editor with its page.
 */
import type { Application } from '../../../common/mobile/main/start-application'
import { DocumentMainController } from './main-controller'
import { EditorUiHooks } from './toolbar-hooks'

export const application: Application = {
  async loadEngine() {
    // The last two modules are loaded only for their side effects. If one import fails, loadEngine
    // rejects.
    const [{ WordEditor }, { WordEditorPage }] = await Promise.all([
      import('../../../../../engine/word/editor/word-editor'),
      import('../../../../../engine/word/view/word-editor-page'),
      import('../../../../../engine/word/editor/registrations'),
      import('../../../../../engine/word/view/view-commands'),
    ])
    return (place, extension) => {
      const editor = new WordEditor()
      const { textInput } = new WordEditorPage(editor, place, { isKeyboardShown: () => extension.isKeyboardVisible })
      // By this name the app's side gives the document the focus.
      Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
      return editor
    }
  },
  content: {
    hooks: EditorUiHooks,
    panels: {},
  },
  Controller: DocumentMainController,
}
