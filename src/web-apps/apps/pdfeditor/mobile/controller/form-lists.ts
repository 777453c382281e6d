import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { showControlActions } from '../../../common/mobile/view/controls/content-control-lists'

/** What the fields of a form have to choose from, and what the form says about entries. */
export function connectForms(editor: DocumentEditor, services: ApplicationServices): void {
  editor.zyl_registerCallback('zyl_onShowPDFFormsActions', ({ choice }, x, y) => {
    if (choice) showControlActions(services, choice, x, y)
  })
  editor.zyl_registerCallback('zyl_onFormNotice', text => services.notifications.trigger('notice', text))
}
