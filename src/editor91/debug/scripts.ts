/** For developers: scripts that write a text or a talk. What they log, and the value of their last line, stands below. */

import { installPlatform } from '../../engine/common/base/platform'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { runScript } from '../../engine/common/scripting/run-script'
import { registerScriptConsole } from '../../engine/common/scripting/script-log'
import { ApiObject } from '../../engine/word/api/api-object'
import { samples } from './sample-documents'
import { slideScripts, textScripts } from './sample-scripts'
import { element } from './text-page'

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const choice = element<HTMLSelectElement>('sample')
const example = element<HTMLSelectElement>('example')
const code = element<HTMLTextAreaElement>('code')
const output = element('console')
const offered = samples.filter(({ documentType }) => documentType === 'word' || documentType === 'slide')
const wanted = new URLSearchParams(location.search).get('sample')
const sample = offered.find(({ name }) => name === wanted) ?? offered[0]!
const scripts = sample.documentType === 'word' ? textScripts : slideScripts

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

/** Objects show what they are. */
const shownPart = (_name: string, value: unknown): unknown =>
  value instanceof ApiObject ? `(${value.GetObjectKind()})` : value

async function open(): Promise<void> {
  const [{ openSample }, response] = await Promise.all([
    sample.documentType === 'word' ? import('./json-text') : import('./json-talk'),
    fetch(sample.address),
    loadEquations(),
  ])
  const { editor, page } = openSample(new Uint8Array(await response.arrayBuffer()), element('place'))
  Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor })
  new ResizeObserver(() => editor.areaResized()).observe(element('place'))
  const run = async (): Promise<void> => {
    const { value, error } = await (editor.kind === 'word'
      ? runScript(editor, code.value)
      : runScript(editor, code.value))
    if (error) show(`${error.message}${error.line === undefined ? '' : ` (line ${error.line})`}`)
    else show(typeof value === 'string' ? value : String(JSON.stringify(value, shownPart)))
  }
  const commands: Readonly<Record<string, () => unknown>> = {
    run,
    undo: () => editor.zyl_undo(),
    redo: () => editor.zyl_redo(),
  }
  for (const [id, command] of Object.entries(commands)) {
    // The keyboard stays with the text.
    element(id).addEventListener('mousedown', event => event.preventDefault())
    element(id).addEventListener('click', () => void command())
  }
  await editor.documentOpened()
  document.body.dataset.ready = 'true'
}

void open()
