import type { DocumentEditor } from '../editor/document-io/document-editor'
import { loadScriptHost } from '../scripting/script-hosts'
import { mostWaiting, type PluginRun } from './plugin-run'

/** A script of a plugin that runs in the document. */
export interface PluginCommand {
  readonly code: string
  /** Whether the script runs without the right to edit. Its changes are undone, and it has no result. */
  readonly withoutEdit?: boolean
}

interface PluginCall {
  readonly method: string
  readonly args: readonly unknown[]
}

type MethodsByName = ReadonlyMap<string, (...args: readonly unknown[]) => unknown>

/** Editor methods that plugins can call by name. Their arguments are not validated. */
export interface CallableMethods {
  /** Methods that don't need the right to edit. */
  readonly queries: MethodsByName
  /** Methods that need the right to edit. */
  readonly edits: MethodsByName
}

interface QueueEntry {
  /** The plugin, or undefined for a script that a developer runs. */
  readonly run: PluginRun | undefined
  readonly work: PluginCommand | PluginCall
  /** Called with the result, or with undefined if there is none for any reason. */
  readonly finish: (result: unknown) => void
}

interface QueueOptions {
  readonly methods: CallableMethods
  /** Called for each script and each method call. Has to call `step`. */
  readonly whileRunning: <Result>(run: PluginRun | undefined, step: () => Promise<Result>) => Promise<Result>
  /** Closes a plugin whose scripts run too long again and again. */
  readonly close: (run: PluginRun) => void
}

/** Number of interrupted scripts after which a plugin is closed. */
const mostInterruptions = 2

/** Runs the scripts and method calls of plugins, one at a time and in the order of their requests. */
export class CommandQueue {
  private readonly editor: DocumentEditor
  private readonly options: QueueOptions
  /** The running entry, followed by those that wait. */
  private entries: QueueEntry[] = []

  constructor(editor: DocumentEditor, options: QueueOptions) {
    this.editor = editor
    this.options = options
  }

  add(entry: QueueEntry): void {
    const { run } = entry
    if (run && run.waitingEntries >= mostWaiting) return entry.finish(undefined)
    if (run) run.waitingEntries++
    this.entries.push(entry)
    if (this.entries.length === 1) void this.work()
  }

  private async work(): Promise<void> {
    for (let entry = this.entries[0]; entry; entry = this.entries[0]) {
      let result: unknown
      try {
        result = await this.perform(entry)
      } catch (cause) {
        this.editor.raise('zyl_onInternalFailure', cause)
      }
      this.entries.shift()
      this.finish(entry, result)
      // Touches and repaints are handled before the next entry.
      if (this.entries.length > 0) await new Promise<void>(done => setTimeout(done))
    }
  }

  private finish({ run, finish }: QueueEntry, result: unknown): void {
    if (run) run.waitingEntries--
    try {
      finish(result)
    } catch (cause) {
      // A result that can't be sent, such as a list that contains itself, must not stop the queue.
      this.editor.raise('zyl_onInternalFailure', cause)
    }
  }

  /**
   * Called when a script of a plugin has run too long. Everything else that the plugin has requested so far, even
   * before a restart, ends without a result, because each further script could stop the page for as long.
   */
  private onInterrupted(run: PluginRun): void {
    const [running, ...waiting] = this.entries
    const isDropped = (entry: QueueEntry): boolean => entry.run?.guid === run.guid
    this.entries = [running!, ...waiting.filter(entry => !isDropped(entry))]
    for (const entry of waiting.filter(isDropped)) this.finish(entry, undefined)
    if (++run.interruptions === mostInterruptions) this.options.close(run)
  }

  private async perform({ work, run }: QueueEntry): Promise<unknown> {
    const { editor, options } = this
    if ('code' in work) {
      const { loadPluginScripts } = await import('./plugin-scripts')
      const runPluginScript = await loadPluginScripts()
      const mayRun = work.withoutEdit ? !this.isPluginCommandBlocked : await this.canEditForPlugins()
      if (!mayRun) return undefined
      const source = run ? `Plugin "${run.plugin.name || run.guid}"` : 'Script'
      const { value, wasInterrupted } = await options.whileRunning(run, () => runPluginScript(editor, work, source))
      if (run && wasInterrupted) this.onInterrupted(run)
      return value
    }
    const { queries, edits } = options.methods
    const method = queries.get(work.method) ?? ((await this.canEditForPlugins()) ? edits.get(work.method) : undefined)
    return method && options.whileRunning(run, async () => method(...work.args))
  }

  private get isPluginCommandBlocked(): boolean {
    const { isDocumentOpen, heldDocument, longActions } = this.editor
    return !isDocumentOpen || heldDocument !== undefined || longActions > 0
  }

  /** Whether the user may change the whole document, and it can be changed at this moment. */
  private async canEditForPlugins(): Promise<boolean> {
    const host = await loadScriptHost(this.editor)
    return !this.isPluginCommandBlocked && host?.mayEdit(this.editor) === true
  }
}
