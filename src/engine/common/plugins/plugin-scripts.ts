/** The code that scripts of plugins need. It comes with the first one. */
import { runScript } from '../scripting/run-script'
import { loadScriptEngine } from '../scripting/script-engine'
import type { ScriptedEditor } from '../scripting/script-hosts'
import { isRecord } from '../scripting/script-values'
import type { PluginCommand } from './command-queue'

/** Once it is here, a script runs at once: nothing that the user does comes between. */
export async function loadPluginScripts(): Promise<typeof runPluginScript> {
  await loadScriptEngine()
  return runPluginScript
}

/** One undo step. Answers the value of the last expression; undefined for what can't be sent, and after an error. */
async function runPluginScript(editor: ScriptedEditor, { code, withoutEdit = false }: PluginCommand): Promise<unknown> {
  const { value } = await runScript(editor, code, { withoutEdit })
  return !withoutEdit && isReturnableValue(value) ? value : undefined
}

/** Texts, numbers, truth values and nothing, also in lists and records. */
function isReturnableValue(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isReturnableValue)
  if (isRecord(value)) return Object.values(value).every(isReturnableValue)
  return ['string', 'number', 'boolean'].includes(typeof (value ?? ''))
}
