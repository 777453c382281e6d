import { platform } from '../../../common/base/platform'
import type { ScriptContext } from '../../../common/scripting/script-context'
import type { ScriptEngine } from '../../../common/scripting/script-engine'
import type { CPdfField } from '../field'
import type { CPdfForm } from '../form'
import type { Put } from '../form-steps'
import { formFunctions } from './form-functions'
import { readPlainCalls } from './plain-calls'
import type { FormEvent } from './script-event'
import { scriptNames } from './script-names'

/** In ms: a script that takes longer counts as if it were not there. */
const longestRun = 1000
const isFormFunction = (name: string): boolean => Object.hasOwn(formFunctions, name)

let engine: ScriptEngine | undefined
let loading: Promise<void> | undefined
/** To be awaited before a form is opened that needs an interpreter. */
export function loadFormEngine(): Promise<void> {
  const load = async (): Promise<void> => {
    const { loadScriptEngine } = await import('../../../common/scripting/script-engine')
    engine = await loadScriptEngine()
  }
  return (loading ??= load().finally(() => (loading = undefined)))
}

/** What scripts have changed. It counts when they come to their end. */
class ScriptChanges {
  readonly values = new Map<CPdfField, string | readonly string[]>()
  readonly steps: ((put: Put) => void)[] = []
  /** The field that gets what is typed next. */
  focus: CPdfField | undefined = undefined
}

/** Runs the scripts of one form. They set fields, and nothing else. */
export class FormScripts {
  private readonly form: CPdfForm
  /** What runs before the first script: the file's own functions. */
  private readonly shared: readonly string[]
  private context: ScriptContext | undefined = undefined
  /** They took too long, or all the memory: nobody waits for them a second time. */
  private readonly endless = new Set<string>()
  /** That of the script that runs. */
  event: FormEvent | undefined = undefined
  changes = new ScriptChanges()

  constructor(form: CPdfForm, shared: readonly string[]) {
    this.form = form
    this.shared = shared
  }

  /** Only an interpreter can run it. */
  static needsEngine(script: string): boolean {
    return readPlainCalls(script, isFormFunction) === undefined
  }

  /** Undefined when the script has failed: then it has changed nothing, and what it has said in the event doesn't count. */
  run(script: string, event: FormEvent): ScriptChanges | undefined {
    const { event: outerEvent, changes: outerChanges } = this
    this.event = event
    const changes = (this.changes = new ScriptChanges())
    try {
      const calls = readPlainCalls(script, isFormFunction)
      if (!calls) return this.interpret(script) ? changes : undefined
      for (const { name, args } of calls) formFunctions[name]!(event, this.form, ...args)
      return changes
    } catch {
      return undefined
    } finally {
      this.event = outerEvent
      this.changes = outerChanges
    }
  }

  private interpret(script: string): boolean {
    if (this.endless.has(script)) return false
    const context = (this.context ??= this.createContext())
    if (!context) {
      // It has come with a pasted field, or the last interpreter is broken.
      loadFormEngine().catch(() => {})
      return false
    }
    const start = platform.elapsed()
    const { error } = context.run(script, longestRun)
    if (error && platform.elapsed() - start >= longestRun) this.endless.add(script)
    if (context.isLost) this.startAgain(script)
    return error === undefined
  }

  private createContext(): ScriptContext | undefined {
    const context = engine?.createContext(scriptNames(this.form))
    for (const script of this.shared) context?.run(script, longestRun)
    return context
  }

  /** The script has broken the interpreter. The next script starts another one, and none runs until that is there. */
  private startAgain(script: string): void {
    this.endless.add(script)
    this.context = engine = undefined
  }

  release(): void {
    this.context?.release()
    this.context = undefined
  }
}
