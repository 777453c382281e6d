/*
 * Describes the presentation app to the common start code: how to load the engine, what to show on
 * the page and which controller to use. Loading returns a function that creates the editor and its
 * page in a given element. The components in Controllers find that editor through the services.
 */
import { useState } from 'react'
import type { Application } from '../../../common/mobile/main/start-application'
import { useServices } from '../../../common/mobile/services/services-context'
import { ContextMenu } from '../../../common/mobile/view/context-menu'
import { PasteOptions } from '../../../common/mobile/view/paste-options'
import { TextSearch } from '../../../common/mobile/view/text-search'
import { SlideContextMenuController } from '../context-menu'
import { PlaceholderMenu } from '../placeholder-menu'
import { panels } from '../screens/panels'
import { SpokenSlide } from '../spoken-slide'
import { EditorUiHooks } from './editor-hooks'
import { PresentationMainController } from './main-controller'

/** Components that have no fixed place on the page. */
function Controllers() {
  const services = useServices()
  // The initializer creates the menu controller once, so later renders keep using the same object.
  const [menu] = useState(() => new SlideContextMenuController(services))
  return (
    <>
      <ContextMenu commands={menu} />
      <PasteOptions />
      <PlaceholderMenu />
      <SpokenSlide />
    </>
  )
}

export const application: Application = {
  async loadEngine() {
    // The last two modules are imported only for what they do when they run, so their results
    // aren't taken. Waiting for all four makes sure that they have run before an editor can be
    // created.
    const [{ PresentationEditor }, { SlideEditorPage }] = await Promise.all([
      import('../../../../../engine/slide/editor/presentation-editor'),
      import('../../../../../engine/slide/view/slide-editor-page'),
      import('../../../../../engine/slide/editor/registrations'),
      import('../../../../../engine/slide/view/view-commands'),
    ])
    return (element, extension) => {
      const editor = new PresentationEditor()
      // Keyboard visibility is passed as a function, so the page reads the present state each time
      // instead of the state at creation.
      const { textInput } = new SlideEditorPage(editor, element, { isKeyboardShown: () => extension.isKeyboardVisible })
      // The other parts of the app use this global to give the presentation the focus.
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
  Controller: PresentationMainController,
}
