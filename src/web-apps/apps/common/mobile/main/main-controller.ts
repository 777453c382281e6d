/**
 * The controller at the root of an application: fills the stores from what the host says, opens the document, and turns
 * what the engine and the host report into dialogs, notices and messages.
 */

import { c_oZylError, type ErrorId, type ErrorLevel } from '../../../../../engine/common/base/constants/error-ids'
import { c_oZylRestrictionType } from '../../../../../engine/common/base/constants/restriction-type'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { LanguageInfo } from '../lang/language-info'
import { appVersion, compareVersions } from '../services/app-version'
import type { ApplicationServices } from '../services/application-services'
import type { AppRights } from '../stores/app-rights'
import { Metric, unitOfRegion } from '../utils/metric'
import { isRecord, member, textMember } from '../utils/read-member'
import { serveDownloads } from './downloads'
import { errorTextName } from './error-texts'
import { leaveEditor } from './leave-editor'
import { AsyncAction, AsyncActionKind } from './long-actions'
import { printFile } from './print-frame'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The engine needs a yes or no; it goes on when the reply is called. */
    zyl_onConfirmAction: [kind: string, reply: (isConfirmed: boolean) => void]
    /** A file of the document that can be printed is ready. */
    zyl_onPrintUrl: [address: string]
    /** The document has to be opened again in a newer version. */
    zyl_onUpdateVersion: [callback?: () => void]
    zyl_onServerVersion: [version: string]
    /** The engine asks for the document's newest address. */
    zyl_onRequestRefreshFile: []
  }
}

/** The keys under which an application's locale file has the texts that all have in common. */
export interface TextSections {
  readonly main: string
  readonly toolbar: string
}

export class MainController {
  /** The id of this controller's own long action. */
  readonly LoadingDocument = AsyncAction.LoadingDocument
  readonly api: DocumentEditor
  editorConfig: Readonly<Record<string, unknown>> = {}
  _isDocReady = false
  needToUpdateVersion = false
  changeServerVersion = false

  protected readonly services: ApplicationServices
  protected readonly sections: TextSections
  /** Questions of the engine by their kind, as keys of title and text in the main section. */
  protected readonly questions = new Map<string, { title: string; text: string }>()
  private shownError: ErrorId | undefined

  constructor(editor: DocumentEditor, services: ApplicationServices, sections: TextSections) {
    this.api = editor
    this.services = services
    this.sections = sections
    this.listenToHost()
    this.listenToEngine()
    serveDownloads(services)
  }

  private listenToHost(): void {
    const { gateway } = this.services
    gateway.on('init', data => this.init(member(data, 'config')))
    gateway.on('openDocument', data => this.openDocument(member(data, 'doc')))
    gateway.on('openDocumentFromBinary', data => {
      this.prepareOpening()
      this.api.zyl_openDocumentBytes(data instanceof ArrayBuffer ? new Uint8Array(data) : new Uint8Array())
    })
    gateway.on('processRightsChange', data => void this.onProcessRightsChange(data))
    gateway.on('requestClose', () => void this.onRequestClose())
  }

  private listenToEngine(): void {
    const { api } = this
    const { gateway, stores } = this.services
    api.zyl_registerCallback('zyl_onDocumentContentReady', () => this.documentIsReady())
    api.zyl_registerCallback('zyl_onDocumentStateChanged', isModified => gateway.setDocumentModified(isModified))
    api.zyl_registerCallback('zyl_onUndoStateChanged', (canUndo, canRedo) => {
      stores.storeToolbarSettings.setCanUndo(canUndo)
      stores.storeToolbarSettings.setCanRedo(canRedo)
    })
    api.zyl_registerCallback('zyl_onError', (id, level) => void this.onError(id, level))
    api.zyl_registerCallback('zyl_onConfirmAction', (kind, reply) => void this.onConfirmAction(kind, reply))
    api.zyl_registerCallback('zyl_onPrintUrl', printFile)
    api.zyl_registerCallback('zyl_onUpdateVersion', callback => void this.onUpdateVersion(callback))
    api.zyl_registerCallback('zyl_onServerVersion', version => this.onServerVersion(version))
  }

  /** The host's configuration; the document follows in a message of its own. */
  protected init(config: unknown): void {
    const { stores, storage, notifications, gateway } = this.services
    const { storeAppOptions, storeApplicationSettings } = stores
    this.editorConfig = { ...this.editorConfig, ...(isRecord(config) ? config : {}) }
    storeAppOptions.setConfigOptions(this.editorConfig, { textAnonymous: this.text('textAnonymous') })
    if (textMember(this.editorConfig, 'lang')) this.api.zyl_setLocale(storeAppOptions.lang)

    const storedMode = storage.getItem('de-mobile-macros-mode')
    const configuredMode = textMember(this.editorConfig, 'customization', 'macrosMode') ?? 'warn'
    storeApplicationSettings.changeMacrosSettings(
      storedMode === null ? (macroModes.get(configuredMode) ?? 0) : Number.parseInt(storedMode, 10) || 0,
    )
    const request = storage.getItem('de-mobile-allow-macros-request') ?? '0'
    storeApplicationSettings.changeMacrosRequest(Number.parseInt(request, 10) || 0)

    notifications.trigger('configOptionsFill')
    this.loadDefaultMetricSettings()
    if (storeAppOptions.canRequestRefreshFile) {
      gateway.on('refreshFile', document => {
        if (textMember(document, 'url')) this.openDocument(document)
      })
      this.api.zyl_registerCallback('zyl_onRequestRefreshFile', () => gateway.requestRefreshFile())
    }
  }

  protected openDocument(doc: unknown): void {
    const { storeAppOptions, storeDocumentInfo } = this.services.stores
    storeAppOptions.setDocumentPermissions(member(doc, 'permissions'), textMember(doc, 'key') ?? '')
    storeDocumentInfo.setDataDoc({ title: textMember(doc, 'title') ?? '', fileType: textMember(doc, 'fileType') ?? '' })
    this.prepareOpening()
    void this.api.zyl_openDocument({ doc: { url: textMember(doc, 'url') ?? '' } })
  }

  /** A document that was refused before may have left the editor closed, and a message about it. */
  private prepareOpening(): void {
    const { panels, stores } = this.services
    panels.closeAll()
    restrictEditor(this.api, stores.storeAppOptions)
    stores.storeToolbarSettings.setDisabledEditControls(false)
    this.beginLoading()
  }

  protected documentIsReady(): void {
    const { stores, gateway, notifications } = this.services
    this._isDocReady = true
    this.endLoading()
    stores.storeAppOptions.changeDocReady(true)
    stores.storeToolbarSettings.setDisabledControls(false)
    gateway.documentReady()
    notifications.trigger('document:ready')
  }

  protected beginLoading(): void {
    this.services.notifications.trigger('preloader:beginAction', AsyncActionKind.BlockInteraction, this.LoadingDocument)
  }

  protected endLoading(): void {
    this.services.notifications.trigger('preloader:endAction', AsyncActionKind.BlockInteraction, this.LoadingDocument)
  }

  /** Canada and the United States measure in inches; elsewhere the unit stays as it is. */
  loadDefaultMetricSettings(): void {
    const { location, region, lang } = this.services.stores.storeAppOptions
    const unit = unitOfRegion(location ?? regionOf(region, lang))
    if (unit === undefined) return
    Metric.setCurrentMetric(unit)
    this.services.stores.storeApplicationSettings.changeUnitMeasurement(unit)
  }

  /** One dialog at a time, and the same error not twice in a row. */
  private async onError(id: ErrorId, level: ErrorLevel): Promise<void> {
    const { gateway, dialogs, stores } = this.services
    const text = this.text(errorTextName(id))
    const isCritical = level === c_oZylError.Level.Critical
    if (isCritical) {
      this.endLoading()
      this.api.zyl_setRestriction(c_oZylRestrictionType.View)
      stores.storeToolbarSettings.setDisabledEditControls(true)
      gateway.reportError(id, text)
    }
    if (this.shownError !== undefined) return
    this.shownError = id
    if (!isCritical) {
      await dialogs.alert({ title: this.text('notcriticalErrorTitle'), text }, this.text('textOk'))
    } else {
      const answers = [{ text: this.text('textClose') }, { text: this.text('textReload'), isBold: true }]
      const answer = await dialogs.ask({ title: this.text('criticalErrorTitle'), text, answers })
      if (answer === 0 && !this.api.isDocumentOpen) this.services.extension.goBack()
      if (answer === 1) this.services.extension.restart()
    }
    this.shownError = undefined
  }

  private async onConfirmAction(kind: string, reply: (isConfirmed: boolean) => void): Promise<void> {
    const question = this.questions.get(kind)
    const answers = [{ text: this.text('textNo') }, { text: this.text('textYes'), isBold: true }]
    const answer =
      question &&
      (await this.services.dialogs.ask({
        title: this.text(question.title),
        text: this.text(question.text),
        answers,
      }))
    reply(answer === 1)
  }

  /** Answers whether the user knows that the server has another version, from now or from before. */
  onServerVersion(version: string): boolean {
    if (this.changeServerVersion) return true
    if (version === appVersion() || compareVersions(version)) return false
    this.changeServerVersion = true
    if (this._isDocReady) this.services.notifications.trigger('api:disconnect')
    void this.alert('titleServerVersion', this.text('errorServerVersion')).then(() =>
      setTimeout(() => this.services.gateway.updateVersion()),
    )
    return true
  }

  async onUpdateVersion(callback?: () => void): Promise<void> {
    const { notifications, gateway } = this.services
    this.needToUpdateVersion = true
    this.endLoading()
    notifications.trigger('preloader:endAction', AsyncActionKind.BlockInteraction, AsyncAction.Open)
    notifications.trigger('api:disconnect')
    await this.alert('titleUpdateVersion', this.text('errorUpdateVersion'))
    gateway.updateVersion()
    callback?.call(this)
    if (this.editorConfig['canUpdateVersion']) this.beginLoading()
  }

  async onProcessRightsChange(data: unknown): Promise<void> {
    if (member(data, 'enabled') !== false) return
    const { storeAppOptions } = this.services.stores
    const isAlertOpen = storeAppOptions.lostEditingRights
    storeAppOptions.changeEditingRights(!isAlertOpen)
    this.api.zyl_coAuthoringDisconnect()
    this.services.notifications.trigger('api:disconnect')
    if (isAlertOpen) return
    await this.alert('notcriticalErrorTitle', textMember(data, 'message') || this.text('warnProcessRightsChange'))
    storeAppOptions.changeEditingRights(false)
  }

  onRequestClose(): Promise<void> {
    return leaveEditor(this.services, this.sections.toolbar)
  }

  private alert(titleName: string, text: string): Promise<void> {
    return this.services.dialogs.alert({ title: this.text(titleName), text }, this.text('textOk'))
  }

  /** A text of the application's main section. */
  protected text(name: string): string {
    return this.services.translation.t(`${this.sections.main}.${name}`)
  }
}

const macroModes = new Map([
  ['enable', 1],
  ['disable', 2],
])

/** What the screens hide, the engine refuses too. */
function restrictEditor(editor: DocumentEditor, rights: AppRights): void {
  const { None, View, OnlyComments, OnlyForms } = c_oZylRestrictionType
  if (rights.isEdit) return editor.zyl_setRestriction(None)
  editor.zyl_setRestriction(rights.canComments || rights.canFillForms ? None : View)
  if (rights.canComments) editor.zyl_addRestriction(OnlyComments)
  if (rights.canFillForms) editor.zyl_addRestriction(OnlyForms)
}

function regionOf(region: string | undefined, lang: string): string {
  if (region) {
    const [tag] = LanguageInfo.getLocalLanguageName(Number(region))
    return lastPart(tag || region)
  }
  return lastPart(lang) || lastPart(navigator.language)
}

/** The country of a language tag; empty when it names none. */
function lastPart(tag: string): string {
  const parts = tag.split(/[-_]/)
  return parts.length > 1 ? (parts.at(-1) ?? '') : ''
}
