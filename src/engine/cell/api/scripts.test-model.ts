import { registerScriptConsole } from '../../common/scripting/script-log'
import { runScript, type ScriptRun } from '../../common/scripting/run-script'
import type { TestScreens } from '../editor/spreadsheet.test-model'

/**
 * Variables for all test scripts: `sheet` is the active sheet, `at` returns cells and `show` returns the addresses of
 * ranges.
 */
const prelude = `const sheet = Api.GetActiveSheet(), at = (...given) => sheet.GetRange(...given)
const show = found => found && (Array.isArray(found) ? found.map(show) : found.Address);`

/** Runs a script and returns its result and the lines that it has written to its console. */
export async function runInSheet(
  { editor }: TestScreens,
  code: string,
): Promise<ScriptRun & { readonly lines: readonly string[] }> {
  const lines: string[] = []
  registerScriptConsole(line => void lines.push(line))
  return { ...(await runScript(editor, `{ ${prelude} ${code} }`)), lines }
}
