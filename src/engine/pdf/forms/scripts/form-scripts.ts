import { platform } from '../../../common/base/platform'
import type { ScriptContext, ScriptResult } from '../../../common/scripting/script-context'
import type { ScriptEngine } from '../../../common/scripting/script-engine'
import { isTimeOver } from '../../../common/base/script-limits'
import type { CPdfField } from '../field'
import type { CPdfFieldOption, CPdfWidgetProps } from '../field-props'
import type { NewValue } from '../field-values'
import type { CPdfForm } from '../form'
import type { Put } from '../form-steps'
import { formFunctions } from './form-functions'
import { readPlainCalls } from './plain-calls'
import type { FormEvent } from './script-event'
import { scriptNames } from './script-names'

/**
 * Longest time that a script may run, in ms. A script that takes longer has no effect, and halves the time of those
 * that follow, down to `shortestLimit`.
 */
const longestRun = 1000
const shortestLimit = 50
const isFormFunction = (name: string): boolean => Object.hasOwn(formFunctions, name)

let engine: ScriptEngine | undefined
let loading: Promise<void> | undefined
/** Loads the interpreter. Must be awaited before a form that needs the interpreter is opened. */
export function loadFormEngine(): Promise<void> {
  const load = async (): Promise<void> => {
    const { loadScriptEngine } = await import('../../../common/scripting/script-engine')
    engine = await loadScriptEngine()
  }
  return (loading ??= load().finally(() => (loading = undefined)))
}

/** Changes that a script has made. They are applied when the script has ended. */
class ScriptChanges {
  /** New options of lists. They are set before the values, which can be among them. */
  readonly options = new Map<CPdfField, readonly Readonly<CPdfFieldOption>[]>()
  readonly values = new Map<CPdfField, NewValue>()
  /** New properties of the first widget of a field. They are only for the script to read: `steps` applies them. */
  readonly looks = new Map<CPdfField, Readonly<CPdfWidgetProps>>()
  readonly flags = new Map<CPdfField, number>()
  /** New largest numbers of characters. They are set before the values, which are cut to them. */
  readonly limits = new Map<CPdfField, number>()
  readonly steps: ((put: Put) => void)[] = []
  /** Field that becomes active after the script. */
  focus: CPdfField | undefined = undefined
}

/** Runs the scripts of a form. They can change its fields, and nothing else. */
export class FormScripts {
  private readonly form: CPdfForm
  /** Scripts of the file that define its own functions. They run before the first other script. */
  private readonly shared: readonly string[]
  private context: ScriptContext | undefined = undefined
  /** Scripts that took too long or used up all memory. They are never run again. */
  private readonly endless = new Set<string>()
  /** Longest time that the next script may run, in ms. */
  private limit = longestRun
  /** Event for which a script is running. */
  event: FormEvent | undefined = undefined
  changes = new ScriptChanges()

  constructor(form: CPdfForm, shared: readonly string[]) {
    this.form = form
    this.shared = shared
  }

  /** Whether a script can only be run by the interpreter. */
  static needsEngine(script: string): boolean {
    return readPlainCalls(script, isFormFunction) === undefined
  }

  /**
   * Runs a script and returns its changes, or undefined if it has failed. A failed script has changed nothing, and its
   * results in the event must be ignored.
   */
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
      // The script belongs to a pasted field, or the last interpreter is broken.
      loadFormEngine().catch(() => {})
      return false
    }
    const { error } = this.runLimited(context, script)
    if (context.isLost) this.startAgain(script)
    return error === undefined
  }

  /**
   * Runs a script within the current limit. A script that an outer limit has ended may only have come late, so it will
   * run again next time.
   */
  private runLimited(context: ScriptContext, script: string): ScriptResult {
    const start = platform.elapsed()
    const result = context.run(script, this.limit)
    if (result.error && platform.elapsed() - start >= this.limit) {
      this.endless.add(script)
      this.limit = Math.max(this.limit / 2, shortestLimit)
    }
    return result
  }

  private createContext(): ScriptContext | undefined {
    const context = engine?.createContext(scriptNames(this.form))
    if (!context) return undefined
    for (const script of this.shared) if (!this.endless.has(script)) this.runLimited(context, script)
    if (!isTimeOver()) return context
    // Functions of the file can be missing, so the next step begins with a new context.
    context.release()
    return undefined
  }

  /**
   * Called when a script has broken the interpreter. The next script loads a new one. Until then, scripts that need an
   * interpreter don't run.
   */
  private startAgain(script: string): void {
    this.endless.add(script)
    this.context = engine = undefined
  }

  release(): void {
    this.context?.release()
    this.context = undefined
  }
}
