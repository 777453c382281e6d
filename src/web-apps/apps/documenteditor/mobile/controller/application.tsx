/*
 * Describes the document editor to the shared start code, with its panels, search bar and
 * controllers. The engine modules come through dynamic imports, so they are fetched only when
 * loadEngine runs. The function it resolves to creates the editor and its page in the given
 * element and publishes the text input.
 */
import { useState } from 'react'
import type { Application } from '../../../common/mobile/main/start-application'
import { useServices } from '../../../common/mobile/services/services-context'
import { ContextMenu } from '../../../common/mobile/view/context-menu'
import { PasteOptions } from '../../../common/mobile/view/paste-options'
import { TextSearch } from '../../../common/mobile/view/text-search'
import { TextContextMenuController } from '../context-menu'
import { ContentControlPopups } from '../../../common/mobile/view/controls/control-popups'
import { panels } from '../screens/panels'
import { TextEncodingPopup } from '../screens/settings/download'
import { DocumentMainController } from './main-controller'
import { EditorUiHooks } from './toolbar-hooks'

/** Controllers without a fixed place on the page. */
function Controllers() {
  const services = useServices()
  // The initializer runs once per mounted component, so later renders keep the same menu object.
  const [menu] = useState(() => new TextContextMenuController(services))
  return (
    <>
      <ContextMenu commands={menu} />
      <PasteOptions />
      <TextEncodingPopup />
      <ContentControlPopups />
    </>
  )
}

export const application: Application = {
  async loadEngine() {
    // Only the first two modules give names that are used here. The others are loaded for their
    // side effects, and Promise.all makes sure they have run before an editor can be created.
    const [{ WordEditor }, { WordEditorPage }] = await Promise.all([
      import('../../../../../engine/word/editor/word-editor'),
      import('../../../../../engine/word/view/word-editor-page'),
      import('../../../../../engine/word/editor/registrations'),
      import('../../../../../engine/word/view/view-commands'),
    ])
    return (element, extension) => {
      const editor = new WordEditor()
      // The keyboard state is passed as a function because it changes while the page exists.
      const { textInput } = new WordEditorPage(editor, element, {
        isKeyboardShown: () => extension.isKeyboardVisible,
        waitsForDocument: true,
      })
      // The other parts of the app use this global to give the document the focus.
      Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
      return editor
    }
  },
  content: {
    hooks: EditorUiHooks,
    panels,
    SearchBar: TextSearch,
    controllers: <Controllers />,
  },
  Controller: DocumentMainController,
}
