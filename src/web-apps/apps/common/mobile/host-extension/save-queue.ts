import type { BridgeArgument } from '../../../../../editor91/native-bridge'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { Gateway } from '../services/contracts'

/** Result code of `save2App` if the app has stored the file. */
const STORED = 0
const NOT_STORED = 1

/** Number of checks for unsent changes. At the last one, the document is written in any case. */
const maxChecks = 5
/** Time between two checks for unsent changes, in ms. */
const checkInterval = 1000

/** Time after which an unanswered save no longer delays the next operation, in ms. */
const ANSWER_TIMEOUT = 30_000

interface Surroundings {
  readonly gateway: Pick<Gateway, 'fireDownloadAs'>
  editor(): DocumentEditor | undefined
  callApp(operation: string, ...args: BridgeArgument[]): unknown
}

/**
 * Saves, prints and shares the document. For each of these operations, the frame writes the document and gives the
 * address of the file to the app. The operations run one after another, because the frame and the app can only handle
 * one request at a time.
 * The address arrives indirectly: `fireDownloadAs` makes the main controller write the file. The host page then
 * receives "onDownloadAs" and passes the address to `onRequestDownloadFinished`. The app reports the result of a save
 * to `onSave2AppFinished`.
 */
export class SaveQueue {
  private readonly surroundings: Surroundings
  private downloadCallback: ((address: string) => void) | undefined
  private saveCallback: ((code: number) => void) | undefined
  /** State of the document in the file that was requested last. */
  private writtenState: object | undefined
  /** Resolves when the next operation may start. */
  private lastOperation: Promise<unknown> = Promise.resolve()

  constructor(surroundings: Surroundings) {
    this.surroundings = surroundings
  }

  isDocumentModified(): boolean {
    return this.surroundings.editor()?.isDocumentModified() ?? false
  }

  syncModified(): void {
    this.surroundings.editor()?.zyl_Save(false)
  }

  /**
   * Runs `action` as soon as all changes are sent. If sending causes an error, or if some changes are still unsent at
   * the fifth check, runs it anyway.
   */
  async execAfterModifiedSynced(action: () => void): Promise<void> {
    for (let look = 1; look < maxChecks && this.isDocumentModified(); look++) {
      try {
        this.syncModified()
      } catch {
        // Writing the document fails with the same error and reports it to the user.
        break
      }
      await wait(checkInterval)
    }
    action()
  }

  /**
   * Requests the document's file and passes its address to `callback`. An earlier request that still waits gets an
   * empty address. Rejects if the document can't be requested.
   */
  requestDownload(callback: (address: string) => void): Promise<void> {
    this.onRequestDownloadFinished('')
    this.downloadCallback = callback
    return this.execAfterModifiedSynced(() => {
      this.surroundings.gateway.fireDownloadAs()
      // The editor has already read the whole document. Only the address comes later.
      this.writtenState = this.surroundings.editor()?.documentHistory.currentState
    })
  }

  /** Called by the host with the address of a written file, which is empty if writing failed. */
  onRequestDownloadFinished(address: string): void {
    const callback = this.downloadCallback
    this.downloadCallback = undefined
    if (callback) setTimeout(() => callback(address))
  }

  /**
   * Gives a file to the app. An earlier save that is still unanswered counts as failed, because its answer couldn't be
   * told from the next one.
   */
  save2App(address: string, callback: (code: number) => void): void {
    this.onSave2AppFinished(NOT_STORED)
    this.saveCallback = callback
    this.surroundings.callApp('save2App', address)
  }

  onSave2AppFinished(code: number): void {
    const callback = this.saveCallback
    this.saveCallback = undefined
    callback?.(code)
  }

  /**
   * Stores the document in the app and calls `callback` with 0 if that succeeds. Without an open document it always
   * succeeds, because the app's file is unchanged.
   * @param isFinal Whether the user has finished editing. Then the save fails if the file lacks anything typed
   * meanwhile.
   */
  async request2Save(callback: (code: number) => void, isFinal = false): Promise<void> {
    const editor = this.surroundings.editor()
    if (!editor?.isDocumentOpen) return callback(STORED)
    const { openings } = editor
    let code = NOT_STORED
    try {
      let answer = Promise.resolve(code)
      await this.inTurn(async () => {
        if (isFinal) editor.finishInput()
        const address = await this.download()
        // The file may contain another document, which was opened while this one was being saved.
        if (!address || editor.openings !== openings) return
        answer = this.store(address, editor)
        await Promise.race([answer, wait(ANSWER_TIMEOUT)])
      })
      code = await answer
      if (code === STORED && isFinal && (!editor.finishInput() || editor.isDocumentModified())) code = NOT_STORED
    } finally {
      callback(code)
    }
  }

  shareFile(): Promise<void> {
    return this.request2Save(code => {
      if (code === STORED) this.surroundings.callApp('shareFile')
    }, true)
  }

  /** Lets the app print or share a newly written file. This stores nothing in the app. */
  async passOn(operation: 'printFile' | 'shareAsPdf' | 'shareAsImg'): Promise<void> {
    const address = await this.inTurn(() => this.download())
    this.surroundings.callApp(operation, address)
  }

  /**
   * Resolves when nothing is being saved, printed, shared or pasted any more. Until then, sent changes count as saved.
   */
  async whenIdle(): Promise<void> {
    await this.lastOperation
    await this.pastesEnded()
  }

  /** Resolves when everything that the user has pasted is in the document. */
  private async pastesEnded(): Promise<void> {
    await this.surroundings.editor()?.pastes.ended()
  }

  private download(): Promise<string> {
    return new Promise((resolve, reject) => this.requestDownload(resolve).catch(reject))
  }

  private async store(address: string, editor: DocumentEditor): Promise<number> {
    const { openings } = editor
    const state = this.writtenState
    const code = await new Promise<number>(resolve => this.save2App(address, resolve))
    if (code !== STORED) return code
    if (editor.openings === openings) editor.confirmStored(state)
    return code
  }

  /** Runs `operation` after the previous operation has ended. The app shows its progress indicator meanwhile. */
  private inTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    const { callApp, editor } = this.surroundings
    const result = this.lastOperation
      .then(async () => {
        callApp('showLoading')
        await this.pastesEnded()
        return operation()
      })
      .finally(() => editor()?.withdrawSent())
      .finally(() => callApp('hideLoading'))
    // Lets the caller use the result before the next operation starts.
    this.lastOperation = result.catch(() => {}).then(() => wait(0))
    return result
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, milliseconds))
}
