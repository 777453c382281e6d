import { ScriptTimeOver, withTimeLimit } from '../base/script-limits'
import { interrupted, type ScriptFailure, type ScriptResult } from './script-context'
import { loadScriptEngine } from './script-engine'
import { loadScriptHost, type ScriptedEditor, type ScriptHost } from './script-hosts'

/** Time limit for a script, in milliseconds. */
const longestRun = 10_000

export interface ScriptRun {
  /** Value of the last expression. */
  readonly value: unknown
  readonly error: ScriptFailure | undefined
}

export interface ScriptOptions {
  /** Whether the script runs without the right to edit. All its changes are undone. */
  readonly withoutEdit?: boolean
  /** Global variables for the script besides `Api`, by name. */
  readonly globals?: Readonly<Record<string, unknown>>
}

let lastRun: Promise<unknown> = Promise.resolve()

/**
 * Runs a script in the document of an editor, as one undo step. If an error occurs, all its changes are undone. Scripts
 * run one after the other.
 */
export function runScript<Editor extends ScriptedEditor>(
  editor: Editor,
  code: string,
  options: ScriptOptions = {},
): Promise<ScriptRun> {
  const run = lastRun.then(() => runNow(editor, code, options))
  lastRun = run.catch(() => {})
  return run
}

async function runNow<Editor extends ScriptedEditor>(
  editor: Editor,
  code: string,
  { withoutEdit = false, globals }: ScriptOptions,
): Promise<ScriptRun> {
  const [host, engine] = await Promise.all([loadScriptHost(editor), loadScriptEngine()])
  if (!host) throw new Error(`Nobody runs scripts in the editor "${editor.kind}"`)
  if (!withoutEdit && !host.mayEdit(editor)) {
    editor.refuse()
    return { value: undefined, error: { message: 'The document can not be edited', line: undefined } }
  }
  const context = engine.createContext({ Api: host.root(editor, code), ...globals })
  try {
    const { value, error } = runInStep(editor, host, () => context.run(code, longestRun), !withoutEdit)
    if (error?.isUnreadable) console.error('Invalid JS.')
    return { value, error }
  } finally {
    context.release()
  }
}

function runInTime(run: () => ScriptResult): ScriptResult {
  try {
    return withTimeLimit(longestRun, run)
  } catch (cause) {
    if (cause instanceof ScriptTimeOver) return interrupted
    // Objects that are nested too deeply can't be updated.
    if (cause instanceof RangeError) return { error: { message: 'stack overflow', line: undefined } }
    throw cause
  }
}

function runInStep<Editor extends ScriptedEditor>(
  editor: Editor,
  host: ScriptHost<Editor>,
  run: () => ScriptResult,
  keepsChanges: boolean,
): ScriptResult {
  let result: ScriptResult | undefined
  const outerListener = editor.errorListener
  // A loop of refused calls would otherwise show a thousand messages.
  editor.errorListener = id => host.onError?.(id)
  try {
    host.runStep(editor, () => {
      result = runInTime(() => {
        const ran = run()
        if (keepsChanges && !ran.error) host.update?.(editor)
        return ran
      })
      return keepsChanges && !result.error
    })
  } finally {
    editor.errorListener = outerListener
  }
  return result ?? { error: { message: 'The script was not run', line: undefined } }
}
