/** Developer page with a long document. The user can tap, type, select across pages and undo. */

import { installPlatform } from '../../engine/common/base/platform'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { CFormProps } from '../../engine/word/controls/control-kinds'
import { Jc } from '../../engine/word/text/props/paragraph-props'
import '../../engine/word/view/view-commands'
import { WordEditorPage } from '../../engine/word/view/word-editor-page'
import { fillReport } from './sample-files/report'
import { element } from './support/text-page'

installPlatform(pagePlatform)
/**
 * The `../../` climbs two folders from the folder of this page. The closing slash matters, because
 * the names of the registry file and the font folder are appended directly.
 */
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new WordEditor()
const { document: text } = editor
const parameters = new URLSearchParams(location.search)
/**
 * Without the parameter, the report is requested with 300 pages, and `?pages=20` asks for 20. Only
 * a missing parameter gets the default: `?pages=` gives 0, because `??` keeps an empty text.
 */
const pages = Number(parameters.get('pages') ?? 300)
// The text is filled before the page view is constructed and before the document is reported as
// opened.
objectRegistry.whileLoading(() => fillReport(text, pages))

const page = new WordEditorPage(editor, element('place'))
// This needs the constructed page, whose text input becomes a global. The editor becomes one too,
// so it can be called from the browser's console.
Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor })
// An observer also reports once when it starts to observe, so `areaResized` runs for the initial
// size as well as after later changes.
new ResizeObserver(() => editor.areaResized()).observe(element('place'))
// Registered before `documentOpened()` is called, so that a page change during opening is shown
// too. The index counts from 0: index 0 of 300 pages gives "1 / 300".
editor.zyl_registerCallback('zyl_onCurrentPageChanged', (index, count) => {
  element('page').textContent = `${index + 1} / ${count}`
})

// Only the presence of the parameter counts, so `?dark=0` also selects the dark skin.
if (parameters.has('dark'))
  editor.zyl_setSkin({ type: 'dark', 'canvas-background': '#1c1e21', 'canvas-page-border': '#1c1e21' })

// The `data-ready` attribute appears on the body only once opening has finished, so a script that
// drives the page can wait for it. The previews are requested after that, too.
void editor.documentOpened().then(() => {
  document.body.dataset.ready = 'true'
  if (location.hash === '#previews') showPreviews()
})

/**
 * Each key is also the id of the element that runs the command, because the loop below looks it up
 * with `element(id)`. A new command therefore needs an element with the same id in the page.
 */
const commands: Readonly<Record<string, () => void>> = {
  undo: () => editor.zyl_undo(),
  redo: () => editor.zyl_redo(),
  heading: () => editor.zyl_setParagraphStyle('heading 1'),
  center: () => editor.zyl_toggleAlignment(Jc.Center),
  table: () => editor.zyl_addTable(3, 2),
  'table-text': () => editor.zyl_convertTableToText({ separator: '; ' }),
  'text-control': () => editor.zyl_addContentControl({ kind: 'plain', alias: 'Text' }),
  'list-control': () => editor.zyl_addContentControl({ kind: 'comboBox', alias: 'List', items: ['One', 'Two'] }),
  'date-control': () => editor.zyl_addContentControl({ kind: 'date', alias: 'Date' }),
  'check-box': () => editor.zyl_addContentControl({ kind: 'checkBox', alias: 'Box' }),
  'picture-control': () => editor.zyl_addContentControl({ kind: 'picture', alias: 'Picture' }),
  'text-form': () => editor.zyl_addContentControl({ kind: 'textForm', alias: 'Name', formKey: 'name' }),
  'form-frame': () => editor.zyl_setFormFrame(true),
  'form-line': () => editor.zyl_setFormFrame(false),
  'form-role': () => editor.zyl_setContentControlProps({ form: new CFormProps({ role: 'Signer', required: true }) }),
  'remove-control': () => editor.zyl_removeContentControl(),
  date: () => editor.zyl_addDateTime({ isUpdated: true, format: 'd MMMM yyyy', text: '' }),
  'continue-list': () => editor.zyl_continueList(),
}
// Hides the controls unless the address has the parameter. Their commands are attached either way.
element('controls').hidden = !parameters.has('controls')
// A press on a button leaves the focus, and with it the keyboard, in the text.
document.querySelector('header')?.addEventListener('mousedown', event => event.preventDefault())
for (const [id, command] of Object.entries(commands)) {
  element(id).addEventListener('click', command)
}

/**
 * The pictures are added to the header, so its `mousedown` listener covers them as well, and a
 * press on one leaves the focus in the text.
 */
function showPreviews(): void {
  for (const { image, name } of editor.zyl_getTableStylesPreviews(true)) {
    const picture = new Image()
    picture.src = image
    picture.title = name
    document.querySelector('header')?.append(picture)
  }
}
