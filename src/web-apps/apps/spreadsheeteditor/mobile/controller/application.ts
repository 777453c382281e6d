/*
 * Sets up the app for 'cell' documents with a LinesEditor, whose module is loaded only when
 * createEditor runs, and gives that editor and the text sections to the shared MainController.
 */
import type { Application } from '../../../common/mobile/main/start-application'
import { MainController } from '../../../common/mobile/main/main-controller'

const sections = { main: 'Controller.Main', toolbar: 'Controller.Toolbar', edit: 'View.Edit' }

export const application: Application = {
  editorType: 'sse',
  content: { sections, buttonTexts: { edit: 'View.Edit.textFormat', add: 'View.Add.textInsert' }, panels: {} },
  async createEditor(area) {
    const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
    return new LinesEditor('cell', area)
  },
  createController: (editor, services) => new MainController(editor, services, sections),
}
