import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { NeedsCode } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { coEditingSession } from '../co-editing-session'
import { documentCodec } from './document-codecs'
import type { DocumentEditor } from './document-editor'
import { fetchDocument } from './early-document'
import { formatOfBytes } from './format-of-bytes'

/** Names a document for good, whatever is done to it. */
export interface DocumentReference {
  readonly fileKey?: string
  readonly instanceId?: string
}

/** What the host says about the document that it wants opened. */
export interface OpenDocumentData {
  readonly doc?: {
    readonly url?: string
    /** Names this state of the document among the host's documents. */
    readonly key?: string
    readonly fileType?: string
    readonly title?: string
    readonly referenceData?: DocumentReference
  }
  readonly user?: { readonly id: string; readonly name: string }
  /** Where the host hears of saved documents. */
  readonly callbackUrl?: string
}

/** A document that arrives after a later one was asked for is dropped: the user may be changing that one already. */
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
  if (bytes) return openDocumentBytes(editor, bytes)
  refuseDocument(editor, c_oZylError.ID.AddressUnreadableError)
}

/** Waits only for code that the document needs, and when the editor does, for fonts and its first layout: then it is open. */
export async function openDocumentBytes(editor: DocumentEditor, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  const opening = ++editor.openings
  editor.isDocumentOpen = false
  // An older version of the last one may still be shown.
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

/** The declared type of a file may say anything, so only its bytes count. */
export function readDocument(editor: DocumentEditor, bytes: Uint8Array<ArrayBuffer>): ErrorId | NeedsCode {
  const format = formatOfBytes(bytes)
  const codec = documentCodec(editor.kind)
  // The other editors get what the app makes of PDF files.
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
