/*
 * Connects the review store to the editor and applies the first review settings of a document.
 * When the engine exists, a callback is registered that passes reported changes to the store; when
 * the document is ready, `start` sets recording first and the display mode afterwards. The host's
 * configuration and the rights must be in `storeAppOptions` by then, because `start` and
 * `firstMode` read them there.
 */
import type { ApplicationServices } from '../services/application-services'
import { member, textMember } from '../utils/read-member'
import { recordingKey, reviewEditorOf, showChangesAs, viewedMode } from './review-controller'

type StartServices = Pick<ApplicationServices, 'editorApi' | 'stores' | 'storage' | 'notifications'>

/** Prepares each opened document for review, as configured by the host and the user. Exists as long as the page. */
export class ReviewStart {
  private readonly services: StartServices

  constructor(services: StartServices) {
    this.services = services
    const { notifications, stores } = services
    notifications.on({
      engineCreated: editor =>
        editor.zyl_registerCallback('zyl_onShowRevisionsChange', changes =>
          stores.storeReview.changeArrReview(changes),
        ),
      'document:ready': () => this.start(),
    })
  }

  private start(): void {
    const { stores, storage } = this.services
    const { storeAppOptions: options } = stores
    const editor = reviewEditorOf(this.services)
    if (!editor) return
    const { customization } = options
    // With `??`, a false in the inner setting still counts: `review.trackChanges: false` wins over
    // an outer `trackChanges: true`.
    const hostChoice = member(customization, 'review', 'trackChanges') ?? member(customization, 'trackChanges')
    const key = recordingKey(options)
    // If neither the host nor the user has chosen, the document's own setting applies.
    if (!options.isProtected && (typeof hostChoice === 'boolean' || storage.itemExists(key))) {
      // A boolean from the host wins over the stored value, which decides otherwise.
      editor.zyl_SetTrackRevisions(hostChoice === true || (hostChoice !== false && storage.getBool(key)))
    }
    const canView = options.canReview || options.isEdit || editor.zyl_HaveRevisionsChanges(true)
    if (!options.canReview) options.setCanViewReview(canView)
    // The mode was not picked by the user here, so it must not be stored for the next document.
    if (canView) showChangesAs(this.services, this.firstMode(), { isChosen: false })
  }

  private firstMode(): string {
    const { customization, isEdit, isRestrictedEdit } = this.services.stores.storeAppOptions
    const configured =
      textMember(customization, 'review', 'reviewDisplay') || textMember(customization, 'reviewDisplay') || ''
    // The whole text must match, in upper or lower case. "FINAL" is accepted and becomes "final"
    // below, whereas "preview" leaves `known` undefined and the default applies.
    const [known] = /^(original|final|markup|simple)$/i.exec(configured) ?? []
    return (viewedMode(this.services) || known || (isEdit || isRestrictedEdit ? 'markup' : 'original')).toLowerCase()
  }
}
