/** Runs scripts of plugins. This module is loaded with the first of them. */
import { runScript } from '../scripting/run-script'
import { loadScriptEngine } from '../scripting/script-engine'
import type { ScriptedEditor } from '../scripting/script-hosts'
import { isRecord } from '../scripting/script-values'
import type { PluginCommand } from './command-queue'

/**
 * Loads the script engine and returns a function that runs a script. The function starts the script immediately, so
 * that no user input comes in between.
 */
export async function loadPluginScripts(): Promise<typeof runPluginScript> {
  await loadScriptEngine()
  return runPluginScript
}

interface PluginScriptResult {
  /**
   * Value of the last expression. Undefined if it can't be sent, if an error has occurred, or if the script ran without
   * the right to edit.
   */
  readonly value: unknown
  /** Whether the time limit was exceeded. */
  readonly wasInterrupted: boolean
}

/** Runs a script as one undo step. If it fails, the error is written to the console after `source`, such as a name. */
async function runPluginScript(
  editor: ScriptedEditor,
  { code, withoutEdit = false }: PluginCommand,
  source: string,
): Promise<PluginScriptResult> {
  const { value, error } = await runScript(editor, code, { withoutEdit })
  if (error) {
    const lineText = error.line === undefined ? '' : `, line ${error.line}`
    console.error(`${source}${lineText}: ${error.message}`)
  }
  const wasInterrupted = error?.wasInterrupted === true
  return { value: !withoutEdit && isReturnableValue(value) ? value : undefined, wasInterrupted }
}

/** Whether the value consists only of strings, numbers, booleans, null and undefined, also in lists and records. */
function isReturnableValue(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isReturnableValue)
  if (isRecord(value)) return Object.values(value).every(isReturnableValue)
  return ['string', 'number', 'boolean'].includes(typeof (value ?? ''))
}
