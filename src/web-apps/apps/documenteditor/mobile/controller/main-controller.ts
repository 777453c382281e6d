import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { MainController } from '../../../common/mobile/main/main-controller'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { showControlActions } from '../../../common/mobile/view/controls/content-control-lists'
import { Metric } from '../../../common/mobile/utils/metric'
import { storeSelectionFormat } from '../../../common/mobile/view/text/selection-format'
import { storeTableSettings } from '../../../common/mobile/view/text/table-settings'
import { applyProtection, describeProtection, type DocumentProtection, showProtection } from './document-protection'
import { keepKeyboard } from '../../../common/mobile/main/soft-keyboard'
import { wordEditorOf } from './word-document'

/** Main controller of the document editor. */
export class DocumentMainController extends MainController {
  private protection: DocumentProtection | undefined

  constructor(editor: DocumentEditor, services: ApplicationServices) {
    super(editor, services)
    const word = wordEditorOf(services)
    if (word) storeSelectionFormat.connect(word)
    if (word?.page) keepKeyboard(services, word.page.textInput)
    // Undo can restore or remove a protection. The engine enforces it, so only the screens are updated here, and undo
    // stays available.
    editor.zyl_registerCallback('zyl_onChangeDocumentProtection', () => {
      const protection = this.getDocProps(true)
      if (protection) showProtection(protection.type, services.stores.storeAppOptions)
    })
    editor.zyl_registerCallback('zyl_onShowContentControlsActions', (...request) =>
      showControlActions(services, ...request),
    )
  }

  /** Returns the protection of the document, or undefined if the user can only read anyway. */
  getDocProps(isRefreshed = false): DocumentProtection | undefined {
    const { isEdit, isRestrictedEdit } = this.services.stores.storeAppOptions
    if (!isEdit && !isRestrictedEdit) return undefined
    if (isRefreshed || !this.protection) this.protection = describeProtection(this.api)
    return this.protection
  }

  /** Also sets the unit of the rulers, so that they use the same unit as the panels. */
  override loadDefaultMetricSettings(): void {
    super.loadDefaultMetricSettings()
    wordEditorOf(this.services)?.zyl_setDocumentUnits(Metric.getCurrentMetric())
  }

  protected override documentIsReady(): void {
    storeTableSettings.reset()
    const protection = this.getDocProps(true)
    if (protection) applyProtection(this.api, protection.type, this.services.stores.storeAppOptions)
    super.documentIsReady()
  }
}
