import { registerScriptConsole } from '../../common/scripting/script-log'
import { runScript, type ScriptRun } from '../../common/scripting/run-script'
import type { TestScreens } from '../editor/spreadsheet.test-model'

/** Scripts find the active sheet as `sheet`, cells with `at`, and `show` gives the addresses of ranges. */
const prelude = `const sheet = Api.GetActiveSheet(), at = (...given) => sheet.GetRange(...given)
const show = found => found && (Array.isArray(found) ? found.map(show) : found.Address);`

/** What the script has come to, and what it has said in its console. */
export async function runInSheet(
  { editor }: TestScreens,
  code: string,
): Promise<ScriptRun & { readonly lines: readonly string[] }> {
  const lines: string[] = []
  registerScriptConsole(line => void lines.push(line))
  return { ...(await runScript(editor, `{ ${prelude} ${code} }`)), lines }
}
