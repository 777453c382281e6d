/** For developers: the pages of PDF files. `?file=long` opens that one. */

import { installPlatform, platform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { PdfEditor } from '../../engine/pdf/editor/pdf-editor'
import '../../engine/pdf/editor/registrations'
import { PdfViewerPage } from '../../engine/pdf/viewer/viewer-page'
import agreement from '../../pdf_editor/web/samples/agreement.pdf?url&no-inline'
import guide from './samples/pdfs/guide.pdf?url&no-inline'
import long from './samples/pdfs/long.pdf?url&no-inline'
import protectedFile from './samples/pdfs/protected.pdf?url&no-inline'
import { element } from './page-element'

const files: Readonly<Record<string, string>> = { guide, long, agreement, protected: protectedFile }

installPlatform(pagePlatform)
const editor = new PdfEditor()
const { viewer } = editor
const { textInput } = new PdfViewerPage(editor, element('place'))
Object.assign(window, { ZylCommon: { g_inputContext: textInput }, editor })
new ResizeObserver(() => editor.page?.resize()).observe(element('place'))
editor.zyl_registerCallback('zyl_onCurrentPageChanged', (index, count) => {
  element('page').textContent = `${index + 1} / ${count}`
})
editor.zyl_registerCallback('zyl_onInternalFailure', cause => console.error(cause))
viewer.on('onNeedPassword', () => editor.zyl_openWithPassword(prompt('Password') ?? ''))

async function open(name: string): Promise<void> {
  await viewer.open(await platform.fetchBytes(new URL(files[name] ?? guide, location.href).href))
  document.body.dataset.ready = 'true'
}

let hasHand = false
const zoomBy = (times: number): void => editor.zyl_setZoom((viewer.places.zoom / 100) * times)
const commands: Readonly<Record<string, () => void>> = {
  width: () => editor.zyl_zoomToFitWidth(),
  whole: () => editor.zyl_zoomToFitPage(),
  larger: () => zoomBy(1.25),
  smaller: () => zoomBy(0.8),
  hand: () => editor.zyl_setHandTool((hasHand = !hasHand)),
  all: () => editor.zyl_selectAll(),
}
for (const [id, command] of Object.entries(commands)) element(id).addEventListener('click', command)
const search = element<HTMLInputElement>('search')
search.addEventListener('change', () => editor.zyl_findText({ text: search.value }))

const choice = element<HTMLSelectElement>('file')
choice.append(...Object.keys(files).map(name => new Option(name)))
choice.value = new URLSearchParams(location.search).get('file') ?? 'guide'
choice.addEventListener('change', () => void open(choice.value))
void open(choice.value)
