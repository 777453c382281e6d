import type { BridgeArgument } from '../../../../../editor91/native-bridge'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { Gateway } from '../services/contracts'

/** The app's answer to `save2App` when it has the file. */
const STORED = 0
const NOT_STORED = 1

/** How often the document is looked at before it is written although changes are still waiting to be sent. */
const LOOKS = 5
const LOOK_INTERVAL = 1000

/** An app that has not answered a save by then no longer holds up what comes next. */
const ANSWER_TIMEOUT = 30_000

interface Surroundings {
  readonly gateway: Pick<Gateway, 'fireDownloadAs'>
  editor(): DocumentEditor | undefined
  callApp(operation: string, ...args: BridgeArgument[]): unknown
}

/**
 * Save, print and share. Each has the frame write the document and hands the file's address to the app. The frame and
 * the app answer one question at a time, so these roads run one after another.
 *
 * The address comes the long way: `fireDownloadAs` has the main controller write the file, the host page hears of it with
 * "onDownloadAs" and passes it to `onRequestDownloadFinished`. What the app says to a save comes to `onSave2AppFinished`.
 */
export class SaveRoads {
  private readonly surroundings: Surroundings
  private downloadCallback: ((address: string) => void) | undefined
  private saveCallback: ((code: number) => void) | undefined
  /** The state of the document that the file asked for last shows. */
  private writtenState: object | undefined
  /** Settles when the next road may start. */
  private lastRoad: Promise<unknown> = Promise.resolve()

  constructor(surroundings: Surroundings) {
    this.surroundings = surroundings
  }

  isDocumentModified(): boolean {
    return this.surroundings.editor()?.isDocumentModified() ?? false
  }

  syncModified(): void {
    this.surroundings.editor()?.zyl_Save(false)
  }

  /** Runs `action` when all changes are sent, after five looks at the document in any case. */
  async execAfterModifiedSynced(action: () => void): Promise<void> {
    for (let look = 1; look < LOOKS && this.isDocumentModified(); look++) {
      try {
        this.syncModified()
      } catch {
        // Writing meets the same fault, and tells the user of it.
        break
      }
      await wait(LOOK_INTERVAL)
    }
    action()
  }

  /**
   * Asks the frame for the document's file; a later request takes the place of one that waits, which gets an empty
   * address. Fails when the document cannot be asked for.
   */
  requestDownload(callback: (address: string) => void): Promise<void> {
    this.onRequestDownloadFinished('')
    this.downloadCallback = callback
    return this.execAfterModifiedSynced(() => {
      this.surroundings.gateway.fireDownloadAs()
      // The editor has read out the document by now; only the address comes later.
      this.writtenState = this.surroundings.editor()?.documentHistory.currentState
    })
  }

  /** The host hands over the address of a written file; it is empty when writing failed. */
  onRequestDownloadFinished(address: string): void {
    const callback = this.downloadCallback
    this.downloadCallback = undefined
    if (callback) setTimeout(() => callback(address))
  }

  /** An earlier save that the app has not answered counts as failed: no answer could be told from the next one's. */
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
   * Stores the document in the app. The callback gets 0 when the app has it: also when nothing is open, since then the
   * app's file is untouched.
   * @param isFinal the user is done, so what he typed meanwhile must not be missing: then the save counts as failed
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
        // The file must not be that of a document which was opened meanwhile.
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

  /** Prints or shares the written file itself, which stores nothing in the app. */
  async passOn(operation: 'printFile' | 'shareAsPdf' | 'shareAsImg'): Promise<void> {
    const address = await this.inTurn(() => this.download())
    this.surroundings.callApp(operation, address)
  }

  /** Settles when nothing is being saved, printed or shared any more: until then, changes that are sent count as saved. */
  async whenIdle(): Promise<void> {
    await this.lastRoad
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

  /** Starts `road` when the one before has ended. The app shows its progress indicator meanwhile. */
  private inTurn<Result>(road: () => Promise<Result>): Promise<Result> {
    const { callApp, editor } = this.surroundings
    const result = this.lastRoad
      .then(() => {
        callApp('showLoading')
        return road()
      })
      .finally(() => editor()?.withdrawSent())
      .finally(() => callApp('hideLoading'))
    // Whoever waits for the result has his say before the next road.
    this.lastRoad = result.catch(() => {}).then(() => wait(0))
    return result
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, milliseconds))
}
