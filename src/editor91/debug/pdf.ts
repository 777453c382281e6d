/** Developer page for PDF files. An address with "?file=long" opens the file of that name. */

import { installPlatform, platform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { zyl_CStroke } from '../../engine/common/drawing/format/stroke-conversion'
import { zyl_CCommentData } from '../../engine/common/editor/comments/comment-data'
import { findAnnotation } from '../../engine/pdf/annotations/comment-changes'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { PdfEditor } from '../../engine/pdf/editor/pdf-editor'
import '../../engine/pdf/editor/registrations'
import { PdfFieldType } from '../../engine/pdf/module/pdf-codes'
import { PdfViewerPage } from '../../engine/pdf/viewer/viewer-page'
import agreement from '../../pdf_editor/web/samples/agreement.pdf?url&no-inline'
import annotated from './samples/pdfs/annotated.pdf?url&no-inline'
import form from './samples/pdfs/form.pdf?url&no-inline'
import guide from './samples/pdfs/guide.pdf?url&no-inline'
import long from './samples/pdfs/long.pdf?url&no-inline'
import protectedFile from './samples/pdfs/protected.pdf?url&no-inline'
import { element } from './support/page-element'

/**
 * Wires a PDF editor to a page of buttons, a file list and a search box, and loads one of the
 * sample files into it. The platform and the font settings are installed before the editor is
 * created, and the command table and listeners below rely on that editor. A click goes through the
 * command table to the editor, while callbacks bring page numbers, form notices and failures back.
 * The on/off states of the hand, the pen, redaction and form editing are kept here and not read
 * from the editor, so they reflect only the clicks on this page.
 */
const files: Readonly<Record<string, string>> = { guide, annotated, form, long, agreement, protected: protectedFile }

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
// The folder address ends with a slash, so the file and folder names can simply be appended.
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })
const editor = new PdfEditor()
const { viewer } = editor
const { textInput } = new PdfViewerPage(editor, element('place'))
Object.assign(window, { ZylCommon: { g_inputContext: textInput }, editor })
// A ResizeObserver also reports once when it starts to observe, so this runs before the first real
// change of size. The editor may have no page yet, hence the optional call.
new ResizeObserver(() => editor.page?.resize()).observe(element('place'))
editor.zyl_registerCallback('zyl_onCurrentPageChanged', (index, count) => {
  // The index counts from zero: index 0 of 12 pages is shown as "1 / 12".
  element('page').textContent = `${index + 1} / ${count}`
})
// Notices share the element with the page number, so a notice stays until the next page change
// overwrites it.
editor.zyl_registerCallback('zyl_onFormNotice', text => (element('page').textContent = text))
editor.zyl_registerCallback('zyl_onInternalFailure', cause => console.error(cause))
// A cancelled prompt returns null, which is passed on as an empty password.
viewer.on('onNeedPassword', () => editor.zyl_openWithPassword(prompt('Password') ?? ''))

async function open(name: string): Promise<void> {
  // A name that is not in the list falls back to the guide.
  await editor.openBytes(await platform.fetchBytes(new URL(files[name] ?? guide, location.href).href))
  // Set only after the file has been opened. If fetching or opening the first file fails, the mark
  // is missing.
  document.body.dataset.ready = 'true'
}

let hasHand = false
let hasPen = false
let isRedacting = false
let isEditingForm = false

/** Asks for a text and adds it to the selected comment, or as a new comment if none is selected. */
function writeComment(): void {
  // Only the first of the selected comments is changed.
  const [id] = editor.zyl_getCommentsHere()
  const text = prompt('Comment')
  // Null means that the prompt was cancelled. An empty text is not null and continues.
  if (text === null) return
  const data = id === undefined ? new zyl_CCommentData() : new zyl_CCommentData(commentOf(id), id)
  // A selected annotation without a text gets the typed text as its own, and one that already has
  // a text gets a reply. For a bare highlight, "Check" becomes its text, and "Done" typed
  // afterwards becomes a reply.
  if (id === undefined || data.zyl_getText() === '') data.zyl_putText(text)
  else data.zyl_addReply(replyWith(text))
  if (id === undefined) editor.zyl_addComment(data)
  else editor.zyl_changeComment(id, data)
}

function replyWith(text: string): zyl_CCommentData {
  const reply = new zyl_CCommentData()
  reply.zyl_putText(text)
  reply.zyl_putUserName(editor.user.name ?? '')
  // The time is passed as a string of milliseconds since 1970.
  reply.zyl_putHollowMereTime(String(Date.now()))
  return reply
}

const commentOf = (id: string) => findAnnotation(editor.document, id)?.props.comment

function setPen(isOn: boolean): void {
  if (isOn) editor.zyl_StartDrawInk(Object.assign(new zyl_CStroke(), { width: 1 }))
  else editor.zyl_StopInkDrawer()
}

/** Opens the file as it would be saved, to show what another program gets. */
async function openSaved(): Promise<void> {
  // The written bytes replace the open document in the same editor, so later commands work on the
  // saved form.
  const bytes = await editor.writeFile()
  await editor.openBytes(bytes)
}
const fieldKind = element<HTMLSelectElement>('fieldKind')
// Returning an empty array from flatMap drops "Parent", and every other name gives one option.
fieldKind.append(...Object.keys(PdfFieldType).flatMap(name => (name === 'Parent' ? [] : new Option(name))))
/**
 * The viewer holds the zoom in percent, but the editor takes a factor. At 200 percent, "larger"
 * passes 200 / 100 * 1.25 = 2.5, and "smaller" then leads back to 2, because 1.25 * 0.8 = 1.
 */
const zoomBy = (times: number): void => editor.zyl_setZoom((viewer.places.zoom / 100) * times)
const commands: Readonly<Record<string, () => void>> = {
  width: () => editor.zyl_zoomToFitWidth(),
  whole: () => editor.zyl_zoomToFitPage(),
  larger: () => zoomBy(1.25),
  smaller: () => zoomBy(0.8),
  // The assignment flips the state and passes the new value on, so the first click passes true.
  // The pen, redaction and form editing work in the same way.
  hand: () => editor.zyl_setHandTool((hasHand = !hasHand)),
  all: () => editor.zyl_selectAll(),
  undo: () => editor.zyl_undo(),
  redo: () => editor.zyl_redo(),
  highlight: () => editor.zyl_addMarkup('highlight', { r: 255, g: 220, b: 0, a: 100 }),
  underline: () => editor.zyl_addMarkup('underline', { r: 0, g: 120, b: 60, a: 100 }),
  strikeout: () => editor.zyl_addMarkup('strikeout', { r: 200, g: 0, b: 0, a: 100 }),
  note: () => writeComment(),
  remove: () => editor.zyl_removeSelected(),
  pen: () => setPen((hasPen = !hasPen)),
  shape: () => editor.AddShapeOnCurrentPage('wedgeRoundRectCallout'),
  points: () => editor.zyl_editPoints(),
  text: () => editor.AddShapeOnCurrentPage('textRect'),
  picture: () => void editor.zyl_addImage(),
  table: () => editor.zyl_addTable(3, 3),
  addPage: () => editor.zyl_addPage(viewer.currentPage + 1),
  removePage: () => editor.zyl_removePages([viewer.currentPage]),
  // The target is limited to 0, so the first page is asked to move to its own place.
  movePage: () => editor.zyl_movePages([viewer.currentPage], Math.max(viewer.currentPage - 1, 0)),
  redact: () => editor.zyl_setRedactionMode((isRedacting = !isRedacting)),
  redactFound: () => editor.zyl_redactFound(true),
  apply: () => void editor.zyl_applyRedaction(),
  editForm: () => void editor.zyl_setFormEditing((isEditingForm = !isEditingForm)),
  // The options were made from the keys of PdfFieldType, so the cast holds for the chosen value.
  addField: () => void editor.zyl_addFormField(PdfFieldType[fieldKind.value as keyof typeof PdfFieldType]),
  saved: () => void openSaved(),
}
// The keys are looked up as element ids, so a new command also needs an element with that id.
for (const [id, command] of Object.entries(commands)) element(id).addEventListener('click', command)
const search = element<HTMLInputElement>('search')
search.addEventListener('change', () => editor.zyl_findText({ text: search.value }))

const choice = element<HTMLSelectElement>('file')
choice.append(...Object.keys(files).map(name => new Option(name)))
// A name from the address that matches no option leaves the list without a selection and its value
// empty. The call below then opens the guide.
choice.value = new URLSearchParams(location.search).get('file') ?? 'guide'
choice.addEventListener('change', () => void open(choice.value))
void open(choice.value)
