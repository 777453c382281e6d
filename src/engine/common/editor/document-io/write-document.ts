import { c_oZylError } from '../../base/constants/error-ids'
import { platform } from '../../base/platform'
import { documentCodec, fileWriter, type DownloadOptions, type FileWriter } from './document-codecs'
import type { DocumentEditor } from './document-editor'
import { c_oZylFileType, type FileType } from './file-types'
import type { DocumentKind } from './format-of-bytes'

declare module '../event-registry' {
  interface EngineEvents {
    /**
     * Raised when a file was written. `url` is empty if that has failed. `fileType` and `isSaveAs` are the same as in
     * the request.
     */
    zyl_onDownloadUrl: [url: string, fileType: FileType, isSaveAs: boolean]
  }
}

/**
 * For each editor, the file type that the app creates from the editor's payload. If this type is requested, the payload
 * is written, unless a writer is registered for the type.
 */
const packageTypes: Record<DocumentKind, FileType> = {
  word: c_oZylFileType.DOCX,
  cell: c_oZylFileType.XLSX,
  slide: c_oZylFileType.PPTX,
  pdf: c_oZylFileType.PDF,
}

export class zyl_CDownloadOptions implements DownloadOptions {
  readonly fileType: FileType
  isSaveAs = false
  codePage: number | undefined
  delimiter: string | undefined

  /** `_reportsAddress` asks for the address of the file. It is ignored, because every caller gets the address. */
  constructor(fileType: FileType, _reportsAddress = true) {
    this.fileType = fileType
  }

  zyl_setIsSaveAs(isSaveAs: boolean): void {
    this.isSaveAs = isSaveAs
  }

  /** Sets how plain text is written. See `DownloadOptions`. */
  zyl_setAdvancedOptions({ codePage, delimiter }: Pick<DownloadOptions, 'codePage' | 'delimiter'>): void {
    this.codePage = codePage
    this.delimiter = delimiter
  }
}

export async function writeDocument(editor: DocumentEditor, options: DownloadOptions): Promise<void> {
  const { FileTypeUnsupportedError, FileNotWrittenError } = c_oZylError.ID
  let url = ''
  try {
    url = await writeFile(editor, options)
  } catch (cause) {
    editor.raise('zyl_onInternalFailure', cause)
    editor.reportError(cause instanceof UnsupportedTypeError ? FileTypeUnsupportedError : FileNotWrittenError)
  } finally {
    editor.raise('zyl_onDownloadUrl', url, options.fileType, options.isSaveAs)
  }
}

class UnsupportedTypeError extends Error {}

/**
 * Writes a file and returns its address. Everything before the first `await` uses the document as it is at the time of
 * the call.
 */
async function writeFile(editor: DocumentEditor, options: DownloadOptions): Promise<string> {
  if (!editor.isDocumentOpen) throw new Error('No document is open')
  const writer = fileWriter(options.fileType) ?? payloadWriter(editor, options.fileType)
  if (!writer) throw new UnsupportedTypeError(`No writer for file type ${options.fileType}`)
  editor.commitPendingInput()
  // The host always stores the document itself, even if an older version is shown.
  const heldDocument = options.isSaveAs ? editor.heldDocument : undefined
  const bytes = heldDocument ? heldDocument.use(() => writer.write(options)) : writer.write(options)
  return platform.fileAddress(await bytes, writer.mimeType)
}

function payloadWriter({ kind, user }: DocumentEditor, fileType: FileType): FileWriter | undefined {
  const codec = documentCodec(kind)
  if (!codec || packageTypes[kind] !== fileType) return undefined
  // Users without an id are all called "Anonymous".
  const userName = user.id ? user.name : undefined
  return { fileType, mimeType: 'application/octet-stream', write: () => codec.write(userName) }
}
