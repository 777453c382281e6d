/*
 * Describes a presentation app that edits through LinesEditor, has no panels and uses the common
 * MainController. The page content and the controller share the same translation sections.
 */
import type { Application } from '../../../common/mobile/main/start-application'
import { MainController } from '../../../common/mobile/main/main-controller'

const sections = { main: 'Controller.Main', toolbar: 'Controller.Toolbar', edit: 'View.Edit' }

export const application: Application = {
  editorType: 'pe',
  content: { sections, buttonTexts: { edit: 'ContextMenu.menuEdit', add: 'View.Add.textInsert' }, panels: {} },
  // The editor's code is imported only when an editor is created.
  async createEditor(area) {
    const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
    return new LinesEditor('slide', area)
  },
  createController: (editor, services) => new MainController(editor, services, sections),
}
