import { MainController } from '../../../common/mobile/main/main-controller'
import type { Application } from '../../../common/mobile/main/start-application'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'

const hooks: EditFeatureHooks = {
  getToolbarOptions: options => (
    <EditButtons {...options} editText="ContextMenu.menuEdit" addText="View.Add.textInsert" />
  ),
}

export const application: Application = {
  async loadEngine() {
    const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
    return area => new LinesEditor('slide', area)
  },
  content: {
    hooks,
    panels: {},
  },
  Controller: MainController,
}
