import { useState } from 'react'
import { CommentEditorControllers } from '../../../common/mobile/comments/comment-editor-controllers'
import type { Application } from '../../../common/mobile/main/start-application'
import { useServices } from '../../../common/mobile/services/services-context'
import { EditButtons, type ToolbarOptions } from '../../../common/mobile/toolbar/edit-feature-hooks'
import { followTextLook } from '../../../common/mobile/toolbar/text-look'
import { ContextMenu } from '../../../common/mobile/view/context-menu'
import { ContentControlPopups } from '../../../common/mobile/view/controls/control-popups'
import { useSelectedDrawings } from '../../../common/mobile/view/drawings/selected-drawings'
import { TextSearch } from '../../../common/mobile/view/text-search'
import { PdfContextMenuController } from '../context-menu'
import { panels } from '../screens/panels'
import { PdfMainController } from './main-controller'

function Menu() {
  const services = useServices()
  const [menu] = useState(() => new PdfContextMenuController(services))
  return <ContextMenu commands={menu} />
}

/**
 * Toolbar buttons. Formatting needs a selected drawing, because the original content of the file can't be formatted.
 */
function PdfButtons(options: ToolbarOptions) {
  const selected = useSelectedDrawings()
  const disabledEdit = options.disabledEdit || selected === undefined
  return (
    <EditButtons {...options} disabledEdit={disabledEdit} editText="ContextMenu.menuEdit" addText="Add.textInsert" />
  )
}

export const application: Application = {
  async loadEngine() {
    const [{ PdfEditor }, { PdfViewerPage }, { loadModule }] = await Promise.all([
      import('../../../../../engine/pdf/editor/pdf-editor'),
      import('../../../../../engine/pdf/viewer/viewer-page'),
      import('../../../../../engine/pdf/viewer/module-loading'),
      import('../../../../../engine/pdf/editor/registrations'),
    ])
    // The code that reads PDF files is large, so it is loaded together with the file. A failure is reported when the
    // file is opened.
    loadModule().catch(() => {})
    return (element, extension) => {
      const editor = new PdfEditor()
      const { textInput } = new PdfViewerPage(editor, element, { isKeyboardShown: () => extension.isKeyboardVisible })
      // The other parts of the app use this global to give the file the focus.
      Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
      return editor
    }
  },
  content: {
    panels,
    SearchBar: TextSearch,
    controllers: (
      <>
        <Menu />
        <ContentControlPopups />
      </>
    ),
    hooks: {
      getToolbarOptions: options => <PdfButtons {...options} />,
      initFonts: followTextLook,
      getEditCommentControllers: () => <CommentEditorControllers />,
    },
  },
  Controller: PdfMainController,
}
