/** Who reads and writes the documents of each editor. Command objects register theirs when they are created. */
import { onResetEngine } from '../../base/reset-engine'
import type { FileType } from './file-types'
import type { DocumentKind, PayloadSignature } from './format-of-bytes'

/** Turns the open document into its payload and back. */
export interface DocumentCodec {
  readonly kind: DocumentKind
  readonly signature: PayloadSignature
  /** Fills the document from a payload that begins with the signature; throws when it is damaged. */
  read(bytes: Uint8Array<ArrayBuffer>): void
  write(): Uint8Array<ArrayBuffer>
}

/** Writes the open document in a form that the app does not make out of its payload. */
export interface FileWriter {
  readonly fileType: FileType
  readonly mimeType: string
  write(options: DownloadOptions): Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>
}

export interface DownloadOptions {
  readonly fileType: FileType
  /** The host has asked for the file, and gets it. Other files are for whoever asked in the frame. */
  readonly isSaveAs: boolean
  /** For plain text: the number of the code page, UTF-8 without it; see `text-encodings`. */
  readonly codePage?: number | undefined
  /** Stands between the cells of a table. */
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
 * What a page can offer for download: the types that some writer has been registered for. Packages are not among them, as only the app
 * makes these.
 */
export function writtenFileTypes(): readonly FileType[] {
  return [...writers.keys()]
}

export function fileWriter(fileType: FileType): FileWriter | undefined {
  return writers.get(fileType)
}
