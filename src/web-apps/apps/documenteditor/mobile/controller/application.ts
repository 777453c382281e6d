import { registerEngine } from '../../../common/mobile/main/engines'
import type { Application } from '../../../common/mobile/main/start-application'
import { DocumentMainController } from './main-controller'
import { EditorUiHooks } from './toolbar-hooks'

registerEngine('de', async () => {
  const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
  return area => new LinesEditor('word', area)
})

const sections = { main: 'Main', toolbar: 'Toolbar', edit: 'Edit' }

export const application: Application = {
  editorType: 'de',
  content: { sections, hooks: EditorUiHooks, panels: {} },
  createController: (editor, services) => new DocumentMainController(editor, services, sections),
}
