import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { NeedsCode } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { setDocumentFolder } from '../../images/image-addresses'
import { coEditingSession } from '../co-editing-session'
import { documentCodec } from './document-codecs'
import type { DocumentEditor } from './document-editor'
import { fetchDocument, fullAddress } from './early-document'
import { formatOfBytes } from './format-of-bytes'

/** Identifies a document permanently, whatever changes are made to it. */
export interface DocumentReference {
  readonly fileKey?: string
  readonly instanceId?: string
}

/** Describes the document that the host wants to open. */
export interface OpenDocumentData {
  readonly doc?: {
    readonly url?: string
    /** Identifies the current state of the document among the host's documents. */
    readonly key?: string
    readonly fileType?: string
    readonly title?: string
    readonly referenceData?: DocumentReference
  }
  readonly user?: { readonly id: string; readonly name: string }
  /** Address at which the host is notified of saved documents. */
  readonly callbackUrl?: string
}

/**
 * Fetches and opens a document. It is dropped if a later one was requested before it arrives, because the user may
 * already be changing that one.
 */
export async function openDocument(
  editor: DocumentEditor,
  { doc, user, callbackUrl }: OpenDocumentData,
): Promise<void> {
  const opening = ++editor.openings
  let bytes
  try {
    bytes = await fetchDocument(doc?.url ?? '')
  } catch (cause) {
    editor.raise('zyl_onInternalFailure', cause)
  }
  if (opening !== editor.openings) return
  editor.documentTitle = doc?.title ?? ''
  editor.documentKey = doc?.key ?? ''
  editor.callbackUrl = callbackUrl ?? ''
  editor.referenceData = doc?.referenceData
  editor.user = user ?? { id: '', name: '' }
  if (bytes) return openDocumentBytes(editor, bytes, fullAddress(doc?.url ?? ''))
  refuseDocument(editor, c_oZylError.ID.AddressUnreadableError)
}

/**
 * Opens a document from its bytes. It waits for code that the document needs and, if the editor requires it, for fonts
 * and the first layout. After that, the document is open. `address` is its full address, with which the pictures in the
 * folder beside it are found.
 */
export async function openDocumentBytes(
  editor: DocumentEditor,
  bytes: Uint8Array<ArrayBuffer>,
  address?: string,
): Promise<void> {
  const opening = ++editor.openings
  editor.documentAddress = address
  setDocumentFolder(address)
  editor.isDocumentOpen = false
  // An older version of the previous document may still be shown.
  editor.heldDocument = undefined
  editor.versionRequests++
  let error = readDocument(editor, bytes)
  while (error instanceof NeedsCode) {
    await error.load()
    if (opening !== editor.openings) return
    error = readDocument(editor, bytes)
  }
  if (error === c_oZylError.ID.No) {
    try {
      const shown = editor.documentOpened()
      if (shown) await shown
    } catch (cause) {
      editor.raise('zyl_onInternalFailure', cause)
      error = c_oZylError.ID.DamagedDocumentError
    }
  }
  if (opening !== editor.openings) return
  if (error !== c_oZylError.ID.No) return refuseDocument(editor, error)
  editor.isDocumentOpen = true
  editor.confirmStored(editor.history.currentState)
  coEditingSession.join(editor)
  editor.raise('zyl_onDocumentContentReady')
}

/**
 * Reads a document. Only its bytes decide on the format, because the declared type can be wrong. Returns `NeedsCode` if
 * more code must be loaded first.
 */
export function readDocument(editor: DocumentEditor, bytes: Uint8Array<ArrayBuffer>): ErrorId | NeedsCode {
  const format = formatOfBytes(bytes)
  const codec = documentCodec(editor.kind)
  // Other editors open PDF files only after the app has converted them.
  const isConvertedFirst = format === 'to-convert' || (format === 'PDF' && codec?.signature !== 'PDF')
  if (isConvertedFirst) return c_oZylError.ID.NeedsConversionError
  if (codec?.signature !== format) return c_oZylError.ID.UnknownFormatError
  try {
    runWithoutHistory(() => objectRegistry.whileLoading(() => codec.read(bytes)))
    return c_oZylError.ID.No
  } catch (cause) {
    if (cause instanceof NeedsCode) return cause
    editor.raise('zyl_onInternalFailure', cause)
    return c_oZylError.ID.DamagedDocumentError
  }
}

function refuseDocument(editor: DocumentEditor, error: ErrorId): void {
  editor.reportError(error, c_oZylError.Level.Critical)
}
