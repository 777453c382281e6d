import type { PDFDocumentProxy } from 'pdfjs-dist'
import { sendFile } from './chunked-save'
import type { DocumentChanges } from './document-changes'
import { createFieldStamp, type Field, findFieldsToDraw, moveStampsIntoFields } from './field-pictures'
import { showNotice, showWhile } from './page-dialogs'
import { textOf } from './page-texts'
import type { MenuCommand, PdfBridge } from './pdf-bridge'
import { core } from './pdf-library'
import { type AnnotationRecord, isTextRecord, type StampRecord, textToStamp } from './text-to-stamp'
import { reportUsage } from './usage-reports'
import type { ViewerApp } from './viewer-app'
import { watermarkStamps } from './watermark'

export const SCRIPT_ERROR = 8880

interface DocumentSaverOptions {
  app: ViewerApp
  bridge: PdfBridge
  changes: DocumentChanges
  /** Finishes what the user is writing or drawing. */
  finishOpenAnnotations: () => void
  /** The file is downloaded instead of given to the app. */
  debug: boolean
}

/** Brings the open document with everything that the user wrote on it to the app. */
export class DocumentSaver {
  readonly #options: DocumentSaverOptions
  readonly #document: PDFDocumentProxy
  #running: Promise<boolean> | undefined

  constructor(document: PDFDocumentProxy, options: DocumentSaverOptions) {
    this.#document = document
    this.#options = options
  }

  /**
   * Answers whether the app got the file. While a save runs, a second one waits for it, and follows only when there are
   * changes that the first one did not take along.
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

  /** Settles when no save runs any more. */
  async whenIdle(): Promise<void> {
    await this.#running
  }

  /** Has the app share or print the file, once it has the file as it is now. */
  async saveAndSend(command: MenuCommand): Promise<void> {
    if (!this.#isAnnotated() || (await this.save())) this.#options.bridge.sendMenuCommand(command)
  }

  async saveOrDownload(): Promise<void> {
    if (this.#isAnnotated()) await this.save()
    else this.#download(await this.#document.getData())
  }

  /** Also when annotations are gone that the app's file still has. */
  #isAnnotated(): boolean {
    this.#options.finishOpenAnnotations()
    return this.#options.changes.check() || this.#document.annotationStorage.size > 0
  }

  async #saveNow(): Promise<boolean> {
    const { app, bridge, changes, debug, finishOpenAnnotations } = this.#options
    let bytes: Uint8Array | undefined
    let delivered: string | undefined
    try {
      await app.announceSave('before')
      const watermark = await watermarkStamps(this.#document)
      const fields = await findFieldsToDraw(this.#document)
      finishOpenAnnotations()
      const annotations = changes.describe()
      bytes = await this.#writeFile(watermark, fields)
      if (debug) this.#download(bytes)
      else await sendFile(bridge, bytes)
      delivered = annotations
    } catch (error) {
      console.error('Error when saving the document:', error)
      await this.#handleFailure(error, bytes)
    } finally {
      changes.endSave(delivered)
      await app.announceSave('after')
    }
    if (app.annotations && delivered) reportUsage(bridge, 'save')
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

  /** The file with the annotations as they are at the call. */
  async #writeFile(watermark: readonly StampRecord[], fields: readonly Field[]): Promise<Uint8Array> {
    const storage = this.#document.annotationStorage
    if (storage.size === 0) return this.#document.getData()
    const records: ReadonlyMap<string, AnnotationRecord> = storage.serializable.map ?? new Map()
    const fieldStamps = fields.flatMap(field => createFieldStamp(field, records.get(field.id)) ?? [])
    const map = this.#recordsForFile(records, [...watermark, ...fieldStamps])
    const transfer = [...map.values()].flatMap(record => ('bitmap' in record ? [record.bitmap] : []))
    // The library reads this property before `saveDocument` returns.
    Object.defineProperty(storage, 'serializable', { configurable: true, value: { map, hash: '', transfer } })
    let file: Promise<Uint8Array>
    try {
      file = this.#document.saveDocument()
    } finally {
      Reflect.deleteProperty(storage, 'serializable')
    }
    const bytes = await file
    moveStampsIntoFields(bytes, fields)
    return bytes
  }

  /** Texts become stamps; the stamps that only the file has come first, below everything else. */
  #recordsForFile(
    records: ReadonlyMap<string, AnnotationRecord>,
    stamps: readonly StampRecord[],
  ): Map<string, AnnotationRecord> {
    const newKey = () => this.#options.app.annotations!.getId()
    const written = new Map<string, AnnotationRecord>(stamps.map(stamp => [newKey(), stamp]))
    for (const [key, record] of records) {
      if (!isTextRecord(record)) {
        written.set(key, record)
        continue
      }
      const { id, pageIndex, popupRef } = record
      if (id) written.set(newKey(), { id, pageIndex, popupRef, deleted: true } as AnnotationRecord)
      written.set(key, textToStamp(record, key))
    }
    return written
  }
}
