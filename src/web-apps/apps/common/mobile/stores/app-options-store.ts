import { makeAutoObservable } from 'mobx'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { isRecord, member, textMember } from '../utils/read-member'
import { type AppRights, appRights } from './app-rights'

type Section = Readonly<Record<string, unknown>>

/** Flags that the configuration gives under the same name; absent is off. */
const configuredFlags = [
  'canAutosave',
  'canCoAuthoring',
  'canHistoryClose',
  'canHistoryRestore',
  'canLiveView',
  'canRename',
  'canRequestClose',
  'canRequestEditRights',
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

/** Options and rights of the application, filled from the host's two messages. */
export class AppOptionsStore implements AppRights, ConfiguredFlags {
  /** The editor's configuration as the host gave it. */
  config: Section = {}
  customization: Section = {}
  /** `group` is empty for a user without one. */
  user = { id: '', name: '', group: '' }
  lang = 'en'
  location: string | undefined = undefined
  /** A language tag, or its number. */
  region: string | undefined = undefined
  fileKey = ''
  sharingSettingsUrl: string | undefined = undefined
  /** Version of the server. */
  buildVersion: string | undefined = undefined
  wopi: Section | undefined = undefined

  /** False until the host has said what the user may do. */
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
  canRequestRefreshFile = false
  canRequestSaveAs = false
  canRequestSharingSettings = false
  canUpdateVersion = false
  canUseHistory = false
  canUseReviewPermissions = false
  canViewReview = false
  isOffline = false

  /** The document is there to be filled in. */
  isForm = false
  isFileEncrypted = false
  isProtected = false
  /** A `c_oZylEDocProtect` value. */
  typeProtection = 0
  isMobileView = true
  isDrawMode = false
  /** While the message about it shows. */
  lostEditingRights = false
  /** For good: what the user changes from now on would not be kept. */
  hasEditingEnded = false
  readerMode = false
  isDocReady = false
  isFavorite = false

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** The text itself. Comments and forms have rights of their own. */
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

  /** The first message. What the document permits is not known yet, so the rights are those of the mode alone. */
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
    this.lang = textMember(config, 'lang') || 'en'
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

  /** The second message, before the document is opened. */
  setDocumentPermissions(permissions: unknown, fileKey?: string): void {
    Object.assign(this, appRights(this.config, permissions, { recordsChanges: globalThis.editorType === 'de' }))
    // The user may not review the changes of everybody.
    if (Array.isArray(member(permissions, 'reviewGroups'))) this.canUseReviewPermissions = true
    this.areRightsKnown = true
    if (fileKey !== undefined) this.fileKey = fileKey
  }
}
