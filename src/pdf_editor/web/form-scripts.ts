import type { PDFDocumentProxy } from 'pdfjs-dist'
import { askChoice, askText, showNotice } from './page-dialogs'
import { textOf } from './page-texts'
import { components, libraryFolder } from './pdf-library'

/** Longest time that a script may run, not counting its dialogs. */
const MAX_RUN_MS = 1000

export interface ScriptQuestion {
  kind: 'alert' | 'confirm' | 'prompt'
  text: string
  /** Text that the input of the dialog contains at first. */
  value: string
}

export type WorkerRequest =
  | { type: 'start'; libraryFolder: string; data: unknown }
  | { type: 'event'; event: object }
  | { type: 'answer'; answer: unknown }

export type WorkerMessage =
  | { type: 'ready' }
  /** Sent before and after each run of a script. */
  | { type: 'begin' | 'end' }
  | { type: 'ask'; question: ScriptQuestion }
  /** Changes that a script has made, in the library's format. */
  | { type: 'update'; detail: object }

interface FieldObject {
  id: string
  value?: unknown
  /** Scripts of the field by the names of their events. */
  actions?: ReadonlyMap<string, readonly string[]> | null
}

type FieldObjects = ReadonlyMap<string, readonly FieldObject[]>

/** Matches the check of a number that has a decimal comma. */
const COMMA_CHECK = /\bAF(Number|Percent)_Keystroke\s*\(\s*\d+\s*,\s*[23]\b/

/**
 * Returns the field, with an additional script if its numbers have a decimal comma. The library stores every number
 * with a decimal point. Its own check would refuse such a number, and delete it as soon as the user has left the field.
 * The additional script runs before the check and puts the comma back.
 */
function withStoredNumbers(field: FieldObject): FieldObject {
  const checks = field.actions?.get('Keystroke')
  if (!checks?.some(script => COMMA_CHECK.test(script))) return field
  const actions = new Map(field.actions)
  actions.set('Keystroke', ['event.value = String(event.value).replace(".", ",")', ...checks])
  return { ...field, actions }
}

interface ScriptedPage {
  update: (detail: object) => void
  /** Called when a script runs for too long. */
  stop: () => void
}

/** Runs scripts in a worker, and has the functions that the library expects of an interpreter. */
class ScriptRunner {
  readonly #worker = new Worker(new URL('form-scripts-worker.js', document.baseURI))
  readonly #document: PDFDocumentProxy
  readonly #page: ScriptedPage
  #limit: ReturnType<typeof setTimeout> | undefined

  constructor(scripted: PDFDocumentProxy, page: ScriptedPage) {
    this.#document = scripted
    this.#page = page
  }

  /** Starts the interpreter. The promise is fulfilled when scripts can run. */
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

  /** Returns the fields of the file with the values that the user has entered. */
  #readFields(fields: FieldObjects | null): FieldObjects | null {
    const storage = this.#document.annotationStorage
    const readField = (field: FieldObject): FieldObject => {
      const { value } = (storage.getRawValue(field.id) ?? {}) as { value?: unknown }
      return typeof value === 'string' ? { ...field, value } : field
    }
    const readObjects = (objects: readonly FieldObject[]) => objects.map(readField).map(withStoredNumbers)
    return fields && new Map(Array.from(fields, ([name, objects]) => [name, readObjects(objects)]))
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

/**
 * Runs the scripts of the document in a viewer. They only run while the user allows it, and never for another document.
 */
export class FormScripts {
  readonly #viewer: Viewer
  readonly #onToggled: (areRunning: boolean) => void
  #running: { manager: InstanceType<typeof components.PDFScriptingManager>; runner: ScriptRunner } | undefined

  constructor(viewer: Viewer, onToggled: (areRunning: boolean) => void) {
    this.#viewer = viewer
    this.#onToggled = onToggled
    // For each typed character, the library lets the scripts insert it instead of the web view. What phone keyboards
    // compose is always inserted by the web view, and would appear twice. The scripts check it when the field is left.
    const skipComposed = (event: Event) => event.cancelable || event.stopPropagation()
    viewer.container.addEventListener('beforeinput', skipComposed, { capture: true })
  }

  toggle(document: PDFDocumentProxy): void {
    if (this.#running) this.#stop()
    else this.#start(document)
  }

  /** Lets the scripts react before or after the document is saved. Their errors are only logged. */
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

  /**
   * Redraws the pages after scripts have been started or stopped, because fields are only connected to scripts while
   * they are drawn.
   */
  #connect(): void {
    const viewer = this.#viewer
    viewer._scriptingManager = this.#running?.manager ?? null
    for (let page = 0; page < viewer.pagesCount; page++) viewer.getPageView(page).reset()
    viewer.update()
    this.#onToggled(this.#running !== undefined)
  }
}
