import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { MainController, type TextSections } from '../../../common/mobile/main/main-controller'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import {
  applyRestrictions,
  describeProtection,
  type DocumentProtection,
  type ProtectedDocument,
} from './document-protection'
import { initFonts } from './toolbar-hooks'

/** What only the document editor's root controller does. */
export class DocumentMainController extends MainController {
  private protection: DocumentProtection | undefined

  constructor(editor: DocumentEditor, services: ApplicationServices, sections: TextSections) {
    super(editor, services, sections)
    initFonts(editor, services.stores.storeTextSettings)
  }

  /** What the document's protection leaves; undefined for those who may only look anyway. */
  getDocProps(isRefreshed = false): DocumentProtection | undefined {
    const { isEdit, isRestrictedEdit } = this.services.stores.storeAppOptions
    if (!isEdit && !isRestrictedEdit) return undefined
    if (isRefreshed || !this.protection) {
      this.protection = describeProtection(
        hasProtection(this.api) ? this.api : { zyl_getDocumentProtection: () => undefined },
      )
    }
    return this.protection
  }

  protected override documentIsReady(): void {
    super.documentIsReady()
    const protection = this.getDocProps(true)
    if (protection) applyRestrictions(this.api, protection.type, this.services.stores.storeAppOptions)
  }
}

function hasProtection(editor: DocumentEditor): editor is DocumentEditor & ProtectedDocument {
  return 'zyl_getDocumentProtection' in editor
}
