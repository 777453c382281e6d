import { platform } from '../../../../../engine/common/base/platform'
import { mayLeave } from '../main/leave-editor'
import type { ApplicationServices } from '../services/application-services'
import type { DocumentVersion } from '../stores/version-history-store'
import { member, textMember } from '../utils/read-member'
import { historyRecords } from './history-records'

/** In ms: hosts give addresses that do not last. */
const addressLifetime = 300_000

/** By the type of the editor; the others show no versions. */
const fileTypes = new Map([
  ['de', 'docx'],
  ['sse', 'xlsx'],
  ['pe', 'pptx'],
])

/** Asks the host for the versions of the document, shows them, and brings one back. */
export class VersionHistoryController {
  private readonly services: ApplicationServices

  constructor(services: ApplicationServices) {
    this.services = services
    const { gateway, notifications, stores } = services
    const { storeAppOptions: options } = stores
    gateway.on('refreshHistory', message => options.canUseHistory && void this.takeHistory(member(message, 'data')))
    gateway.on('setHistoryData', message => options.canUseHistory && void this.takeVersion(member(message, 'data')))
    // Another document has another history.
    notifications.on('document:ready', () => this.forget())
  }

  private get store() {
    return this.services.stores.storeVersionHistory
  }

  /** From now on the document can only be read. */
  enter(): void {
    const editor = this.services.editorApi.get()
    editor?.zyl_enableKeyEvents(false)
    editor?.zyl_coAuthoringDisconnect()
    if (this.store.arrVersions.length === 0) this.services.gateway.requestHistory()
  }

  /** The user goes on with the document itself. */
  async leave(): Promise<void> {
    const { editorApi, stores } = this.services
    const editor = editorApi.get()
    this.store.changeVersion(null)
    this.store.changeVersionHistoryMode(false)
    await editor?.zyl_leaveRevision()
    // The host may have ended editing meanwhile.
    if (!stores.storeAppOptions.hasEditingEnded) editor?.resumeSession()
    editor?.zyl_enableKeyEvents(true)
  }

  select(version: DocumentVersion): void {
    const { gateway } = this.services
    this.store.changeVersion(version)
    const isFresh = platform.now() - (version.urlGetTime ?? 0) <= addressLifetime
    if (version.url !== undefined && isFresh) this.show(version.url)
    else gateway.requestHistoryData(version.revision)
  }

  async restore(version: DocumentVersion): Promise<void> {
    const { dialogs, gateway } = this.services
    const answer = await dialogs.ask({
      title: this.text('titleWarningRestoreVersion'),
      text: this.text('textWarningRestoreVersion'),
      answers: [{ text: this.text('textCancel'), isBold: true }, { text: this.text('textRestore') }],
    })
    if (answer !== 1) return
    await this.leave()
    if (!(await mayLeave(this.services))) return
    this.forget()
    gateway.requestRestore(version.revision, undefined, version.fileType)
  }

  private async takeHistory(data: unknown): Promise<void> {
    const { stores } = this.services
    const history = member(data, 'history')
    const error = textMember(data, 'error')
    if (error || !Array.isArray(history)) {
      for (const version of this.store.arrVersions) version.canRestore = false
      return this.warn(error || this.text('txtErrorLoadHistory'))
    }
    const versions = historyRecords(history, {
      currentVersion: member(data, 'currentVersion'),
      canRestore: stores.storeAppOptions.canHistoryRestore,
      fileType: fileTypes.get(globalThis.editorType) ?? '',
      textAnonymous: this.text('textAnonymous'),
    })
    this.store.setVersions(versions)
  }

  /** Answers can come in any order: only the version that the user has tapped last is shown. */
  private async takeVersion(data: unknown): Promise<void> {
    const error = textMember(data, 'error')
    if (error) return this.warn(error)
    const revision = Number(member(data, 'version'))
    const url = textMember(data, 'url') || textMember(data, 'previous', 'url')
    if (!url) return
    for (const version of this.store.findRevisions(revision)) {
      version.url = url
      version.urlGetTime = platform.now()
    }
    if (this.store.isVersionHistoryMode && this.store.currentVersion?.revision === revision) this.show(url)
  }

  private show(url: string): void {
    void this.services.editorApi.get()?.zyl_showRevision({ url })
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
