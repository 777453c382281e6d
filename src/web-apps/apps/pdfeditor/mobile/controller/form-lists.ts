import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { showControlActions } from '../../../common/mobile/view/controls/content-control-lists'

/** Shows the choices of form fields, and messages such as those about invalid input. */
export function connectForms(editor: DocumentEditor, services: ApplicationServices): void {
  editor.zyl_registerCallback('zyl_onShowPDFFormsActions', ({ choice }, x, y) => {
    if (choice) showControlActions(services, choice, x, y)
  })
  editor.zyl_registerCallback('zyl_onFormNotice', text => services.notifications.trigger('notice', text))
}
