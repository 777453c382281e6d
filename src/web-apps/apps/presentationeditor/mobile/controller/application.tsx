import { MainController } from '../../../common/mobile/main/main-controller'
import type { Application } from '../../../common/mobile/main/start-application'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'

const hooks: EditFeatureHooks = {
  getToolbarOptions: options => (
    <EditButtons {...options} editText="ContextMenu.menuEdit" addText="View.Add.textInsert" />
  ),
}

/** What the button in an empty placeholder inserts. */
const newTable = { columns: 3, rows: 3 } as const

export const application: Application = {
  async loadEngine() {
    const [{ PresentationEditor }, { SlideEditorPage }] = await Promise.all([
      import('../../../../../engine/slide/editor/presentation-editor'),
      import('../../../../../engine/slide/view/slide-editor-page'),
      import('../../../../../engine/slide/editor/registrations'),
      import('../../../../../engine/slide/view/view-commands'),
    ])
    return (place, extension) => {
      const editor = new PresentationEditor()
      const { textInput } = new SlideEditorPage(editor, place, { isKeyboardShown: () => extension.isKeyboardVisible })
      editor.zyl_registerCallback('zyl_onPlaceholderButton', kind => {
        if (kind === 'table') editor.zyl_addTable(newTable.columns, newTable.rows)
        else void editor.zyl_addImage()
      })
      // By this name the app's side gives the presentation the focus.
      Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
      return editor
    }
  },
  content: {
    hooks,
    panels: {
      coauth: async () => (await import('../../../common/mobile/collaboration/collaboration-panel')).CollaborationPanel,
    },
  },
  Controller: MainController,
}
