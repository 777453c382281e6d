import type { DocumentEditor } from '../editor/document-io/document-editor'
import { loadScriptHost } from '../scripting/script-hosts'
import { mostWaiting, type PluginRun } from './plugin-run'

/** A script that runs in the document. */
export interface PluginCommand {
  readonly code: string
  /** Needs no right to edit; what it changes is taken back, and it has no result. */
  readonly withoutEdit?: boolean
}

interface PluginCall {
  readonly method: string
  readonly args: readonly unknown[]
}

type MethodsByName = ReadonlyMap<string, (...args: readonly unknown[]) => unknown>

/** What plugins can ask of an editor by name. Arguments can be anything. */
export interface CallableMethods {
  readonly queries: MethodsByName
  /** They need the right to edit. */
  readonly edits: MethodsByName
}

interface QueueEntry {
  /** Undefined for the engine's own. */
  readonly run: PluginRun | undefined
  readonly work: PluginCommand | PluginCall
  /** Gets undefined when there is no result, for whatever reason. */
  readonly finish: (result: unknown) => void
}

interface QueueOptions {
  readonly methods: CallableMethods
  /** Called around each script and each call, with the plugin that wants it. */
  readonly whileRunning: <Result>(run: PluginRun | undefined, step: () => Promise<Result>) => Promise<Result>
}

/** What plugins have asked for. It is done one at a time, in the order in which it came. */
export class CommandQueue {
  private readonly editor: DocumentEditor
  private readonly options: QueueOptions
  private readonly entries: QueueEntry[] = []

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
      if (entry.run) entry.run.waitingEntries--
      try {
        entry.finish(result)
      } catch (cause) {
        // A result that can't be sent, such as a list that holds itself, does not keep the others waiting.
        this.editor.raise('zyl_onInternalFailure', cause)
      }
      // However much waits, the user's touches and the next picture come between.
      if (this.entries.length > 0) await new Promise<void>(done => setTimeout(done))
    }
  }

  private async perform({ work, run }: QueueEntry): Promise<unknown> {
    const { editor, options } = this
    if ('code' in work) {
      const { loadPluginScripts } = await import('./plugin-scripts')
      const runPluginScript = await loadPluginScripts()
      const mayRun = work.withoutEdit ? !this.isPluginCommandBlocked : await this.canEditForPlugins()
      return mayRun ? options.whileRunning(run, () => runPluginScript(editor, work)) : undefined
    }
    const { queries, edits } = options.methods
    const method = queries.get(work.method) ?? ((await this.canEditForPlugins()) ? edits.get(work.method) : undefined)
    return method && options.whileRunning(run, async () => method(...work.args))
  }

  private get isPluginCommandBlocked(): boolean {
    const { isDocumentOpen, heldDocument, longActions } = this.editor
    return !isDocumentOpen || heldDocument !== undefined || longActions > 0
  }

  /** The user may change the whole document, and can do so now. */
  private async canEditForPlugins(): Promise<boolean> {
    const host = await loadScriptHost(this.editor)
    return !this.isPluginCommandBlocked && host?.mayEdit(this.editor) === true
  }
}
