/** For developers: what is selected in a text or a talk stands below it as JSON. Change that, and put it in again. */

import { installPlatform } from '../../engine/common/base/platform'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { readPptyFile } from '../../engine/common/binary/slide/ppty-file'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { GraphicObjectBase } from '../../engine/common/drawing/objects/graphic-object-base'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { writeDrawing } from '../../engine/common/json/drawing-forms'
import { CJsonReader } from '../../engine/common/json/json-reader'
import { CJsonWriter } from '../../engine/common/json/json-writer'
import { readJson } from '../../engine/common/json/read-json'
import { writeSlideRange } from '../../engine/common/json/slides/pages'
import { writeText } from '../../engine/common/json/text/document'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import '../../engine/slide/editor/registrations'
import { runAction as runSlideAction } from '../../engine/slide/model/actions'
import { copySelection as copySlideSelection } from '../../engine/slide/model/commands/copy-selection'
import { selectPlaced } from '../../engine/slide/model/commands/place-objects'
import { insertSlides } from '../../engine/slide/model/commands/slide-list'
import { Slide } from '../../engine/slide/model/slide'
import { SlideAction } from '../../engine/slide/model/slide-dfh'
import { addDrawing } from '../../engine/slide/model/slide-page'
import { SlideEditorPage } from '../../engine/slide/view/slide-editor-page'
import '../../engine/slide/view/view-commands'
import { removeSelectedText } from '../../engine/word/blocks/enter-and-delete'
import { insertAtCursor } from '../../engine/word/blocks/fragment-insertion'
import { CSelectedFragment } from '../../engine/word/blocks/selected-fragment'
import { runAction } from '../../engine/word/document/actions'
import { DocumentAction } from '../../engine/word/document/document-dfh'
import { currentText } from '../../engine/word/document/position-types'
import { insertDrawing } from '../../engine/word/drawings/insert-drawing'
import { drawingsOf } from '../../engine/word/drawings/drawings-manager'
import { copySelection } from '../../engine/word/editor/copied-selection'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { isParagraph } from '../../engine/word/text/layout/paragraph-spacing'
import '../../engine/word/view/view-commands'
import { WordEditorPage } from '../../engine/word/view/word-editor-page'
import { samples } from './sample-documents'
import { element } from './text-page'

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

/** What a kind of documents does with the JSON. */
interface EditedSample {
  readonly editor: WordEditor | PresentationEditor
  readonly page: WordEditorPage | SlideEditorPage
  /** The record of what is selected; undefined for nothing. */
  read(): unknown
  insert(text: string): void
}

function openText(bytes: Uint8Array): EditedSample {
  const editor = new WordEditor()
  const { document: text } = editor
  readDocyFile(bytes, text)
  return {
    editor,
    page: new WordEditorPage(editor, element('place')),
    read() {
      const elements = copySelection(text).elements.map(selected => selected.element)
      return elements.length > 0 ? writeText(new CJsonWriter(), elements, { numbering: true, styles: true }) : undefined
    },
    insert: json => void runAction(text, DocumentAction.Paste, () => insertInText(editor, json)),
  }
}

function insertInText({ document: text }: WordEditor, json: string): void {
  const read = readJson(new CJsonReader({ document: text }), json)
  const manager = drawingsOf(text)
  if (read instanceof GraphicObjectBase) {
    if (manager) insertDrawing(manager, { graphic: read, width: read.extX, height: read.extY })
    return
  }
  const fragment = new CSelectedFragment()
  if (Array.isArray(read)) {
    for (const item of read) {
      if (!(item instanceof Slide)) fragment.add(item, !isParagraph(item) || item !== read.at(-1))
    }
  }
  if (fragment.isEmpty) return
  const target = currentText(text)
  removeSelectedText(target)
  fragment.linkElements()
  insertAtCursor(fragment, target)
}

function openTalk(bytes: Uint8Array): EditedSample {
  const editor = new PresentationEditor()
  const { presentation } = editor
  readPptyFile(bytes, presentation)
  return {
    editor,
    page: new SlideEditorPage(editor, element('place')),
    read() {
      const { text, drawings } = copySlideSelection(presentation)
      const writer = new CJsonWriter()
      if (text)
        return writeText(
          writer,
          text.elements.map(selected => selected.element),
        )
      if (drawings.length > 0) return writeDrawing(writer, drawings[0])
      const { currentIndex } = presentation
      return writeSlideRange(writer, presentation, currentIndex, currentIndex, { layouts: true, masters: true })
    },
    insert: json => void runSlideAction(presentation, SlideAction.Paste, () => insertInTalk(editor, json)),
  }
}

function insertInTalk({ presentation }: PresentationEditor, json: string): void {
  const read = readJson(new CJsonReader({ presentation }), json)
  const { currentPage, currentDrawings, currentIndex } = presentation
  if (read instanceof GraphicObjectBase && currentPage && currentDrawings) {
    addDrawing(currentPage, read)
    selectPlaced(currentDrawings, [read])
  } else if (Array.isArray(read)) {
    insertSlides(
      presentation,
      currentIndex + 1,
      read.filter(item => item instanceof Slide),
    )
  }
}

async function open(): Promise<void> {
  const choice = element<HTMLSelectElement>('sample')
  const offered = samples.filter(({ documentType }) => documentType === 'word' || documentType === 'slide')
  const sample = offered.find(({ name }) => name === new URLSearchParams(location.search).get('sample')) ?? offered[0]!
  choice.append(...offered.map(({ name }) => new Option(name, name, name === sample.name, name === sample.name)))
  choice.addEventListener('change', () => (location.search = new URLSearchParams({ sample: choice.value }).toString()))
  await loadEquations()
  const bytes = new Uint8Array(await (await fetch(sample.address)).arrayBuffer())
  const { editor, page, read, insert } = sample.documentType === 'word' ? openText(bytes) : openTalk(bytes)
  Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor })
  new ResizeObserver(() => editor.areaResized()).observe(element('place'))
  const json = element<HTMLTextAreaElement>('json')
  const commands: Readonly<Record<string, () => void>> = {
    read: () => (json.value = JSON.stringify(read(), undefined, 2) ?? ''),
    insert: () => insert(json.value),
    undo: () => editor.zyl_undo(),
    redo: () => editor.zyl_redo(),
  }
  // The keyboard stays with the text.
  document.querySelector('header')?.addEventListener('mousedown', event => {
    if (event.target !== choice) event.preventDefault()
  })
  for (const [id, command] of Object.entries(commands)) element(id).addEventListener('click', command)
  await editor.documentOpened()
  document.body.dataset.ready = 'true'
}

void open()
