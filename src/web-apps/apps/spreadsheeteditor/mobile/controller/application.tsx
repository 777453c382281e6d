import { registerEngine } from '../../../common/mobile/main/engines'
import { MainController } from '../../../common/mobile/main/main-controller'
import type { Application } from '../../../common/mobile/main/start-application'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'

registerEngine('sse', async () => {
  const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
  return area => new LinesEditor('cell', area)
})

const sections = { main: 'Controller.Main', toolbar: 'Controller.Toolbar', edit: 'View.Edit' }

const hooks: EditFeatureHooks = {
  getToolbarOptions: options => (
    <EditButtons {...options} editText="View.Edit.textFormat" addText="View.Add.textInsert" />
  ),
}

export const application: Application = {
  editorType: 'sse',
  content: { sections, hooks, panels: {} },
  createController: (editor, services) => new MainController(editor, services, sections),
}
