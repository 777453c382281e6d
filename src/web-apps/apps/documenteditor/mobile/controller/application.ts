import type { Application } from '../../../common/mobile/main/start-application'
import { DocumentMainController } from './main-controller'
import { EditorUiHooks } from './toolbar-hooks'

export const application: Application = {
  async loadEngine() {
    const { LinesEditor } = await import('../../../../../engine/common/editor/text-lines/lines-editor')
    return area => new LinesEditor('word', area)
  },
  content: {
    hooks: EditorUiHooks,
    panels: {},
  },
  Controller: DocumentMainController,
}
