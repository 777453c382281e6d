/** Shows an older version instead of the document, for reading only. */

import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { NeedsCode } from '../../base/needs-code'
import { platform } from '../../base/platform'
import type { EditorHistory } from '../editor-base'
import { setDocumentFolder } from '../../images/image-addresses'
import type { DocumentEditor } from './document-editor'
import { fullAddress } from './early-document'
import { readDocument } from './open-document'

declare module '../event-registry' {
  interface EngineEvents {
    /**
     * Raised when the shown document has been replaced by another version or by the document itself. Data from the
     * previous one is then outdated.
     */
    zyl_onDocumentReplaced: []
    /** Raised when the address of a version has expired, so that the host must provide another one. */
    zyl_onExpiredToken: []
  }
}

/** Document that is set aside, with its undo history, while a version is shown. */
export interface HeldDocument {
  readonly history: EditorHistory
  /** Runs a step during which this is the editor's document again, without showing it. */
  use<Result>(step: () => Result): Result
  /** Shows the document again, so that it can be edited. */
  restore(): void | Promise<void>
}

/** Version of the document, as given by the host. */
export interface DocumentVersion {
  readonly url: string
  /** Whether the host has just provided the address. Otherwise the address may have expired. */
  readonly isRequested?: boolean
}

/**
 * Shows an older version. The host and the app still work with the document itself and its file. If several versions
 * are requested, the last one is shown. If a version can't be read, nothing changes.
 */
export async function showVersion(editor: DocumentEditor, { url, isRequested = true }: DocumentVersion): Promise<void> {
  const request = ++editor.versionRequests
  const isOutdated = () => request !== editor.versionRequests
  let error: ErrorId = c_oZylError.ID.AddressUnreadableError
  try {
    const bytes = await platform.fetchBytes(url).catch((cause: unknown) => {
      if (isRequested) throw cause
    })
    if (!bytes && !isOutdated()) editor.raise('zyl_onExpiredToken')
    if (!bytes || isOutdated() || (!editor.heldDocument && !editor.finishInput())) return
    let heldDocument: HeldDocument | undefined
    let result: ErrorId | NeedsCode = error
    do {
      // While code is loading, the document itself is shown, because the user can return to it at any time.
      if (result instanceof NeedsCode) await result.load()
      if (isOutdated()) return
      heldDocument = editor.heldDocument ?? editor.holdDocument?.()
      if (!heldDocument) return
      setDocumentFolder(fullAddress(url))
      result = readDocument(editor, bytes)
      if (result !== c_oZylError.ID.No && !editor.heldDocument) await restoreDocument(editor, heldDocument)
    } while (result instanceof NeedsCode)
    error = result
    if (error === c_oZylError.ID.No) {
      editor.heldDocument = heldDocument
      await editor.documentOpened()
      if (!isOutdated()) editor.raise('zyl_onDocumentReplaced')
      return
    }
  } catch (cause) {
    editor.raise('zyl_onInternalFailure', cause)
  }
  if (!isOutdated()) editor.reportError(error)
}

/** Shows the document itself again. */
export async function leaveVersion(editor: DocumentEditor): Promise<void> {
  editor.versionRequests++
  const { heldDocument } = editor
  if (!heldDocument) return
  editor.heldDocument = undefined
  await restoreDocument(editor, heldDocument)
  editor.raise('zyl_onDocumentReplaced')
  editor.reportState()
}

function restoreDocument(editor: DocumentEditor, heldDocument: HeldDocument): void | Promise<void> {
  setDocumentFolder(editor.documentAddress)
  return heldDocument.restore()
}
