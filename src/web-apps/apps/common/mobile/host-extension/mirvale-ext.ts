import type { AppInfo } from '../../../../../editor91/app-info'
import type { MirvaleExt } from '../../../../../editor91/editor-frame'
import type { BridgeArgument } from '../../../../../editor91/native-bridge'
import { withoutSecrets } from '../../../../../editor91/shareable-text'
import { c_oZylMergeOptions } from '../../../../../engine/common/base/constants/merge-options'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'
import { EDITOR_ERROR, watchScriptErrors } from '../boot/script-error-watch'
import type { EditorApi, Gateway } from '../services/contracts'
import type { Dialogs } from '../ui/dialogs'
import { isCellEditor, mergeCells, sheetsInfo, type CellCommands, type CellInfo } from './cell-queries'
import { EditorInputHelper } from './editor-input-helper'
import { fontSizeList, fontSizeName, resortFonts } from './font-lists'
import { clearUnloadGuard } from './host-page-access'
import { SaveQueue } from './save-queue'

const DEFAULT_HEAD_LENGTH = 50

type Translate = (key: string) => string

interface Surroundings {
  readonly frame: Window
  readonly documentType: DocumentKind
  readonly appInfo: AppInfo
  readonly gateway: Gateway
  readonly editorApi: EditorApi<DocumentEditor>
}

/**
 * Connection between the frame and the app. It is the global `MirvaleExt` of the frame. The host page passes the app's
 * calls to it, and the screens and the engine call the app through it.
 */
export class FrameExtension implements MirvaleExt {
  readonly AppInfo: AppInfo
  /**
   * Kind of document that this frame edits. The page address may name it differently, or contain only the file type.
   */
  readonly documentType: DocumentKind
  readonly enableSpellCheck = false
  readonly resortFonts = resortFonts
  /** Stores of the application. Only the screens know their type. */
  stores: unknown

  private readonly saveQueue: SaveQueue
  private readonly input: EditorInputHelper
  private readonly frame: Window
  private readonly editorApi: EditorApi<DocumentEditor>
  private translate: Translate = key => key
  private closePopup: (() => void) | undefined
  private dialogs: Pick<Dialogs, 'ask'> | undefined

  constructor({ frame, documentType, appInfo, gateway, editorApi }: Surroundings) {
    this.AppInfo = appInfo
    this.documentType = documentType
    this.frame = frame
    this.editorApi = editorApi
    this.saveQueue = new SaveQueue({
      gateway,
      editor: () => editorApi.get(),
      callApp: (operation, ...args) => this.callApp(operation, ...args),
    })
    this.input = new EditorInputHelper(
      () => this.cells(),
      () => this.isKeyboardVisible,
    )
    if (!appInfo.debug) watchScriptErrors(frame, EDITOR_ERROR, (code, text) => this.editorErr(code, text))
  }

  // Information from the app, and calls to it

  /** Whether the app runs on a tablet. False if the app can't tell. */
  get isTablet(): boolean {
    try {
      return Boolean(this.callApp('isTablet'))
    } catch {
      return false
    }
  }

  get isInGlobal(): boolean {
    return Boolean(this.AppInfo.isInGlobal)
  }

  get inPreview(): boolean {
    return Boolean(this.AppInfo.preview)
  }

  /** Address of the folder with the font resources. */
  get fontsHost(): string {
    return this.AppInfo.fontsHost
  }

  get FontAllJSPath(): string {
    return `${this.fontsHost}/AllFonts.js`
  }

  get FontPath(): string {
    return `${this.fontsHost}/fonts/`
  }

  get FontPreviewImg(): string {
    return `${this.fontsHost}/fonts_thumbnail.png`
  }

  get isKeyboardVisible(): boolean {
    return Boolean(this.callApp('isKeyboardVisible'))
  }

  /** Whether the page runs in the native app. False in a browser, where no app can be asked about the phone. */
  get hasNativePart(): boolean {
    return ['android', 'ios'].includes(this.AppInfo.env)
  }

  supportNativeClipboard(): boolean {
    return this.hasNativePart
  }

  /**
   * Returns the clipboard's content from the app: a JSON text with `type` and `txt`, or any other value if there is
   * nothing to paste.
   */
  getClipboardData(): unknown {
    return this.callApp('getClipboardData')
  }

  setClipboardData(type: 'html' | 'text', text: string, html: string): void {
    this.callApp('setClipboardData', type, text, html)
  }

  goBack(): void {
    this.callApp('goBack')
  }

  showHelp(topic: BridgeArgument): void {
    this.callApp('showHelp', topic)
  }

  showLoading(): void {
    this.callApp('showLoading')
  }

  hideLoading(): void {
    this.callApp('hideLoading')
  }

  hideKeyboard(): void {
    this.callApp('hideKeyboard')
  }

  editorErr(code: number, text: string): void {
    this.callApp('editorErr', code, withoutSecrets(text))
  }

  /** Starts the editor again, without asking about unsaved changes. */
  restart(): void {
    clearUnloadGuard(this.frame)
    if (this.hasNativePart) this.callApp('restartEditor')
    else this.frame.location.reload()
  }

  // Save, print and share

  isDocumentModified(): boolean {
    return this.saveQueue.isDocumentModified()
  }

  syncModified(): void {
    this.saveQueue.syncModified()
  }

  execAfterModifiedSynced(action: () => void): void {
    void this.saveQueue.execAfterModifiedSynced(action)
  }

  requestDownload(callback: (address: string) => void): void {
    void this.saveQueue.requestDownload(callback)
  }

  onRequestDownloadFinished(address: string): void {
    this.saveQueue.onRequestDownloadFinished(address)
  }

  save2App(address: string, callback: (code: number) => void): void {
    this.saveQueue.save2App(address, callback)
  }

  onSave2AppFinished(code: number): void {
    this.saveQueue.onSave2AppFinished(code)
  }

  request2Save(callback: (code: number) => void, isFinal?: boolean): void {
    void this.saveQueue.request2Save(callback, isFinal)
  }

  /** Resolves when nothing is being saved, printed, shared or pasted any more. */
  whenIdle(): Promise<void> {
    return this.saveQueue.whenIdle()
  }

  /** Prints the document through the app. In a browser without the app, the editor prints it. */
  printFile(): void {
    if (this.hasNativePart) void this.saveQueue.passOn('printFile')
    else void this.editorApi.get()?.zyl_Print()
  }

  shareFile(): void {
    void this.saveQueue.shareFile()
  }

  shareAsPdf(): void {
    void this.saveQueue.passOn('shareAsPdf')
  }

  shareAsImg(): void {
    void this.saveQueue.passOn('shareAsImg')
  }

  // The document

  /**
   * Returns the names of the sheets and the index of the active one as JSON text, or null if this isn't a spreadsheet.
   */
  getSheetsInfo(): string | null {
    const cells = this.cells()
    return cells ? sheetsInfo(cells) : null
  }

  /** Returns the beginning of the text on one line, as a name for a new file. `maxLen` is 50 by default. */
  getDocumentHead(maxLen?: number): string {
    const length = maxLen || DEFAULT_HEAD_LENGTH
    try {
      const text = this.editorApi.get()?.zyl_getDocumentHead(length) ?? ''
      const head = text.replace(/\s+/g, ' ').trim().slice(0, length)
      // Half a surrogate pair at the end would spoil the name.
      return head.replace(/[\uD800-\uDBFF]$/, '')
    } catch {
      return ''
    }
  }

  /** Gives the text input the focus, for typing on an external keyboard. */
  focusInput(): void {
    const common: { g_inputContext?: { focusInput(): void } } | undefined = Reflect.get(this.frame, 'ZylCommon')
    try {
      common?.g_inputContext?.focusInput()
    } catch {
      // If the editor can't take the focus now, it gets the focus with the next touch.
    }
  }

  // Popups

  /** Registers the function that closes the popup that is open now. */
  pop_registerCallback(close: () => void): void {
    this.closePopup = close
  }

  pop_clear(): void {
    this.closePopup = undefined
  }

  /** Closes the open popup. Returns 1, or 0 if no popup was open. */
  pop_tryClose(): number {
    const close = this.closePopup
    if (!close) return 0
    this.closePopup = undefined
    close()
    return 1
  }

  // Fonts

  getFontSizeList(): ReturnType<typeof fontSizeList> {
    return fontSizeList(this.isInGlobal)
  }

  /**
   * Returns the name of a font size, or undefined if the size isn't offered. Returns null in the global edition, whose
   * sizes have no names.
   */
  getFontSizeName(size: number): string | null | undefined {
    return this.isInGlobal ? null : fontSizeName(size)
  }

  // Cells

  isCellAutoWrapText(): boolean {
    return this.cellInfo()?.zyl_getXfs().zyl_getWrapText() ?? false
  }

  isCellMerged(): boolean {
    return this.cellInfo()?.zyl_getMerge() === c_oZylMergeOptions.Merge
  }

  enableCellAutoWrap(): boolean {
    return this.cellInfo()?.zyl_getLocked() === false
  }

  enableCellMerge(): boolean {
    return this.enableCellAutoWrap() && this.cellInfo()?.zyl_getMerge() !== c_oZylMergeOptions.Disabled
  }

  isAutoFilter(): boolean {
    return this.cellInfo()?.zyl_getAutoFilterInfo()?.zyl_getIsAutoFilter() ?? false
  }

  mergeCells(): void {
    const cells = this.cells()
    if (cells) void mergeCells(cells, this.t, this.dialogs)
  }

  onKeyboardVisible(visible: boolean): void {
    this.input.onKeyboardVisible(visible)
  }

  holdCellInput(isHeld: boolean): void {
    this.input.holdCellInput(isHeld)
  }

  cell_onTouchStart(time?: number): void {
    this.input.cell_onTouchStart(time)
  }

  cell_onTouchEnd(time?: number): void {
    this.input.cell_onTouchEnd(time)
  }

  cell_shouldRefocusOnSelection(windowMs?: number): boolean {
    return this.input.cell_shouldRefocusOnSelection(windowMs)
  }

  cell_isDoubleClick(maxMs?: number): boolean {
    return this.input.cell_isDoubleClick(maxMs)
  }

  // Texts, stores and dialogs of the application

  /** Returns the application's text for a key. */
  readonly t: Translate = key => this.translate(key)

  setTranslation(translate: Translate): void {
    this.translate = translate
  }

  setStores(stores: unknown): void {
    this.stores = stores
  }

  setDialogs(dialogs: Pick<Dialogs, 'ask'>): void {
    this.dialogs = dialogs
  }

  /** Does nothing. No page of this repository calls this function. */
  init(): void {}
  /** Does nothing. No page of this repository calls this function. */
  sort(_order: unknown): void {}

  private callApp(operation: string, ...args: BridgeArgument[]): unknown {
    return this.AppInfo.bridge.MirvaleNativeInvoke(operation, ...args)
  }

  private cells(): CellCommands | undefined {
    const editor = this.editorApi.get()
    return this.documentType === 'cell' && isCellEditor(editor) ? editor : undefined
  }

  private cellInfo(): CellInfo | null | undefined {
    return this.cells()?.zyl_getCellInfo()
  }
}
