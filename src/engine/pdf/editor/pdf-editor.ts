import { millimetresPerPoint } from '../../common/base/constants/units'
import { History, useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { registerDocumentCodec, registerFileWriter } from '../../common/editor/document-io/document-codecs'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import { c_oZylFileType } from '../../common/editor/document-io/file-types'
import type { PicturedPage } from '../../common/editor/print-pictures'
import { ContainerInput } from '../../word/blocks/container-input'
import '../../word/text/registrations'
import { refresh } from '../document/history-actions'
import { shownSize } from '../document/page-transforms'
import { CPdfDocument } from '../document/pdf-document'
import { getPrintPicture } from '../viewer/page-layers'
import type { PdfViewerPage } from '../viewer/viewer-page'
import { CPdfViewer } from '../viewer/pdf-viewer'
import { removeFromActive } from '../document/active-object'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** How many places a search has found so far. */
    zyl_onSearchCountChanged: [count: number]
  }
}

/** The command object of PDF files. Its commands stand in files beside this one. */
export class PdfEditor extends DocumentEditor {
  readonly kind = 'pdf'
  readonly viewer: CPdfViewer
  document: CPdfDocument
  history: History
  /** What the keyboard writes into. */
  input: ContainerInput
  /** Shows the file; without one it can be read all the same. */
  page: PdfViewerPage | undefined = undefined
  /** What the codec has read; it is opened next. */
  private bytes: Uint8Array<ArrayBuffer> = new Uint8Array()

  /** `loadModule` brings the code that reads files. */
  constructor(loadModule?: ConstructorParameters<typeof CPdfViewer>[1]) {
    super()
    this.viewer = new CPdfViewer(this, loadModule)
    this.document = this.createDocument()
    this.history = useHistory(new History(this.document))
    this.input = this.createInput()
    registerDocumentCodec({
      kind: 'pdf',
      signature: 'PDF',
      read: bytes => void (this.bytes = bytes),
      write: () => this.viewer.file?.bytes ?? this.bytes,
    })
    registerFileWriter({
      fileType: c_oZylFileType.PDF,
      mimeType: 'application/pdf',
      write: async () => (await import('../module/save-file')).saveFile(this.document, this.viewer.file!),
    })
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
      run: (description, step) => document.runAction(description, step),
      keyDown: ({ key, ctrlKey }) => {
        if (key !== 'Backspace' && key !== 'Delete') return false
        return removeFromActive(document, key === 'Delete' ? 'forwards' : 'backwards', ctrlKey)
      },
    })
  }

  async documentOpened(): Promise<void> {
    this.document = this.createDocument()
    this.history = useHistory(new History(this.document))
    this.input = this.createInput()
    await this.viewer.open(this.bytes)
  }

  areaResized(): void {
    this.page?.resize()
  }

  override zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    super.zyl_setSkin(skin)
    this.page?.skinChanged()
  }

  /** The document has each letter at once. */
  commitPendingInput(): void {}

  override finishInput(): boolean {
    this.input.endComposition()
    return true
  }

  override zyl_selectSearchingResults(isShown: boolean): void {
    this.viewer.showsFound = isShown
    this.page?.overlayChanged()
  }

  protected override *picturePages(): Iterable<PicturedPage> {
    const { file } = this.viewer
    if (!file) return
    for (const page of this.document.pages) {
      const { width, height } = shownSize(page)
      const paint = (across: number, down: number) => getPrintPicture(file, page, across, down)
      yield { width: width * millimetresPerPoint, height: height * millimetresPerPoint, paint }
    }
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
    refresh(this.document)
  }
}
