/**
 * Developer page for scripts that change a text document, a presentation or a workbook. It shows the lines that they
 * log, and the value of their last expression.
 */

import { installPlatform } from '../../engine/common/base/platform'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import type { DocumentEditor } from '../../engine/common/editor/document-io/document-editor'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { runScript } from '../../engine/common/scripting/run-script'
import type { ScriptedEditor } from '../../engine/common/scripting/script-hosts'
import { registerScriptConsole } from '../../engine/common/scripting/script-log'
import { ScriptObject } from '../../engine/common/scripting/script-object'
import { ApiObject } from '../../engine/word/api/api-object'
import { samples } from './sample-files/documents'
import { sheetScripts, slideScripts, textScripts } from './sample-files/scripts'
import { element } from './support/text-page'

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const choice = element<HTMLSelectElement>('sample')
const example = element<HTMLSelectElement>('example')
const code = element<HTMLTextAreaElement>('code')
const output = element('console')
const scriptsFor = new Map([
  ['word', textScripts],
  ['cell', sheetScripts],
  ['slide', slideScripts],
])
const offered = samples.filter(({ documentType }) => scriptsFor.has(documentType))
const sampleName = new URLSearchParams(location.search).get('sample')
const sample = offered.find(({ name }) => name === sampleName) ?? offered[0]!
const scripts = scriptsFor.get(sample.documentType) ?? {}

choice.append(...offered.map(({ name }) => new Option(name, name, name === sample.name, name === sample.name)))
choice.addEventListener('change', () => (location.search = new URLSearchParams({ sample: choice.value }).toString()))
example.append(...Object.keys(scripts).map(name => new Option(name)))
const showExample = (): void => void (code.value = scripts[example.value] ?? '')
example.addEventListener('change', showExample)
showExample()

const show = (line: string): void => {
  output.textContent += `${line}\n`
  output.scrollTop = output.scrollHeight
}
registerScriptConsole(show)

/** Converts a value for JSON. Script objects are shown by their kind, if they have one. */
const shownPart = (_name: string, value: unknown): unknown => {
  if (value instanceof ApiObject) return `(${value.GetObjectKind()})`
  return value instanceof ScriptObject ? '(object)' : value
}

type Editor = ScriptedEditor & Pick<DocumentEditor, 'areaResized' | 'zyl_undo' | 'zyl_redo'>

/**
 * Makes the editor and its text input global, and notifies the editor when its area is resized. The engine looks for
 * the text input under the name that the app's pages use.
 */
function publish(editor: Editor, textInput: unknown): void {
  Object.assign(window, { ZylCommon: { g_inputContext: textInput }, editor })
  new ResizeObserver(() => editor.areaResized()).observe(element('place'))
}

async function openEditor(): Promise<Editor> {
  const response = await fetch(sample.address)
  const bytes = new Uint8Array(await response.arrayBuffer())
  if (sample.documentType === 'cell') {
    const { openWorkbook } = await import('./support/script-workbook')
    const editor = await openWorkbook(bytes, element('place'))
    publish(editor, editor.textInput)
    return editor
  }
  const [{ openSample }] = await Promise.all([
    sample.documentType === 'word' ? import('./support/json-text') : import('./support/json-presentation'),
    loadEquations(),
  ])
  const { editor, page } = openSample(bytes, element('place'))
  publish(editor, page.textInput)
  await editor.documentOpened()
  return editor
}

async function open(): Promise<void> {
  const editor = await openEditor()
  const run = async (): Promise<void> => {
    const { value, error } = await runScript(editor, code.value)
    if (error) show(`${error.message}${error.line === undefined ? '' : ` (line ${error.line})`}`)
    else show(typeof value === 'string' ? value : String(JSON.stringify(value, shownPart)))
  }
  const commands: Readonly<Record<string, () => unknown>> = {
    run,
    undo: () => editor.zyl_undo(),
    redo: () => editor.zyl_redo(),
  }
  for (const [id, command] of Object.entries(commands)) {
    // A press on a button leaves the focus, and with it the keyboard, in the text.
    element(id).addEventListener('mousedown', event => event.preventDefault())
    element(id).addEventListener('click', () => void command())
  }
  document.body.dataset.ready = 'true'
}

void open()
