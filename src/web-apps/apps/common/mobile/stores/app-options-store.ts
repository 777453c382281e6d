import { makeAutoObservable } from 'mobx'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { languageTagOf } from '../utils/language-tag'
import { isRecord, member, textMember } from '../utils/read-member'
import { type AppRights, appRights } from './app-rights'

type Section = Readonly<Record<string, unknown>>

/** Options that have the same name in the configuration. Missing ones are false. */
const configuredFlags = [
  'canAutosave',
  'canCoAuthoring',
  'canHistoryClose',
  'canHistoryRestore',
  'canLiveView',
  'canRename',
  'canRequestClose',
  'canRequestEditRights',
  'canRequestReferenceData',
  'canRequestRefreshFile',
  'canRequestSaveAs',
  'canRequestSharingSettings',
  'canUpdateVersion',
  'canUseHistory',
  'canUseReviewPermissions',
  'canViewReview',
  'isOffline',
] as const
type ConfiguredFlags = Record<(typeof configuredFlags)[number], boolean>

/** Options and rights of the application. Two messages of the host fill them: the configuration and the document. */
export class AppOptionsStore implements AppRights, ConfiguredFlags {
  /** Configuration of the editor, as received from the host. */
  config: Section = {}
  customization: Section = {}
  /** Current user. `group` is empty if the user has none. */
  user = { id: '', name: '', group: '' }
  /** Valid language tag, such as "de-DE". */
  lang = 'en'
  location: string | undefined = undefined
  /** Language tag or language code, such as "de-DE" or "1031". */
  region: string | undefined = undefined
  fileKey = ''
  sharingSettingsUrl: string | undefined = undefined
  /** Version of the server. */
  buildVersion: string | undefined = undefined
  wopi: Section | undefined = undefined

  /** Whether the host has already sent its configuration, on which the user's rights depend. */
  areRightsKnown = false
  isEdit = false
  canReview = false
  canComments = false
  canFillForms = false
  isReviewOnly = false
  isRestrictedEdit = false
  isViewer = true
  canCopy = true
  canDownload = true
  canPrint = true
  canEditComments = true
  canDeleteComments = true
  canBranding = false
  canViewComments = false

  canAutosave = false
  canCoAuthoring = false
  canHistoryClose = false
  canHistoryRestore = false
  canLiveView = false
  canRename = false
  canRequestClose = false
  canRequestEditRights = false
  canRequestReferenceData = false
  canRequestRefreshFile = false
  canRequestSaveAs = false
  canRequestSharingSettings = false
  canUpdateVersion = false
  canUseHistory = false
  canUseReviewPermissions = false
  canViewReview = false
  isOffline = false

  /** Whether the document is a form for filling in. */
  isForm = false
  isFileEncrypted = false
  isProtected = false
  /** Kind of protection, as a `c_oZylEDocProtect` value. */
  typeProtection = 0
  isMobileView = true
  isDrawMode = false
  /** Whether the message about withdrawn editing rights is open. */
  lostEditingRights = false
  /** Whether editing has ended for good, because later changes would not be kept. */
  hasEditingEnded = false
  readerMode = false
  isDocReady = false
  isFavorite = false

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** Whether the text itself can be changed. Comments and forms have their own rights. */
  get canEditText(): boolean {
    const isRecorded = this.typeProtection === c_oZylEDocProtect.TrackedChanges && !this.isViewer
    return this.isEdit && !this.hasEditingEnded && (!this.isProtected || isRecorded)
  }

  setEncryptionFile(flag: boolean): void {
    this.isFileEncrypted = flag
  }

  setProtection(flag: boolean): void {
    this.isProtected = flag
  }

  setTypeProtection(type: number): void {
    this.typeProtection = type
  }

  changeMobileView(): void {
    this.isMobileView = !this.isMobileView
  }

  changeViewerMode(flag: boolean): void {
    this.isViewer = flag
  }

  changeDrawMode(flag: boolean): void {
    this.isDrawMode = flag
  }

  changeCanViewComments(flag: boolean): void {
    this.canViewComments = flag
  }

  changeEditingRights(flag: boolean): void {
    this.lostEditingRights = flag
  }

  endEditing(): void {
    this.hasEditingEnded = true
  }

  changeReaderMode(): void {
    this.readerMode = !this.readerMode
  }

  changeDocReady(flag: boolean): void {
    this.isDocReady = flag
  }

  setCanViewReview(flag: boolean): void {
    this.canViewReview = flag
  }

  setForm(flag: boolean): void {
    this.isForm = flag
  }

  setFavorite(flag: boolean): void {
    this.isFavorite = flag
  }

  /**
   * Applies the configuration, which is the host's first message. The document's permissions are not known yet, so the
   * rights depend on the configuration alone.
   */
  setConfigOptions(config: unknown, texts: { readonly textAnonymous?: string } = {}): void {
    const section = (name: string) => {
      const value = member(config, name)
      return isRecord(value) ? value : undefined
    }
    this.config = isRecord(config) ? config : {}
    this.customization = section('customization') ?? {}
    this.user = {
      id: String(member(config, 'user', 'id') ?? ''),
      name: textMember(config, 'user', 'name') || (texts.textAnonymous ?? ''),
      group: textMember(config, 'user', 'group') ?? '',
    }
    this.lang = languageTagOf(textMember(config, 'lang') ?? '')
    this.location = textMember(config, 'location')
    const region = member(config, 'region')
    this.region = typeof region === 'string' || typeof region === 'number' ? String(region) : undefined
    this.sharingSettingsUrl = textMember(config, 'sharingSettingsUrl')
    this.buildVersion = textMember(config, 'buildVersion')
    this.wopi = section('wopi')
    this.canBranding = isRecord(this.customization['customer']) || isRecord(this.customization['logo'])
    for (const flag of configuredFlags) this[flag] = Boolean(member(config, flag))
    this.canViewComments = Boolean(member(config, 'canViewComments') ?? this.customization['comments'] ?? true)
    this.setDocumentPermissions(undefined)
  }

  /** Applies the permissions in the host's second message, before the document is opened. */
  setDocumentPermissions(permissions: unknown, fileKey?: string): void {
    Object.assign(this, appRights(this.config, permissions, { recordsChanges: globalThis.editorType === 'de' }))
    // If the host sends review groups, the user may not review everybody's changes.
    if (Array.isArray(member(permissions, 'reviewGroups'))) this.canUseReviewPermissions = true
    this.areRightsKnown = true
    if (fileKey !== undefined) this.fileKey = fileKey
  }
}
