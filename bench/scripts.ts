/**
 * Measures a script that adds formatted paragraphs one by one. It may take at most three times as long as without the
 * interpreter.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { runScript } from '../src/engine/common/scripting/run-script'
import { startScriptEngine } from '../src/engine/common/scripting/script-engine'
import { TextApi } from '../src/engine/word/api/root'
import { textScriptHost } from '../src/engine/word/api/script-host'
import '../src/engine/word/editor/registrations'
import { WordEditor } from '../src/engine/word/editor/word-editor'

const wasmFile = createRequire(import.meta.url).resolve('@jitl/quickjs-wasmfile-release-sync/wasm')
// The engine has to be started before the first script runs, so loading the wasm file stays out of
// the times.
await startScriptEngine(new Uint8Array(readFileSync(wasmFile)))

const counts = [1000, 10_000]
/**
 * The outer braces make the code a block, which keeps its constants out of the global scope of the
 * script.
 */
const code = (count: number): string => `{
  const text = Api.GetDocument()
  for (let i = 0; i < ${count}; i++) {
    const paragraph = Api.CreateParagraph()
    paragraph.AddText('Words of a paragraph').GetTextPr().SetBold(true)
    text.AddItem(paragraph)
  }
}`

/**
 * Makes the same calls as the script, straight from TypeScript and within a step of the same host,
 * so that the difference between the two times comes from running them as a script.
 */
function addAlone(editor: WordEditor, count: number): void {
  textScriptHost.runStep(editor, () => {
    const api = new TextApi(editor.document)
    const text = api.GetDocument()
    for (let i = 0; i < count; i++) {
      const paragraph = api.CreateParagraph()
      const looks = paragraph.AddText('Words of a paragraph')?.GetTextPr()
      // The checks narrow the type of what GetTextPr returns, so that SetBold can be called; the
      // script needs no such checks.
      if (looks && 'SetBold' in looks && typeof looks.SetBold === 'function') looks.SetBold(true)
      text.AddItem(paragraph)
    }
    return true
  })
}

async function measure(what: string, count: number, step: (editor: WordEditor) => unknown): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < 3; round++) {
    // A new editor in each round keeps the paragraphs of earlier rounds from slowing down later
    // ones.
    const editor = new WordEditor()
    const start = performance.now()
    // Waiting covers scripts that finish later. The direct variant returns nothing to wait for.
    await step(editor)
    times.push(performance.now() - start)
  }
  // The median of three rounds: of 120, 80 and 95 ms it is 95, so a single slow round does not
  // count.
  const time = times.toSorted((a, b) => a - b)[1] ?? 0
  console.log(`${what.padEnd(24)} ${String(count).padStart(6)} ${time.toFixed(0).padStart(6)} ms`)
  return time
}

for (const count of counts) {
  const alone = await measure('without interpreter', count, editor => addAlone(editor, count))
  const time = await measure('as a script', count, editor => runScript(editor, code(count)))
  // With 100 ms for the direct calls, anything above 300 ms is reported. The message is printed
  // and the run goes on.
  if (time > 3 * alone) console.log('too slow')
}
