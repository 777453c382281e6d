import { History, useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { scrollToTextCursor } from '../../common/drawing/control/text/text-commands'
import { DrawingInput } from '../../common/drawing/control/text/text-input'
import { syncTextCursor } from '../../common/drawing/control/text/text-target'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { registerDocumentCodec, registerFileWriter } from '../../common/editor/document-io/document-codecs'
import { c_oZylFileType } from '../../common/editor/document-io/file-types'
import { TextDocumentEditor } from '../../common/editor/text-document-editor'
import { TextFonts } from '../../common/editor/text-fonts'
import type { PagePoint } from '../../common/page/view-port'
import type { PicturedPage } from '../../common/editor/print-pictures'
import { platform } from '../../common/base/platform'
import { loadFontList, loadMissingFonts } from '../../common/libfont/font-loader'
import { setFontSettings } from '../../common/libfont/font-settings'
import { ContainerInput } from '../../word/blocks/container-input'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { tellTextListeners } from '../../word/text/paragraph/text-listeners'
import '../../word/text/registrations'
import { refresh } from '../document/history-actions'
import { shownSizeInMillimetres } from '../document/page-transforms'
import { CPdfDocument } from '../document/pdf-document'
import { getPrintPicture } from '../viewer/page-layers'
import type { TextTool } from '../viewer/text-tool'
import type { PdfViewerPage } from '../viewer/viewer-page'
import { CPdfViewer } from '../viewer/pdf-viewer'
import { typeIntoNewBox } from '../drawings/insert-drawings'
import { registerPageObjectKinds } from './page-object-kinds'
import { copyCode } from './copy-code'
import { tellSelectedChart } from './selected-chart'
import { createCommentReporter } from './shown-comments'
import { removeFromActive, replayBesideField } from '../document/active-object'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised while a search finds more places. `count` is the number of places so far. */
    zyl_onSearchCountChanged: [count: number]
  }
}

/** The editor of PDF files. Its commands are defined in the files beside this one. */
export class PdfEditor extends TextDocumentEditor {
  readonly kind = 'pdf'
  readonly commentDataClass = zyl_CCommentData
  readonly comments = createCommentReporter(this)
  readonly viewer: CPdfViewer
  document: CPdfDocument
  history: History
  private objectInput: ContainerInput
  private drawingInput: DrawingInput
  private readonly fonts = new TextFonts()
  private isWaitingForFonts = false
  private hasThemeFonts = false
  /** View of the file. Undefined if the file is read without being shown. */
  page: PdfViewerPage | undefined = undefined
  /** What a finger does when it moves over text. Undefined if it scrolls the pages. */
  textTool: TextTool | undefined = undefined
  /** Point of the last long press that hit neither text nor an object, in mm. Undefined after the next press. */
  longPressPoint: PagePoint | undefined = undefined
  /** Bytes that the codec has read, and that are opened next. */
  private bytes: Uint8Array<ArrayBuffer> = new Uint8Array()

  /** `loadModule` loads the code that reads files. */
  constructor(loadModule?: ConstructorParameters<typeof CPdfViewer>[1]) {
    super()
    registerPageObjectKinds()
    this.viewer = new CPdfViewer(this, loadModule)
    this.document = this.createDocument()
    this.history = useHistory(new History(this.document))
    this.objectInput = this.createInput()
    this.drawingInput = new DrawingInput(this.drawings)
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.fonts.loadNew())
    setFontSettings({ refreshView: () => this.measureWithNewFonts() })
    registerDocumentCodec({
      kind: 'pdf',
      signature: 'PDF',
      read: bytes => void (this.bytes = bytes),
      write: () => this.viewer.file?.bytes ?? this.bytes,
    })
    registerFileWriter({
      fileType: c_oZylFileType.PDF,
      mimeType: 'application/pdf',
      write: () => this.writeFile(),
    })
  }

  /** Returns the file as it would be saved. */
  async writeFile(): Promise<Uint8Array<ArrayBuffer>> {
    const [{ saveFile }, { registerAnnotationWriter }] = await Promise.all([
      import('../module/save-file'),
      import('../module/annotation-writer'),
    ])
    registerAnnotationWriter()
    return saveFile(this.document, this.viewer.file!)
  }

  private createDocument(): CPdfDocument {
    const document = objectRegistry.whileLoading(() => new CPdfDocument(this))
    document.viewPort = this.viewer
    return document
  }

  private createInput(): ContainerInput {
    const { document } = this
    return new ContainerInput({
      current: () => (this.permits('fillForm') ? document.active.current?.text : undefined),
      runUndoStep: (description, step) => document.runAction(description, step),
      typeFirst: (description, text) => this.permits('edit') && typeIntoNewBox(document, text, description),
      keyDown(press) {
        if (document.active.current?.keyDown?.(press)) return true
        const { key, ctrlKey } = press
        if (key !== 'Backspace' && key !== 'Delete') return false
        return removeFromActive(document, key === 'Delete' ? 'forwards' : 'backwards', ctrlKey)
      },
    })
  }

  get drawings(): GraphicObjectsController {
    return this.document.pageDrawings.controller
  }

  /** Receives keyboard input. */
  get input(): ContainerInput | DrawingInput {
    if (this.drawings.selectedDrawings.length > 0) return this.drawingInput
    return this.document.active.current?.input ?? this.objectInput
  }

  /** Called when the selection on the pages has changed. */
  selectionChanged(): void {
    // If loading fails, the next selection tries again.
    if (this.document.active.current) copyCode.load().catch(() => {})
    this.page?.overlayChanged()
    this.page?.textInput.refresh()
    this.comments.scheduleCheck()
    this.raise('zyl_onSelectionEnd')
    tellSelectedChart(this)
  }

  documentOpened(): Promise<void> {
    return this.openBytes(this.bytes)
  }

  /** Opens another file instead of the current one. */
  async openBytes(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    this.document = this.createDocument()
    this.history = useHistory(new History(this.document))
    this.objectInput = this.createInput()
    this.drawingInput = new DrawingInput(this.drawings)
    await this.viewer.open(bytes)
  }

  override zyl_selectSearchingResults(isShown: boolean): void {
    this.viewer.showsFound = isShown
    if (isShown) this.page?.prepareOverlay()
    this.page?.overlayChanged()
  }

  redrawPages(): void {
    for (const { index } of this.document.pages) this.viewer.pageChanged(index)
  }

  /**
   * Loads the fonts of texts that are about to be shown. The paragraphs are reported to the listeners for changed text,
   * because `TextFonts` learns from them which fonts are needed.
   */
  needFonts(paragraphs: readonly CParagraph[]): void {
    if (paragraphs.length === 0) return
    for (const paragraph of paragraphs) tellTextListeners(paragraph)
    if (this.isWaitingForFonts) return
    this.isWaitingForFonts = true
    platform.requestFrame(() => {
      this.fonts.loadNew()
      loadMissingFonts(() => {
        this.isWaitingForFonts = false
        this.measureWithNewFonts()
      })
    })
  }

  /** Loads the fonts of the theme. Charts and the prompts of diagrams use them, even if no text on the pages does. */
  needThemeFonts(): void {
    if (this.hasThemeFonts) return
    this.hasThemeFonts = true
    const names = new Set<string>()
    this.document.colorContext.theme.collectFonts(names)
    loadFontList(
      Array.from(names, name => ({ name })),
      () => this.measureWithNewFonts(),
    )
  }

  /** Called when fonts have been loaded late. Measures all texts again, because their widths have changed. */
  private measureWithNewFonts(): void {
    this.document.measureTexts()
    refresh(this.document)
  }

  protected override *picturePages(): Iterable<PicturedPage> {
    const { file } = this.viewer
    if (!file) return
    for (const page of this.document.pages) {
      const paint = (across: number, down: number) => getPrintPicture(file, page, across, down)
      yield { ...shownSizeInMillimetres(page), paint }
    }
  }

  override undoNow(): void {
    replayBesideField(this.document, () => super.undoNow())
  }

  override redoNow(): void {
    replayBesideField(this.document, () => super.redoNow())
  }

  zyl_getDocumentHead(maxLength: number): string {
    const { file } = this.viewer
    let head = ''
    for (let page = 0; file && page < file.pages.length && head.length < maxLength; page++) {
      for (const { text } of file.readText(page)) head += head === '' ? text : ` ${text}`
    }
    return head.slice(0, maxLength)
  }

  protected refreshAfterUndoRedo(): void {
    const { changedPlaces } = this.document
    refresh(this.document)
    this.viewer.showOneOf(changedPlaces)
    // The cursor stays in its text, which has changed.
    syncTextCursor(this.drawings)
    scrollToTextCursor(this.drawings)
  }
}
