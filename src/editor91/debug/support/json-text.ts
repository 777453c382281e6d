/*
 * Opens a text document from its bytes in a new word editor and offers its selection as JSON, and
 * JSON as content to insert. Reading unwraps the selected elements and writes them with numbering
 * and styles. Inserting parses the text inside one Paste action, then takes one of two ways: a
 * drawing goes to the drawings manager, while paragraphs and tables become a fragment that
 * replaces the selected text.
 */
import { docyCodec } from '../../../engine/common/binary/word/docy-codec'
import { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { CJsonReader } from '../../../engine/common/json/json-reader'
import { CJsonWriter } from '../../../engine/common/json/json-writer'
import { readJson } from '../../../engine/common/json/read-json'
import { writeText } from '../../../engine/common/json/text/document'
import { selectedDrawings } from '../../../engine/word/blocks/container-selection'
import { removeSelectedText } from '../../../engine/word/blocks/enter-and-delete'
import { insertAtCursor } from '../../../engine/word/blocks/fragment-insertion'
import { CSelectedFragment } from '../../../engine/word/blocks/selected-fragment'
import { runAction } from '../../../engine/word/document/actions'
import type { Document } from '../../../engine/word/document/document'
import { DocumentAction } from '../../../engine/word/document/document-dfh'
import { currentText } from '../../../engine/word/document/position-types'
import { drawingsOf } from '../../../engine/word/drawings/drawings-manager'
import { insertDrawing } from '../../../engine/word/drawings/insert-drawing'
import { copySelection } from '../../../engine/word/editor/copied-selection'
import '../../../engine/word/editor/registrations'
import { WordEditor } from '../../../engine/word/editor/word-editor'
import { Table } from '../../../engine/word/tables/table'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import '../../../engine/word/view/view-commands'
import { WordEditorPage } from '../../../engine/word/view/word-editor-page'
import type { JsonSample } from '../json'

export function openSample(bytes: Uint8Array<ArrayBuffer>, container: HTMLElement): JsonSample {
  const editor = new WordEditor()
  // The page exists before the bytes are read, and is told so with `waitsForDocument`.
  const page = new WordEditorPage(editor, container, { waitsForDocument: true })
  docyCodec(editor).read(bytes)
  const { document: text } = editor
  return {
    editor,
    page,
    read() {
      const elements = copySelection(text).elements.map(selected => selected.element)
      // An empty selection gives undefined instead of the JSON of an empty list.
      return elements.length > 0 ? writeText(new CJsonWriter(), elements, { numbering: true, styles: true }) : undefined
    },
    insert: json => void runAction(text, DocumentAction.Paste, () => insert(text, json)),
  }
}

function insert(text: Document, json: string): void {
  // Parsing comes before any change, so text that fails to parse leaves the document as it was.
  const content = readJson(new CJsonReader({ document: text }), json)
  const manager = drawingsOf(text)
  if (content instanceof GraphicObjectBase && manager) {
    // A frame without a width or height counts as 0 in that direction.
    const { extX: width = 0, extY: height = 0 } = content.getFrame()
    insertDrawing(manager, { graphic: content, width, height })
    return
  }
  // Anything but a list gives no elements. That includes a drawing for which there is no manager.
  const elements = Array.isArray(content)
    ? content.filter(item => item instanceof CParagraph || item instanceof Table)
    : []
  // This must stay before the removal below, or JSON without usable elements would delete the
  // selected text and put nothing in its place.
  if (elements.length === 0) return
  const fragment = new CSelectedFragment()
  // The flag is false just for a paragraph at the end of the list. Paragraph, table, paragraph
  // gives true, true, false; paragraph, table gives true, true.
  for (const element of elements) fragment.add(element, !isParagraph(element) || element !== elements.at(-1))
  fragment.linkElements()
  // The elements are not inserted into the text of a selected shape.
  selectedDrawings(currentText(text))?.makePlaceAround()
  // The current text is taken after the call above, so that a change of the current text by that
  // call is respected.
  const target = currentText(text)
  removeSelectedText(target)
  insertAtCursor(fragment, target)
}
