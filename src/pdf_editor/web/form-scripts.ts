import type { PDFDocumentProxy } from 'pdfjs-dist'
import { askChoice, askText, showNotice } from './page-dialogs'
import { textOf } from './page-texts'
import { components, libraryFolder } from './pdf-library'

/** How long one script may run. Dialogs don't count. */
const MAX_RUN_MS = 1000

export interface ScriptQuestion {
  kind: 'alert' | 'confirm' | 'prompt'
  text: string
  /** The answer to begin with. */
  value: string
}

export type WorkerRequest =
  | { type: 'start'; libraryFolder: string; data: unknown }
  | { type: 'event'; event: object }
  | { type: 'answer'; answer: unknown }

export type WorkerMessage =
  | { type: 'ready' }
  /** Around each run of a script. */
  | { type: 'begin' | 'end' }
  | { type: 'ask'; question: ScriptQuestion }
  /** What a script has changed, in the library's form. */
  | { type: 'update'; detail: object }

interface FieldObject {
  id: string
  value?: unknown
}

type FieldObjects = ReadonlyMap<string, readonly FieldObject[]>

interface ScriptedPage {
  update: (detail: object) => void
  /** Called when a script does not end. */
  stop: () => void
}

/** The interpreter in its worker, with the operations that the library wants of one. */
class ScriptRunner {
  readonly #worker = new Worker(new URL('form-scripts-worker.js', document.baseURI))
  readonly #document: PDFDocumentProxy
  readonly #page: ScriptedPage
  #limit: ReturnType<typeof setTimeout> | undefined

  constructor(scripted: PDFDocumentProxy, page: ScriptedPage) {
    this.#document = scripted
    this.#page = page
  }

  /** Settles when scripts can run. */
  createSandbox(data: { objects: FieldObjects | null }): Promise<void> {
    const isReady = new Promise<void>((resolve, reject) => {
      this.#worker.onmessage = ({ data: message }: MessageEvent<WorkerMessage>) => {
        if (message.type === 'ready') resolve()
        else this.#handle(message)
      }
      this.#worker.onerror = event => reject(new Error(event.message))
    })
    this.#send({ type: 'start', libraryFolder, data: { ...data, objects: this.#readFields(data.objects) } })
    return isReady
  }

  async dispatchEventInSandbox(event: object): Promise<void> {
    this.#send({ type: 'event', event })
  }

  destroySandbox(): void {
    clearTimeout(this.#limit)
    this.#worker.terminate()
  }

  /** The fields of the file, with what the user has written into them. */
  #readFields(fields: FieldObjects | null): FieldObjects | null {
    const storage = this.#document.annotationStorage
    const readField = (field: FieldObject): FieldObject => {
      const { value } = (storage.getRawValue(field.id) ?? {}) as { value?: unknown }
      return typeof value === 'string' ? { ...field, value } : field
    }
    return fields && new Map(Array.from(fields, ([name, objects]) => [name, objects.map(readField)]))
  }

  #send(request: WorkerRequest): void {
    this.#worker.postMessage(request)
  }

  #handle(message: Exclude<WorkerMessage, { type: 'ready' }>): void {
    clearTimeout(this.#limit)
    if (message.type === 'begin') this.#limit = setTimeout(this.#page.stop, MAX_RUN_MS)
    else if (message.type === 'update') this.#page.update(message.detail)
    else if (message.type === 'ask') void this.#answer(message.question)
  }

  async #answer({ kind, text, value }: ScriptQuestion): Promise<void> {
    if (kind === 'prompt') {
      this.#send({ type: 'answer', answer: (await askText(text, { value })) ?? null })
      return
    }
    const buttons = [{ label: textOf('confirm'), answer: true }]
    if (kind === 'confirm') buttons.push({ label: textOf('cancel'), answer: false })
    this.#send({ type: 'answer', answer: (await askChoice(text, buttons)) ?? false })
  }
}

type Viewer = InstanceType<typeof components.PDFViewer>

/** The scripts of the document that a viewer shows. They run only while the user lets them, and never in another one. */
export class FormScripts {
  readonly #viewer: Viewer
  readonly #onToggled: (areRunning: boolean) => void
  #running: { manager: InstanceType<typeof components.PDFScriptingManager>; runner: ScriptRunner } | undefined

  constructor(viewer: Viewer, onToggled: (areRunning: boolean) => void) {
    this.#viewer = viewer
    this.#onToggled = onToggled
  }

  toggle(document: PDFDocumentProxy): void {
    if (this.#running) this.#stop()
    else this.#start(document)
  }

  /** Lets the scripts react to the document's being saved. Their faults are theirs. */
  async announceSave(moment: 'before' | 'after'): Promise<void> {
    try {
      if (moment === 'before') await this.#running?.manager.dispatchWillSave()
      else await this.#running?.manager.dispatchDidSave()
    } catch (error) {
      console.error(error)
    }
  }

  #start(document: PDFDocumentProxy): void {
    const { eventBus } = this.#viewer
    const runner = new ScriptRunner(document, {
      update: detail => eventBus.dispatch('updatefromsandbox', { source: window, detail }),
      stop: () => {
        this.#stop()
        showNotice(textOf('scriptsStopped'))
      },
    })
    const manager = new components.PDFScriptingManager({
      eventBus,
      externalServices: { createScripting: () => runner },
    })
    manager.setViewer(this.#viewer)
    this.#running = { manager, runner }
    this.#connect()
    void manager.setDocument(document)
  }

  #stop(): void {
    if (!this.#running) return
    const { manager, runner } = this.#running
    runner.destroySandbox()
    this.#running = undefined
    this.#connect()
    void manager.setDocument(null)
  }

  /** Fields follow scripts or don't from when they are drawn, so they are drawn anew. */
  #connect(): void {
    const viewer = this.#viewer
    viewer._scriptingManager = this.#running?.manager ?? null
    for (let page = 0; page < viewer.pagesCount; page++) viewer.getPageView(page).reset()
    viewer.update()
    this.#onToggled(this.#running !== undefined)
  }
}
