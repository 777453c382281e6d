import type { PDFDocumentProxy } from 'pdfjs-dist'
import { prepareAdditions, writeAnnotatedFile } from './annotated-file'
import { sendFile } from './chunked-save'
import type { DocumentChanges } from './document-changes'
import type { FormScripts } from './form-scripts'
import { showNotice, showWhile } from './page-dialogs'
import { textOf } from './page-texts'
import { type MenuCommand, type PdfBridge, SCRIPT_ERROR } from './pdf-bridge'
import { core } from './pdf-library'
import { reportUsage } from './usage-reports'
import type { ViewerApp } from './viewer-app'

interface DocumentSaverOptions {
  app: ViewerApp
  bridge: PdfBridge
  changes: DocumentChanges
  scripts: FormScripts
  /** Finishes what the user is writing or drawing. */
  finishOpenAnnotations: () => void
  /** Whether the file is downloaded instead of being sent to the app. */
  debug: boolean
}

/** Saves the open document, with all annotations, by sending it to the app. */
export class DocumentSaver {
  readonly #options: DocumentSaverOptions
  readonly #document: PDFDocumentProxy
  #running: Promise<boolean> | undefined

  constructor(document: PDFDocumentProxy, options: DocumentSaverOptions) {
    this.#document = document
    this.#options = options
  }

  /**
   * Saves the document and returns whether the app received it. If a save is already running, this waits for it, and
   * only saves again if there are newer changes.
   */
  async save(): Promise<boolean> {
    if (this.#running) {
      const hasArrived = await this.#running
      this.#options.finishOpenAnnotations()
      return hasArrived && this.#options.changes.check() ? this.save() : hasArrived
    }
    this.#running = showWhile(textOf('saving'), this.#saveNow())
    try {
      return await this.#running
    } finally {
      this.#running = undefined
    }
  }

  /** Waits until no save is running. */
  async whenIdle(): Promise<void> {
    await this.#running
  }

  /** Lets the app share or print the file. Changes are saved first. */
  async saveAndSend(command: MenuCommand): Promise<void> {
    if (!this.#isAnnotated() || (await this.save())) this.#options.bridge.sendMenuCommand(command)
  }

  async saveOrDownload(): Promise<void> {
    if (this.#isAnnotated()) await this.save()
    else this.#download(await this.#document.getData())
  }

  /** Whether there is anything to save. This includes removed annotations that are still in the app's file. */
  #isAnnotated(): boolean {
    this.#options.finishOpenAnnotations()
    return this.#options.changes.check() || this.#document.annotationStorage.size > 0
  }

  async #saveNow(): Promise<boolean> {
    const { bridge, changes, debug, finishOpenAnnotations, scripts } = this.#options
    let bytes: Uint8Array | undefined
    let delivered: string | undefined
    try {
      await scripts.announceSave('before')
      const additions = await prepareAdditions(this.#document)
      finishOpenAnnotations()
      const annotations = changes.describe()
      bytes = await writeAnnotatedFile(this.#document, additions)
      if (debug) this.#download(bytes)
      else await sendFile(bridge, bytes)
      delivered = annotations
    } catch (error) {
      console.error('Error when saving the document:', error)
      await this.#handleFailure(error, bytes)
    } finally {
      changes.endSave(delivered)
      await scripts.announceSave('after')
    }
    if (delivered) reportUsage(bridge, 'save')
    return delivered !== undefined
  }

  async #handleFailure(error: unknown, bytes: Uint8Array | undefined): Promise<void> {
    showNotice(textOf('saveFailed'))
    try {
      this.#download(bytes ?? (await this.#document.getData()))
      this.#options.bridge.reportError(SCRIPT_ERROR, error instanceof Error ? error.message : String(error))
    } catch (furtherError) {
      console.error(furtherError)
    }
  }

  #download(bytes: Uint8Array): void {
    const { app } = this.#options
    app.downloads.download(bytes, app.address, core.getPdfFilenameFromUrl(app.address))
  }
}
