import { platform } from '../../../../../engine/common/base/platform'
import { c_oZylFileType, fileTypeOfExtension } from '../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import { mayLeave } from '../main/leave-editor'
import type { ApplicationServices } from '../services/application-services'
import type { DocumentVersion } from '../stores/version-history-store'
import { member, textMember } from '../utils/read-member'
import { historyRecords } from './history-records'

/** Time for which the address of a version is used, in ms. Hosts give addresses that expire. */
const addressLifetime = 300_000

/** File types of the versions, by type of the editor. Other editors show no versions. */
const fileTypes = new Map([
  ['de', 'docx'],
  ['sse', 'xlsx'],
  ['pe', 'pptx'],
])

/** Gets the versions of the document from the host, shows them, and restores one of them. */
export class VersionHistoryController {
  private readonly services: ApplicationServices
  /** Number of the version that is open in the editor, as given by the host. */
  private hostVersion: unknown

  constructor(services: ApplicationServices) {
    this.services = services
    const { gateway, notifications, stores } = services
    const { storeAppOptions: options } = stores
    gateway.on('refreshHistory', message => options.canUseHistory && void this.storeHistory(member(message, 'data')))
    gateway.on('setHistoryData', message => options.canUseHistory && void this.storeVersion(member(message, 'data')))
    // Each document has its own history.
    notifications.on('document:ready', () => this.forget())
  }

  private get store() {
    return this.services.stores.storeVersionHistory
  }

  /** Starts the version history. From now on the document can only be read. */
  enter(): void {
    const editor = this.services.editorApi.get()
    editor?.zyl_enableKeyEvents(false)
    editor?.zyl_coAuthoringDisconnect()
    editor?.zyl_registerCallback('zyl_onExpiredToken', this.askAgain)
    if (this.store.arrVersions.length === 0) this.services.gateway.requestHistory()
    else this.selectHostVersion()
  }

  /** Ends the version history, and lets the user continue with the document itself. */
  async leave(): Promise<void> {
    const { editorApi, stores } = this.services
    const editor = editorApi.get()
    editor?.zyl_unregisterCallback('zyl_onExpiredToken', this.askAgain)
    this.store.changeVersion(null)
    this.store.changeVersionHistoryMode(false)
    await editor?.zyl_leaveRevision()
    // The host may have ended editing in the meantime.
    if (!stores.storeAppOptions.hasEditingEnded) editor?.resumeSession()
    editor?.zyl_enableKeyEvents(true)
  }

  select(version: DocumentVersion): void {
    const { gateway } = this.services
    this.store.changeVersion(version)
    const isFresh = platform.now() - (version.urlGetTime ?? 0) <= addressLifetime
    if (version.url !== undefined && isFresh) this.show(version.url, false)
    else gateway.requestHistoryData(version.revision)
  }

  /** Shows the version that is open in the editor, unless the user already looks at one. */
  private selectHostVersion(): void {
    const { isVersionHistoryMode, currentVersion, arrVersions } = this.store
    const version = arrVersions.find(({ revision }) => String(revision) === String(this.hostVersion))
    if (version && isVersionHistoryMode && !currentVersion) this.select(version)
  }

  private readonly askAgain = (): void => {
    const { currentVersion } = this.store
    if (currentVersion) this.services.gateway.requestHistoryData(currentVersion.revision)
  }

  /** Restores a version. The result of a single change has no file at the host, so it is written while it is shown. */
  async restore({ isRevision, revision, fileType }: DocumentVersion): Promise<void> {
    if (isRevision && !(await this.confirmsRestoring())) return
    const url = isRevision ? undefined : await this.writeShown(fileType)
    // The user has already been told why there is no file.
    if (url === '') return
    await this.leave()
    if (!(await mayLeave(this.services))) return
    this.forget()
    this.services.gateway.requestRestore(revision, url, fileType)
  }

  private async confirmsRestoring(): Promise<boolean> {
    const { dialogs } = this.services
    const answer = await dialogs.ask({
      title: this.text('titleWarningRestoreVersion'),
      text: this.text('textWarningRestoreVersion'),
      answers: [{ text: this.text('textCancel'), isBold: true }, { text: this.text('textRestore') }],
    })
    return answer === 1
  }

  /** Writes the shown version to a file and returns its address, or an empty string if that fails. */
  private async writeShown(fileType: string): Promise<string> {
    const editor = this.services.editorApi.get()
    let address = ''
    const storeAddress = (url: string): void => void (address = url)
    editor?.zyl_registerCallback('zyl_onDownloadUrl', storeAddress)
    this.store.setRestoring(true)
    await editor?.zyl_DownloadAs(new zyl_CDownloadOptions(fileTypeOfExtension(fileType) ?? c_oZylFileType.DOCX, true))
    this.store.setRestoring(false)
    editor?.zyl_unregisterCallback('zyl_onDownloadUrl', storeAddress)
    return address
  }

  private async storeHistory(data: unknown): Promise<void> {
    const { stores } = this.services
    const history = member(data, 'history')
    const error = textMember(data, 'error')
    if (error || !Array.isArray(history)) {
      for (const version of this.store.arrVersions) version.canRestore = false
      return this.warn(error || this.text('txtErrorLoadHistory'))
    }
    this.hostVersion = member(data, 'currentVersion')
    const versions = historyRecords(history, {
      currentVersion: this.hostVersion,
      canRestore: stores.storeAppOptions.canHistoryRestore,
      canDownload: stores.storeAppOptions.canDownload,
      buildVersion: stores.storeAppOptions.buildVersion,
      fileType: fileTypes.get(globalThis.editorType) ?? '',
      textAnonymous: this.text('textAnonymous'),
    })
    this.store.setVersions(versions)
    this.selectHostVersion()
  }

  /**
   * Stores the address of a version, and shows it if the user has tapped this version last. The host's replies can come
   * in any order.
   */
  private async storeVersion(data: unknown): Promise<void> {
    const error = textMember(data, 'error')
    if (error) return this.warn(error)
    const revision = Number(member(data, 'version'))
    const url = textMember(data, 'url') || textMember(data, 'previous', 'url')
    if (!url) return
    for (const version of this.store.findRevisions(revision)) {
      version.url = url
      version.fileType = textMember(data, 'fileType') || version.fileType
      version.urlGetTime = platform.now()
    }
    if (this.store.isVersionHistoryMode && this.store.currentVersion?.revision === revision) this.show(url, true)
  }

  private show(url: string, isRequested: boolean): void {
    void this.services.editorApi.get()?.zyl_showRevision({ url, isRequested })
  }

  private forget(): void {
    this.store.changeVersionHistoryMode(false)
    this.store.changeVersion(null)
    this.store.setVersions([])
  }

  private warn(text: string): Promise<void> {
    return this.services.dialogs.alert({ title: this.text('notcriticalErrorTitle'), text }, this.text('textOk'))
  }

  private text(name: string): string {
    return this.services.translation.t(`Common.VersionHistory.${name}`)
  }
}
