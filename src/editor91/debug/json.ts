/**
 * Developer page that shows the selection in a text document or presentation as JSON. The JSON can be changed and
 * inserted again.
 */

import { installPlatform } from '../../engine/common/base/platform'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import type { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import type { SlideEditorPage } from '../../engine/slide/view/slide-editor-page'
import type { WordEditor } from '../../engine/word/editor/word-editor'
import type { WordEditorPage } from '../../engine/word/view/word-editor-page'
import { samples } from './sample-files/documents'
import { element } from './support/text-page'

/** Editor for one kind of document, with functions that convert its content from and to JSON. */
export interface JsonSample {
  readonly editor: WordEditor | PresentationEditor
  readonly page: WordEditorPage | SlideEditorPage
  /** Returns the JSON record of the selection, or undefined if nothing is selected. */
  read(): unknown
  insert(json: string): void
}

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const choice = element<HTMLSelectElement>('sample')
const json = element<HTMLTextAreaElement>('json')
const offered = samples.filter(({ documentType }) => documentType === 'word' || documentType === 'slide')
const sampleName = new URLSearchParams(location.search).get('sample')
const sample = offered.find(({ name }) => name === sampleName) ?? offered[0]!
choice.append(...offered.map(({ name }) => new Option(name, name, name === sample.name, name === sample.name)))
choice.addEventListener('change', () => (location.search = new URLSearchParams({ sample: choice.value }).toString()))

async function open(): Promise<void> {
  const [{ openSample }, response] = await Promise.all([
    sample.documentType === 'word' ? import('./support/json-text') : import('./support/json-presentation'),
    fetch(sample.address),
    loadEquations(),
  ])
  const bytes = new Uint8Array(await response.arrayBuffer())
  const { editor, page, read, insert } = openSample(bytes, element('place'))
  Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor })
  new ResizeObserver(() => editor.areaResized()).observe(element('place'))
  const commands: Readonly<Record<string, () => void>> = {
    read: () => (json.value = JSON.stringify(read(), undefined, 2) ?? ''),
    insert: () => insert(json.value),
    undo: () => editor.zyl_undo(),
    redo: () => editor.zyl_redo(),
  }
  for (const [id, command] of Object.entries(commands)) {
    // A press on a button leaves the focus, and with it the keyboard, in the text.
    element(id).addEventListener('mousedown', event => event.preventDefault())
    element(id).addEventListener('click', command)
  }
  await editor.documentOpened()
  document.body.dataset.ready = 'true'
}

void open()
