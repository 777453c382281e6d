/** An older version of the document is shown in its place, for reading. */

import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { NeedsCode } from '../../base/needs-code'
import { platform } from '../../base/platform'
import type { EditorHistory } from '../editor-base'
import type { DocumentEditor } from './document-editor'
import { readDocument } from './open-document'

declare module '../event-registry' {
  interface EngineEvents {
    /** Another version of the document is shown, or the document itself again: what was read from it is out of date. */
    zyl_onDocumentReplaced: []
    /** The version's address has served its time, and the host has to give another one. */
    zyl_onExpiredToken: []
  }
}

/** A document that is laid aside, with its undo steps. */
export interface HeldDocument {
  readonly history: EditorHistory
  /** For the step, it is the one that the editor has; nobody sees it. */
  use<Result>(step: () => Result): Result
  /** It is shown and edited again. */
  restore(): void | Promise<void>
}

/** What the host says of a version. */
export interface DocumentVersion {
  readonly url: string
  /** The host has just given the address. Otherwise it can be too old. */
  readonly isRequested?: boolean
}

/**
 * Host and app still hear of the document itself, and get its file. Of several versions that are asked for, the last one shows; what
 * can't be read leaves what was shown.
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
    const held = editor.heldDocument ?? editor.holdDocument?.()
    if (!held) return
    let result = readDocument(editor, bytes)
    while (result instanceof NeedsCode) {
      await result.load()
      if (isOutdated()) return
      result = readDocument(editor, bytes)
    }
    error = result
    if (error === c_oZylError.ID.No) {
      editor.heldDocument = held
      await editor.documentOpened()
      if (!isOutdated()) editor.raise('zyl_onDocumentReplaced')
      return
    }
    if (!editor.heldDocument) await held.restore()
  } catch (cause) {
    editor.raise('zyl_onInternalFailure', cause)
  }
  if (!isOutdated()) editor.reportError(error)
}

/** The document itself is back. */
export async function leaveVersion(editor: DocumentEditor): Promise<void> {
  editor.versionRequests++
  const { heldDocument: held } = editor
  if (!held) return
  editor.heldDocument = undefined
  await held.restore()
  editor.raise('zyl_onDocumentReplaced')
  editor.reportState()
}
