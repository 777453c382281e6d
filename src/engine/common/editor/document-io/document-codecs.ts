/**
 * Registry of everything that reads and writes documents. Command objects register their part when they are created.
 */
import { onResetEngine } from '../../base/reset-engine'
import type { FileType } from './file-types'
import type { DocumentKind, PayloadSignature } from './format-of-bytes'

/** Converts the open document to its payload and back. */
export interface DocumentCodec {
  readonly kind: DocumentKind
  readonly signature: PayloadSignature
  /** Fills the document from a payload that begins with the signature. Throws if it is damaged. */
  read(bytes: Uint8Array<ArrayBuffer>): void
  /** `userName` is the name of the user who saves the document. Without it, the file names nobody as its last user. */
  write(userName?: string): Uint8Array<ArrayBuffer>
}

/** Writes the open document in a format that the app can't create from its payload. */
export interface FileWriter {
  readonly fileType: FileType
  readonly mimeType: string
  write(options: DownloadOptions): Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>
}

export interface DownloadOptions {
  readonly fileType: FileType
  /**
   * Whether the file was requested by the host, which then receives it. Otherwise it is for a caller within the frame.
   */
  readonly isSaveAs: boolean
  /** Code page number of plain text, or undefined for UTF-8. See `text-encodings`. */
  readonly codePage?: number | undefined
  /** Separator between the cells of a table. */
  readonly delimiter?: string | undefined
}

const codecs = new Map<DocumentKind, DocumentCodec>()
const writers = new Map<FileType, FileWriter>()

onResetEngine(() => {
  codecs.clear()
  writers.clear()
})

export function registerDocumentCodec(codec: DocumentCodec): void {
  codecs.set(codec.kind, codec)
}

export function documentCodec(kind: DocumentKind): DocumentCodec | undefined {
  return codecs.get(kind)
}

export function registerFileWriter(writer: FileWriter): void {
  writers.set(writer.fileType, writer)
}

/**
 * Returns the file types that a page can offer for download, which are those with a registered writer. Types such as
 * DOCX are not included, because only the app can create them.
 */
export function writtenFileTypes(): readonly FileType[] {
  return [...writers.keys()]
}

export function fileWriter(fileType: FileType): FileWriter | undefined {
  return writers.get(fileType)
}
