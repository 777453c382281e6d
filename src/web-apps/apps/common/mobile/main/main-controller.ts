/**
 * Main controller of an application. It fills the stores with the host's configuration, opens the document, and shows
 * reports of the engine and the host as dialogs and notices.
 */

import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../../../../engine/common/base/constants/async-actions'
import {
  c_oZylError,
  concernsApp,
  type ErrorId,
  type ErrorLevel,
} from '../../../../../engine/common/base/constants/error-ids'
import { c_oZylRestrictionType } from '../../../../../engine/common/base/constants/restriction-type'
import { platform } from '../../../../../engine/common/base/platform'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { extensionOfFileType, type FileType } from '../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import { appVersion, compareVersions } from '../services/app-version'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import { Metric, MetricUnit, STORED_UNIT } from '../utils/metric'
import { isRecord, member, textMember } from '../utils/read-member'
import { ThemeColor } from '../utils/theme-color'
import type { InsertCommands } from '../view/drawings/insert-tabs'
import { describeDocument, restrictEditor } from './document-opening'
import { downloadType, saveFile } from './downloads'
import { ErrorMessages, errorTextName } from './error-messages'
import { leaveEditor } from './leave-editor'
import { LOADING_DOCUMENT } from './long-actions'
import { unitOfPlace } from './measurement-unit'
import { printFile } from './print-frame'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when the engine needs a yes or no. It continues when `reply` is called. */
    zyl_onConfirmAction: [kind: string, reply: (isConfirmed: boolean, isCancelled?: boolean) => void, data?: unknown]
    /** Raised when the document must be opened again in a newer version. */
    zyl_onUpdateVersion: [callback?: () => void]
    zyl_onServerVersion: [version: string]
    /** Raised when the engine needs the newest address of the document. */
    zyl_onRequestRefreshFile: []
  }
}

export class MainController {
  /** Id of this controller's own long action. */
  readonly LoadingDocument = LOADING_DOCUMENT
  readonly api: DocumentEditor
  editorConfig: Readonly<Record<string, unknown>> = {}
  _isDocReady = false
  needToUpdateVersion = false
  changeServerVersion = false

  protected readonly services: ApplicationServices
  /**
   * Keys of the title and text of each question that the engine can ask, by kind. The translated texts are in the
   * section "Main".
   */
  protected readonly questions = new Map<string, { title: string; text: string }>()
  /** Description of the open document, as received from the host. */
  private document: Readonly<Record<string, unknown>> = {}
  /** Whether the list of fonts can't be read, so that the texts of all documents are invisible. */
  private lacksFonts = false
  private readonly errors = new ErrorMessages(error => this.showError(error.id, error.level))

  constructor(editor: DocumentEditor, services: ApplicationServices) {
    this.api = editor
    this.services = services
    this.listenToHost()
    this.listenToEngine()
  }

  private listenToHost(): void {
    const { gateway, stores } = this.services
    gateway.on('init', data => this.init(member(data, 'config')))
    gateway.on('openDocument', data => this.openDocument(member(data, 'doc')))
    gateway.on('openDocumentFromBinary', data => {
      this.prepareOpening()
      this.api.zyl_openDocumentBytes(data instanceof ArrayBuffer ? new Uint8Array(data) : new Uint8Array())
    })
    gateway.on('refreshFile', newer => {
      if (!stores.storeAppOptions.canRequestRefreshFile || !isRecord(newer) || !textMember(newer, 'url')) return
      // Anything that the message lacks, such as the permissions, stays as it was. The user may have renamed the
      // document.
      this.openDocument({ ...this.document, ...stores.storeDocumentInfo.dataDoc, ...newer })
    })
    gateway.on('downloadAs', format => this.onDownloadAs(format))
    gateway.on('processRightsChange', data => void this.onProcessRightsChange(data))
    gateway.on('requestClose', () => void this.onRequestClose())
    gateway.on('grabFocus', () => this.services.extension.focusInput())
    gateway.on('blurFocus', () => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    })
    gateway.on('showMessage', data => {
      const message = textMember(data, 'msg')
      if (message) void this.alert('notcriticalErrorTitle', message)
    })
    gateway.on('insertImage', data => {
      const images = member(data, 'images')
      if (Array.isArray(images)) this.insertPictures(images.flatMap(image => textMember(image, 'url') ?? []))
    })
  }

  protected insertPictures(addresses: readonly string[]): void {
    if (hasCommands<InsertCommands>(this.api, 'AddImageUrl')) void this.api.AddImageUrl(addresses)
  }

  /** Title of the document without the file extension, or "document" if there is no title. */
  private get documentName(): string {
    return (this.services.stores.storeDocumentInfo.dataDoc?.title || 'document').replace(/\.[a-z]{1,5}$/i, '')
  }

  private listenToEngine(): void {
    const { api } = this
    const { gateway, stores, notifications } = this.services
    api.zyl_registerCallback('zyl_onDocumentContentReady', () => this.documentIsReady())
    api.zyl_registerCallback('zyl_onDocumentStateChanged', isModified => gateway.setDocumentModified(isModified))
    api.zyl_registerCallback('zyl_onUndoStateChanged', (canUndo, canRedo) => {
      stores.storeToolbarSettings.setCanUndo(canUndo)
      stores.storeToolbarSettings.setCanRedo(canRedo)
    })
    api.zyl_registerCallback('zyl_onDownloadUrl', (url, type, isSaveAs) => {
      // The host may be waiting for the document and would store the wrong file if it received one that a screen
      // requested.
      if (isSaveAs) void this.sendFile(url, type)
      else if (url && !stores.storeVersionHistory.isRestoring)
        saveFile(url, `${this.documentName}.${extensionOfFileType(type)}`)
    })
    api.zyl_registerCallback('zyl_onThemeColors', (theme, standard) => ThemeColor.setColors(theme, standard))
    api.zyl_registerCallback('zyl_onError', (id, level) => this.onError(id, level))
    api.zyl_registerCallback('zyl_onConfirmAction', (...question) => void this.onConfirmAction(...question))
    api.zyl_registerCallback('zyl_onStartAction', (...action) =>
      notifications.trigger('preloader:beginAction', ...action),
    )
    api.zyl_registerCallback('zyl_onEndAction', (...action) => notifications.trigger('preloader:endAction', ...action))
    api.zyl_registerCallback('zyl_onPrintUrl', printFile)
    api.zyl_registerCallback('zyl_onUpdateVersion', callback => void this.onUpdateVersion(callback))
    api.zyl_registerCallback('zyl_onServerVersion', version => this.onServerVersion(version))
    api.zyl_registerCallback('zyl_onRequestRefreshFile', () => {
      if (stores.storeAppOptions.canRequestRefreshFile) gateway.requestRefreshFile()
    })
  }

  /** Applies the host's configuration. The document follows in a separate message. */
  protected init(config: unknown): void {
    const { stores, notifications } = this.services
    const { storeAppOptions, storeApplicationSettings } = stores
    this.editorConfig = { ...this.editorConfig, ...(isRecord(config) ? config : {}) }
    storeAppOptions.setConfigOptions(this.editorConfig, { textAnonymous: this.text('textAnonymous') })
    if (textMember(this.editorConfig, 'lang')) this.api.zyl_setLocale(storeAppOptions.lang)
    const configuredMode = textMember(this.editorConfig, 'customization', 'macrosMode') ?? 'warn'
    storeApplicationSettings.changeMacrosSettings(
      this.storedInteger('de-mobile-macros-mode') ?? macroModes.get(configuredMode) ?? 0,
    )
    storeApplicationSettings.changeMacrosRequest(this.storedInteger('de-mobile-allow-macros-request') ?? 0)
    notifications.trigger('configOptionsFill')
    this.loadDefaultMetricSettings()
  }

  /** Returns a stored integer, or undefined if the value is missing or isn't a number. */
  private storedInteger(name: string): number | undefined {
    const value = Number.parseInt(this.services.storage.getItem(name) ?? '', 10)
    return Number.isNaN(value) ? undefined : value
  }

  loadDefaultMetricSettings(): void {
    const { storeAppOptions, storeApplicationSettings } = this.services.stores
    const chosen = Object.values(MetricUnit).find(unit => unit === this.storedInteger(STORED_UNIT))
    const unit = chosen ?? unitOfPlace(storeAppOptions, navigator.language)
    if (unit === undefined) return
    Metric.setCurrentMetric(unit)
    storeApplicationSettings.changeUnitMeasurement(unit)
  }

  protected openDocument(doc: unknown): void {
    this.document = isRecord(doc) ? doc : {}
    const described = describeDocument(doc, this.services.stores)
    this.prepareOpening()
    void this.api.zyl_openDocument(described)
  }

  /**
   * Prepares the screen for a new document. An earlier document that was rejected may have left an error message and a
   * locked editor.
   */
  private prepareOpening(): void {
    const { openPanels, stores } = this.services
    this.errors.clear()
    openPanels.closeAll()
    restrictEditor(this.api, stores.storeAppOptions)
    stores.storeToolbarSettings.setDisabledEditControls(false)
    // If another document is still loading, this one replaces it.
    this.endLoading()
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
    // Opening the document has closed an earlier message.
    if (this.lacksFonts) this.handleError(c_oZylError.ID.FontRegistryUnreadableError, c_oZylError.Level.Critical)
  }

  protected beginLoading(): void {
    const { notifications } = this.services
    notifications.trigger('preloader:beginAction', c_oZylAsyncActionType.BlockInteraction, this.LoadingDocument)
  }

  protected endLoading(): void {
    const { notifications } = this.services
    notifications.trigger('preloader:endAction', c_oZylAsyncActionType.BlockInteraction, this.LoadingDocument)
  }

  /** Writes the document for the host, which always receives an address. The address is empty if writing failed. */
  onDownloadAs(format: unknown): void {
    this.download(downloadType(this.api.kind, format), true)
  }

  /** Sends a written file to the host, and the document's bytes to a host that stores them. */
  private async sendFile(url: string, type: FileType): Promise<void> {
    const { gateway } = this.services
    gateway.downloadAs(url, extensionOfFileType(type))
    // In another format, the file can lack parts of the document.
    const isDocument = type === downloadType(this.api.kind, undefined)
    if (url && isDocument && this.editorConfig['canSaveDocumentToBinary'])
      gateway.saveDocument(await platform.fetchBytes(url))
  }

  protected download(type: FileType, isForHost: boolean): void {
    const options = new zyl_CDownloadOptions(type, true)
    options.zyl_setIsSaveAs(isForHost)
    void this.api.zyl_DownloadAs(options)
  }

  private onError(id: ErrorId, level: ErrorLevel): void {
    if (level === c_oZylError.Level.Critical || concernsApp(id)) {
      this.services.gateway.reportError(id, this.text(errorTextName(id)))
    }
    if (id === c_oZylError.ID.FontRegistryUnreadableError) this.lacksFonts = true
    this.handleError(id, level)
  }

  /** Shows an error to the user. After a critical one, the document can only be read. */
  private handleError(id: ErrorId, level: ErrorLevel): void {
    if (level === c_oZylError.Level.Critical) {
      this.endLoading()
      this.api.zyl_setRestriction(c_oZylRestrictionType.View)
      this.services.stores.storeToolbarSettings.setDisabledEditControls(true)
    }
    this.errors.add({ id, level })
  }

  private async showError(id: ErrorId, level: ErrorLevel): Promise<void> {
    const text = this.text(errorTextName(id))
    if (level !== c_oZylError.Level.Critical) return this.alert('notcriticalErrorTitle', text)
    const answers = [{ text: this.text('textClose') }, { text: this.text('textReload'), isBold: true }]
    const { dialogs, extension } = this.services
    const answer = await dialogs.ask({ title: this.text('criticalErrorTitle'), text, answers })
    if (answer === 1) extension.restart()
    if (answer !== 0 || this.api.isDocumentOpen) return
    this.leaveClosedDocument()
  }

  /** Leaves the editor after a document could not be opened. Without an app, the host closes the editor. */
  protected leaveClosedDocument(): void {
    const { extension, gateway } = this.services
    if (extension.hasNativePart) extension.goBack()
    else gateway.requestClose()
  }

  /** Asks the user a question of the engine. The reply to an unknown kind of question is no. */
  protected async onConfirmAction(kind: string, reply: (isConfirmed: boolean) => void, _data?: unknown): Promise<void> {
    const question = this.questions.get(kind)
    const answers = [{ text: this.text('textNo') }, { text: this.text('textYes'), isBold: true }]
    const answer =
      question &&
      (await this.services.dialogs.ask({ title: this.text(question.title), text: this.text(question.text), answers }))
    reply(answer === 1)
  }

  /**
   * Returns whether the server has a version with which this application doesn't work. The user is told about it only
   * once.
   */
  onServerVersion(version: string): boolean {
    if (this.changeServerVersion) return true
    if (version === appVersion() || compareVersions(version)) return false
    this.changeServerVersion = true
    if (this._isDocReady) this.disconnect()
    void this.alert('titleServerVersion', this.text('errorServerVersion')).then(() =>
      setTimeout(() => this.services.gateway.updateVersion()),
    )
    return true
  }

  async onUpdateVersion(callback?: () => void): Promise<void> {
    const { notifications, gateway } = this.services
    this.needToUpdateVersion = true
    this.endLoading()
    notifications.trigger('preloader:endAction', c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Open)
    this.disconnect()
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
    this.disconnect()
    if (isAlertOpen) return
    await this.alert('notcriticalErrorTitle', textMember(data, 'message') || this.text('warnProcessRightsChange'))
    storeAppOptions.changeEditingRights(false)
  }

  /** Closes the open panels and disables all buttons for changes, because later changes would not be kept. */
  private disconnect(): void {
    const { stores, openPanels, notifications } = this.services
    // In a later call, the message about the lost connection may still be open.
    if (!stores.users.isDisconnected) openPanels.closeAll()
    stores.users.resetDisconnected(true)
    stores.storeAppOptions.endEditing()
    notifications.trigger('api:disconnect')
  }

  onRequestClose(): Promise<void> {
    return leaveEditor(this.services)
  }

  protected alert(titleName: string, text: string): Promise<void> {
    return this.services.dialogs.alert({ title: this.text(titleName), text }, this.text('textOk'))
  }

  /** Returns a text from the section "Main". */
  protected text(name: string): string {
    return this.services.translation.t(`Main.${name}`)
  }
}

const macroModes = new Map([
  ['enable', 1],
  ['disable', 2],
])
