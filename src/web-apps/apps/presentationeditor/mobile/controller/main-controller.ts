/*
 * Connects the presentation editor to the stores and features of the mobile app. The constructor
 * links the selection, slide format and spoken slide stores, then shows, media and the keyboard.
 * Later callbacks keep the slide count and the table styles up to date, and the overrides add
 * presentation steps to the common opening process.
 */
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { MainController } from '../../../common/mobile/main/main-controller'
import { keepKeyboard } from '../../../common/mobile/main/soft-keyboard'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { Metric } from '../../../common/mobile/utils/metric'
import { storeSelectionFormat } from '../../../common/mobile/view/text/selection-format'
import { storeTableSettings } from '../../../common/mobile/view/text/table-settings'
import { playShowMedia } from '../show-media'
import { followShows } from '../show-mode'
import { storeSpokenSlide } from '../spoken-slide'
import { storeSlideFormat } from '../stores/slide-format'
import { presentationOf } from './presentation'

export class PresentationMainController extends MainController {
  constructor(editor: DocumentEditor, services: ApplicationServices) {
    super(editor, services)
    const presentation = presentationOf(services)
    // The stores and show features need the presentation editor itself, so they are skipped if the
    // services don't hold one.
    if (presentation) {
      storeSelectionFormat.connect(presentation, 'zyl_onCurrentPageChanged')
      storeSlideFormat.connect(presentation, 'zyl_onCurrentPageChanged')
      storeSpokenSlide.connect(presentation, 'zyl_onCurrentPageChanged')
      followShows(presentation, services)
      playShowMedia(presentation)
    }
    if (presentation?.page) keepKeyboard(services, presentation.page.textInput)
    // The toolbar disables formatting when this count is 0.
    editor.zyl_registerCallback('zyl_onCurrentPageChanged', (_index, count) =>
      services.stores.storeToolbarSettings.setCountPages(count),
    )
    // Table styles take their colours from the theme.
    editor.zyl_registerCallback('zyl_onInitEditorStyles', () => storeTableSettings.reset())
    // A new theme makes the stored table styles outdated, so they are reset just as when the
    // editor's styles arrive. The slide design store listens to the same two events separately.
    editor.zyl_registerCallback('zyl_onUpdateThemeIndex', () => storeTableSettings.reset())
  }

  /** Also sets the unit of the rulers, so that they use the same unit as the panels. */
  override loadDefaultMetricSettings(): void {
    // The common method must run first, because the next line passes on the unit that Metric holds
    // by then.
    super.loadDefaultMetricSettings()
    presentationOf(this.services)?.zyl_setDocumentUnits(Metric.getCurrentMetric())
  }

  protected override documentIsReady(): void {
    // Clears settings left in the shared store before the common steps for a ready document run.
    storeTableSettings.reset()
    super.documentIsReady()
  }
}
