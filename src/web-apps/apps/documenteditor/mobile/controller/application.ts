import type { Application } from '../../../common/mobile/main/start-application'
import { DocumentMainController } from './main-controller'

const sections = { main: 'Main', toolbar: 'Toolbar', edit: 'Edit' }

export const application: Application = {
  editorType: 'de',
  content: { sections, buttonTexts: { edit: 'Add.textFormat', add: 'Add.textInsert' }, panels: {} },
  async createEditor(area) {
    const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
    return new LinesEditor('word', area)
  },
  createController: (editor, services) => new DocumentMainController(editor, services, sections),
}
