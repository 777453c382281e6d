import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../base/constants/async-actions'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { platform } from '../../base/platform'
import { DocumentRenderer } from '../../graphics/command-stream/document-renderer'
import { c_oZylCollaborativeMarksShowType, type CollaborativeMarksShowType } from '../co-editing-session'
import { type CommandRight, EditorBase, type EditorHistory } from '../editor-base'
import { type PicturedPage, printPictures, printStream } from '../print-pictures'
import type { DownloadOptions } from './document-codecs'
import type { DocumentKind } from './format-of-bytes'
import { type DocumentReference, openDocument, openDocumentBytes, type OpenDocumentData } from './open-document'
import { type DocumentVersion, type HeldDocument, leaveVersion, showVersion } from './shown-version'
import { writeDocument } from './write-document'

declare module '../event-registry' {
  interface EngineEvents {
    /** Raised when the document is open and shown. */
    zyl_onDocumentContentReady: []
    /**
     * Raised with the internal cause of a failure, such as a document that could not be opened or written. It is meant
     * for developers, not for the user.
     */
    zyl_onInternalFailure: [cause: unknown]
  }
}

/** Command object whose document is opened from a payload and written to files. */
export abstract class DocumentEditor extends EditorBase {
  abstract readonly kind: DocumentKind

  /**
   * Whether a document is open. False before the first one, and after one that could not be read, so that there is
   * nothing to save.
   */
  isDocumentOpen = false
  /** Whether the host allows copying content of the document to other places. */
  isCopyingAllowed = true
  /** Title of the document, or an empty string if the host gives none. */
  documentTitle = ''
  /** Full address from which the document was fetched, or undefined if it was opened from bytes. */
  documentAddress: string | undefined = undefined
  /** Identifies the current state of the document among the host's documents. Empty if the host gives no key. */
  documentKey = ''
  /** Address at which the host is notified of saved documents. Empty if the host gives none. */
  callbackUrl = ''
  /** Data by which the host finds the document when other documents link to it, or undefined if the host gives none. */
  referenceData: DocumentReference | undefined
  /** User who edits the document. The fields are empty if the host names no user. */
  user: NonNullable<OpenDocumentData['user']> = { id: '', name: '' }
  /** Whether the user's changes are recorded as proposals, for others to review. */
  isReviewOnly = false
  /** Counter that increases with each request to open a document, so that outdated requests can be recognised. */
  openings = 0
  /** The document itself while an older version is shown, otherwise undefined. */
  heldDocument: HeldDocument | undefined = undefined
  /**
   * Counter that increases when another version or document is requested, so that outdated requests for versions can be
   * recognised.
   */
  versionRequests = 0
  /** Whether changes of other users are shown immediately, and not only with the next save. */
  isCoEditingFast = false
  shownMarks: CollaborativeMarksShowType = c_oZylCollaborativeMarksShowType.None
  /** Interval for saving automatically. The interface only sets 1 (on) or 0 (off). */
  autoSaveGap = 0
  /** Number of running actions that take long and block the interface. */
  longActions = 0

  /** Identifies the state of the document that the app has stored in its file. */
  private storedState: object | undefined
  private isSavingStopped = false

  constructor() {
    super()
    const count = (kind: number, difference: number): void => {
      if (kind === c_oZylAsyncActionType.BlockInteraction) this.longActions = Math.max(this.longActions + difference, 0)
    }
    this.zyl_registerCallback('zyl_onStartAction', kind => count(kind, 1))
    this.zyl_registerCallback('zyl_onEndAction', kind => count(kind, -1))
  }

  /**
   * Called when the codec has read a document. Starts its history, lays it out and shows it. The document counts as
   * open once everything that this waits for, such as fonts, is there.
   */
  abstract documentOpened(): void | Promise<void>

  /**
   * Sets the open document aside, so that another one can be read and shown. Missing in editors that can't show
   * versions.
   */
  holdDocument?(): HeldDocument

  override get documentHistory(): EditorHistory {
    return this.heldDocument?.history ?? this.history
  }

  /** Whether a command that needs this right is allowed. Older versions are read-only. */
  override permits(right: CommandRight): boolean {
    return (right === 'none' || !this.heldDocument) && super.permits(right)
  }

  /** Shows an older version instead of the document. */
  zyl_showRevision(version: DocumentVersion): Promise<void> {
    return showVersion(this, version)
  }

  /** Shows the document itself again. */
  zyl_leaveRevision(): Promise<void> {
    return leaveVersion(this)
  }

  /**
   * Called when the size of the element that shows the document has changed, for example because of a toolbar or the
   * soft keyboard.
   */
  abstract areaResized(): void

  /** Draws everything again, for example after the web view has emptied all canvases. */
  abstract redrawAll(): void

  /**
   * Adds everything typed so far to the document, before it is written or sent. The user can continue typing: input
   * that can't be added yet, such as half a formula, is neither interrupted nor reported.
   */
  abstract commitPendingInput(): void

  /**
   * Completes text input before the document is left. Returns false if the input can't be added, which the user is
   * told.
   */
  finishInput(): boolean {
    this.commitPendingInput()
    return true
  }

  /** Returns about `maxLength` characters from the beginning of the text, or an empty string if there is none. */
  abstract zyl_getDocumentHead(maxLength: number): string

  /** Opens the document that the host names. Ends with "zyl_onDocumentContentReady" or with one critical error. */
  zyl_openDocument(data: OpenDocumentData): Promise<void> {
    return openDocument(this, data)
  }

  /** Opens a document from its bytes. Ends with "zyl_onDocumentContentReady" or with one critical error. */
  zyl_openDocumentBytes(bytes: Uint8Array<ArrayBuffer>): void {
    void openDocumentBytes(this, bytes)
  }

  /** Writes the document to a file. Ends with one "zyl_onDownloadUrl". */
  zyl_DownloadAs(options: DownloadOptions): Promise<void> {
    return writeDocument(this, options)
  }

  /** Writes the pages for printing, if the document has any. Returns an error if some are missing. */
  protected writePages(_renderer: DocumentRenderer): ErrorId | void {}

  /** Returns the pages of a document that consists of pictures. Missing in editors that use `writePages`. */
  protected picturePages?(): Iterable<PicturedPage>

  /**
   * Prints the document without the app. Raises "zyl_onPrintUrl", unless there are no pages or printing fails. Reports
   * an error if printing fails or pages are missing.
   */
  async zyl_Print(): Promise<void> {
    const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Print] as const
    this.finishInput()
    this.raise('zyl_onStartAction', ...action)
    // Lets the interface show the action before the work begins, which leaves no time for painting.
    await new Promise<void>(done => platform.requestFrame(() => setTimeout(done)))
    try {
      const pictures = this.picturePages?.()
      if (pictures) await printPictures(this, pictures, () => this.documentTitle)
      else await this.printWrittenPages()
    } catch (cause) {
      this.raise('zyl_onInternalFailure', cause)
      this.reportError(c_oZylError.ID.FileNotWrittenError)
    } finally {
      this.raise('zyl_onEndAction', ...action)
    }
  }

  private async printWrittenPages(): Promise<void> {
    const renderer = new DocumentRenderer()
    const error = await renderer.drawWhenLoaded(() => this.writePages(renderer))
    await printStream(this, renderer.stream.getData())
    if (error) this.reportError(error)
  }

  /** Shows or hides the marks on the results of the last search. */
  zyl_selectSearchingResults(_isShown: boolean): void {}

  /** Sets whether the document receives key events. With `isForced`, this applies even while a panel is open. */
  zyl_enableKeyEvents(_isOn: boolean, _isForced?: boolean): void {}

  /**
   * Adds pending input to the document and sends the changes. Without a server, they count as sent immediately, but the
   * app's file contains them only after `confirmStored`. Whether the save is automatic makes no difference here.
   */
  zyl_Save(_isAutomatic: boolean): void {
    if (this.isSavingStopped) return
    this.commitPendingInput()
    this.markAsSent(this.documentHistory.currentState)
  }

  zyl_SetFastCollaborative(isFast: boolean): void {
    this.isCoEditingFast = isFast
  }

  SetCollaborativeMarksShowType(type: CollaborativeMarksShowType): void {
    this.shownMarks = type
  }

  zyl_setAutoSaveGap(gap: number): void {
    this.autoSaveGap = gap
  }

  /** Makes `zyl_Save` do nothing until `zyl_continueSaving` is called. */
  zyl_stopSaving(): void {
    this.isSavingStopped = true
  }

  zyl_continueSaving(): void {
    this.isSavingStopped = false
  }

  /** Completes text input before the editing session ends, so that everything typed so far is in the document. */
  override zyl_coAuthoringDisconnect(): void {
    try {
      this.finishInput()
    } finally {
      super.zyl_coAuthoringDisconnect()
    }
  }

  /**
   * Undoes or redoes changes until the document is in the state that the app has stored, or in the earliest state if
   * the stored one is no longer in the history.
   */
  zyl_undoAllChanges(): void {
    if (!this.permits('edit')) return
    const { history } = this
    const isStored = () => history.currentState === this.storedState
    if (isStored()) return
    this.replay(() => {
      while (!isStored() && history.canRedo()) history.redo()
      while (!isStored() && history.canUndo()) history.undo()
    })
  }

  /** Marks a state as stored in the app's file. */
  confirmStored(state: object | undefined): void {
    this.storedState = state
    this.markAsSent(state)
  }

  /** Marks the document as modified again, because the sent changes have not reached the app's file. */
  withdrawSent(): void {
    this.markAsSent(this.storedState)
  }
}
