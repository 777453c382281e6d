/*
 * Connects the PDF editor to the parts of the mobile app that react to it: the password dialog,
 * the store of the selection format, the keyboard and the form callbacks. Opening a protected file
 * goes from the viewer's event to the dialog and back to the editor with the typed password.
 */
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { MainController } from '../../../common/mobile/main/main-controller'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { keepKeyboard } from '../../../common/mobile/main/soft-keyboard'
import { storeSelectionFormat } from '../../../common/mobile/view/text/selection-format'
import { connectForms } from './form-lists'
import { pdfEditorOf } from './pdf-file'

export class PdfMainController extends MainController {
  constructor(editor: DocumentEditor, services: ApplicationServices) {
    super(editor, services)
    const pdf = pdfEditorOf(services)
    pdf?.viewer.on('onNeedPassword', isWrong => void this.askForPassword(isWrong))
    if (pdf) storeSelectionFormat.connect(pdf)
    if (pdf?.page) keepKeyboard(services, pdf.page.textInput)
    connectForms(editor, services)
  }

  /** Asks for the password of the file. Leaves the document if the user cancels. */
  private async askForPassword(isWrong: boolean): Promise<void> {
    // The loading state ends while the dialog waits for the user, and begins again only when there
    // is a password to try.
    this.endLoading()
    const password = await this.services.dialogs.askText({
      title: this.text(isWrong ? 'textPasswordWrong' : 'textPasswordNeeded'),
      text: '',
      cancelText: this.text('textCancel'),
      confirmText: this.text('textOk'),
      isSecret: true,
    })
    // Only undefined counts as cancelling. An empty answer is still passed on to the editor as a
    // password.
    if (password === undefined) return this.leaveClosedDocument()
    this.beginLoading()
    pdfEditorOf(this.services)?.zyl_openWithPassword(password)
  }
}
