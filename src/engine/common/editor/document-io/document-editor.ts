import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../base/constants/async-actions'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { platform } from '../../base/platform'
import { DocumentRenderer } from '../../graphics/command-stream/document-renderer'
import { c_oZylCollaborativeMarksShowType, type CollaborativeMarksShowType } from '../co-editing-session'
import { type CommandEffect, EditorBase, type EditorHistory } from '../editor-base'
import { type PicturedPage, printPictures, printStream } from '../print-pictures'
import type { DownloadOptions } from './document-codecs'
import type { DocumentKind } from './format-of-bytes'
import { type DocumentReference, openDocument, openDocumentBytes, type OpenDocumentData } from './open-document'
import { type DocumentVersion, type HeldDocument, leaveVersion, showVersion } from './shown-version'
import { writeDocument } from './write-document'

declare module '../event-registry' {
  interface EngineEvents {
    /** The document is open and shown. */
    zyl_onDocumentContentReady: []
    /** What went wrong inside when a document could not be opened or written: for developers, not for the user. */
    zyl_onInternalFailure: [cause: unknown]
  }
}

/** A command object whose document is opened from a payload and written to files. */
export abstract class DocumentEditor extends EditorBase {
  abstract readonly kind: DocumentKind

  /** False until a document is open, and after one that could not be read: there is nothing to save then. */
  isDocumentOpen = false
  /** False when the host keeps what stands in the document from being copied elsewhere. */
  isCopyingAllowed = true
  /** What the host calls the document; empty when it does not say. */
  documentTitle = ''
  /** Names this state of the document among the host's documents; empty when it does not say. */
  documentKey = ''
  /** Where the host hears of saved documents; empty when it does not say. */
  callbackUrl = ''
  /** By which the host finds the document again when others link to it; undefined when it does not say. */
  referenceData: DocumentReference | undefined
  /** Who edits the document; empty when the host does not say. */
  user: NonNullable<OpenDocumentData['user']> = { id: '', name: '' }
  /** What the user changes are proposals: it is recorded for review, by others. */
  isReviewOnly = false
  /** How often a document was asked for. */
  openings = 0
  /** While an older version is shown: the document itself. */
  heldDocument: HeldDocument | undefined = undefined
  /** How often a version was asked for. */
  versionRequests = 0
  /** Changes of others are shown as they come, and not with the next save. */
  isCoEditingFast = false
  shownMarks: CollaborativeMarksShowType = c_oZylCollaborativeMarksShowType.None
  /** 0: nothing is saved by itself. */
  autoSaveGap = 0
  /** How many actions run that take long, and cover the screen meanwhile. */
  longActions = 0

  /** The state that the app has in its file. */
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
   * The codec has read a document: its history begins now, and it is laid out and shown. What that has to wait for, such
   * as fonts, is awaited before the document counts as open.
   */
  abstract documentOpened(): void | Promise<void>

  /** Lays the open document aside, so that another one can be read and shown. Missing in editors that show no versions. */
  holdDocument?(): HeldDocument

  override get documentHistory(): EditorHistory {
    return this.heldDocument?.history ?? this.history
  }

  /** Old versions can only be read. */
  override permits(effect: CommandEffect): boolean {
    return (effect === 'none' || !this.heldDocument) && super.permits(effect)
  }

  /** Shows an older version in the place of the document. */
  zyl_showRevision(version: DocumentVersion): Promise<void> {
    return showVersion(this, version)
  }

  /** Shows the document itself again. */
  zyl_leaveRevision(): Promise<void> {
    return leaveVersion(this)
  }

  /** The element that the document is shown in has another size: a bar has come or gone, or the soft keyboard. */
  abstract areaResized(): void

  /**
   * Takes over what is typed so far, before the document is written or sent. The user may type on: he is neither interrupted nor
   * told of what can't be taken over yet, such as half a formula.
   */
  abstract commitPendingInput(): void

  /** Ends what is being typed, before the document is left. False when that can't be taken over, which the user is told. */
  finishInput(): boolean {
    this.commitPendingInput()
    return true
  }

  /** About `maxLength` characters from the beginning of the text; empty when there is none. */
  abstract zyl_getDocumentHead(maxLength: number): string

  /** Opens the document that the host names; ends in "zyl_onDocumentContentReady" or in one critical error. */
  zyl_openDocument(data: OpenDocumentData): Promise<void> {
    return openDocument(this, data)
  }

  /** The same for a document that is already here. */
  zyl_openDocumentBytes(bytes: Uint8Array<ArrayBuffer>): void {
    void openDocumentBytes(this, bytes)
  }

  /** Writes the document; ends in one "zyl_onDownloadUrl". */
  zyl_DownloadAs(options: DownloadOptions): Promise<void> {
    return writeDocument(this, options)
  }

  /** Writes the pages for paper; nothing for documents without any. Answers why some are missing. */
  protected writePages(_renderer: DocumentRenderer): ErrorId | void {}

  /** The pages of documents that are pictures already; missing where `writePages` writes them. */
  protected picturePages?(): Iterable<PicturedPage>

  /** Prints the document without the app; ends in one "zyl_onPrintUrl", or in an error. */
  async zyl_Print(): Promise<void> {
    const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Print] as const
    this.finishInput()
    this.raise('zyl_onStartAction', ...action)
    // The user sees it before the work begins, which leaves no time for painting.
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

  /** Shows or hides the marks of the places that the last search found. */
  zyl_selectSearchingResults(_isShown: boolean): void {}

  /** Whether keys go to the document; `isForced` holds even while a panel is open. */
  zyl_enableKeyEvents(_isOn: boolean, _isForced?: boolean): void {}

  /**
   * Takes over pending input and sends the changes. Without a server they count as sent at once; the app's file has
   * them only after `confirmStored`. The argument tells automatic from asked saves, which makes no difference here.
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

  /** Until `zyl_continueSaving`, `zyl_Save` does nothing. */
  zyl_stopSaving(): void {
    this.isSavingStopped = true
  }

  zyl_continueSaving(): void {
    this.isSavingStopped = false
  }

  /** What was typed until now counts. */
  override zyl_coAuthoringDisconnect(): void {
    try {
      this.finishInput()
    } finally {
      super.zyl_coAuthoringDisconnect()
    }
  }

  /** Goes back to the state that the app has, or to the first one when that state is not in the history any more. */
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

  /** The app has a file that shows the document in this state. */
  confirmStored(state: object | undefined): void {
    this.storedState = state
    this.markAsSent(state)
  }

  /** What was sent did not reach the app's file: the document counts as modified again. */
  withdrawSent(): void {
    this.markAsSent(this.storedState)
  }
}
