/** Pastes clipboard content onto PDF pages. */
import { c_oZylAsyncAction } from '../../common/base/constants/async-actions'
import { readForPaste } from '../../common/binary/word/paste-reader'
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { readForeignPayload } from '../../common/clipboard/foreign-payload'
import { convertDrawings } from '../../common/clipboard/converted-drawings'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { detectPayloads } from '../../common/clipboard/payloads'
import { paragraphsFromText } from '../../common/clipboard/plain-text'
import { documentTextForShape } from '../../common/clipboard/document-text-for-shape'
import {
  pasteIntoNewTextBox,
  pasteIntoShapeText,
  pasteLinesIntoShapeText,
} from '../../common/clipboard/shape-text-paste'
import { readShapeText } from '../../common/clipboard/shape-text-payload'
import { readSlides } from '../../common/clipboard/slide-payload'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { getEditedText, getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { loadPastedPictures } from '../../common/editor/clipboard/pasted-pictures'
import { keepTextStyle } from '../../slide/model/kept-text-style'
import { graphicOf } from '../../word/drawings/drawing-holders'
import { holderFor } from '../../word/drawings/insert-drawing'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { elementsOf } from '../../word/text/paragraph/paragraph-content'
import { Jc } from '../../word/text/props/paragraph-props'
import { pasteAnnotations, readPdfAnnotationsPayload } from '../annotations/annotation-payload'
import { mergeFile } from '../document/merge-file'
import { shownSizeInMillimetres } from '../document/page-transforms'
import { addShape, currentPageOf, pageForCopies } from '../drawings/insert-drawings'
import { insertColumn, pasteDrawings } from '../drawings/paste-drawings'
import { copyTableFor } from '../drawings/pasted-table'
import { pasteFields } from '../forms/field-payload'
import { formFor } from '../forms/form-editing'
import { runLongAction } from './long-action'
import { readPagesPayload } from './page-payload'
import type { PdfEditor } from './pdf-editor'

/**
 * Blocks for `pasteBlocks`, whether they come from HTML, a payload or plain text. `isFromShape`
 * means that the paragraphs already suit a shape, so `documentTextForShape` is skipped for them.
 */
interface PastedBlocks {
  readonly content: readonly BlockElement[]
  readonly isLastMarkCopied: boolean
  readonly isFromShape?: boolean
}

/**
 * Tries the forms of the content from the richest to the plainest, and stops at the first one that
 * inserts something: the payload, then HTML (or a foreign payload that can be read like it), then
 * plain text. A step that returns false must therefore have changed nothing.
 */
export async function pasteContent(editor: PdfEditor, { payload, html, text }: PastedContent): Promise<void> {
  // Permissions may have changed while this code was loaded.
  if (!editor.permits('edit')) return
  // `pastePayload` comes first because it needs no waiting. For a PDF payload without fields it
  // returns false, and `pasteOfFile` looks for pages or annotations in it.
  if (payload !== undefined && (pastePayload(editor, payload) || (await pasteOfFile(editor, payload)))) return
  const { document } = editor
  const content = html ?? (payload === undefined ? undefined : await readForeignPayload(payload))
  const pictures = content && (await loadPastedPictures(editor, content))
  // Reading the content and loading its pictures can take a while. If another document is open by
  // then, or editing is no longer permitted, the paste is dropped.
  if (editor.document !== document || !editor.permits('edit')) return
  const page = currentPageOf(document)
  const blocks =
    content &&
    blocksFromHtml(content, {
      pictures: pictures!,
      width: page ? shownSizeInMillimetres(page).width : 0,
      // Wraps each picture in a holder, so that `holdersIn` finds it in its paragraph like a
      // drawing from a text document.
      createPicture: (id, width, height) => holderFor(createPicture(id, width, height)),
    })
  if (blocks && pasteBlocks(editor, blocks)) return
  // A text that is empty or has only carriage returns, such as "\r\r", would add an empty text
  // box.
  if (text === undefined || /^\r*$/.test(text)) return
  if (getEditedText(editor.drawings)) pasteLinesIntoShapeText(editor.drawings, text)
  else
    pasteBlocks(editor, {
      content: paragraphsFromText(text, { side: Jc.Left }),
      isLastMarkCopied: false,
      isFromShape: true,
    })
}

/** Inserts pages after the current one and scrolls to them. */
async function pastePages(editor: PdfEditor, pages: Uint8Array<ArrayBuffer>): Promise<boolean> {
  const { document, viewer } = editor
  // With the page of index 1 as the current one, the new pages start at index 2. Without a current
  // page, -1 + 1 puts them at the start.
  const position = (currentPageOf(document)?.index ?? -1) + 1
  const isDone = await runLongAction(editor, c_oZylAsyncAction.Pages, () => mergeFile(document, pages, position))
  if (isDone) viewer.goTo({ page: position })
  return isDone
}

/** Pastes pages or annotations. Returns false if the payload contains neither. */
async function pasteOfFile(editor: PdfEditor, payload: string): Promise<boolean> {
  const { document } = editor
  const { pdf } = detectPayloads(payload)
  if (pdf === undefined) return false
  // Pages are recognized by the number at the start of their payload. What has another number is
  // read as annotations.
  const pages = readPagesPayload(pdf)
  if (pages) return pastePages(editor, pages)
  const page = pageForCopies(document)
  if (!page) return false
  return pasteAnnotations(document, page, await readPdfAnnotationsPayload(pdf, page))
}

/** Pastes form fields, text or drawings. Returns false if the payload contains none of them. */
function pastePayload(editor: PdfEditor, payload: string): boolean {
  const { pdf } = detectPayloads(payload)
  // A PDF payload is not tried as text or slides. The result false passes it on to `pasteOfFile`.
  if (pdf !== undefined) return pasteFields(formFor(editor.document), pdf)
  const text = readShapeText(payload)
  if (text) return pasteBlocks(editor, text)
  const { presentation } = readSlides(payload) ?? {}
  if (presentation) {
    // Only the drawings of the first slide are pasted. Without a slide the list is empty.
    const drawings = presentation.slides[0]?.drawings ?? []
    keepTextStyle(drawings, presentation.props.defaultTextStyle)
    const page = pageForCopies(editor.document)
    return page !== undefined && pasteDrawings(editor.document, page, drawings)
  }
  const { doc } = detectPayloads(payload)
  const pastedText = doc === undefined ? undefined : readForPaste(doc)
  return pastedText !== undefined && pasteBlocks(editor, pastedText)
}

const holdersIn = (content: readonly BlockElement[]): readonly CParagraphDrawing[] =>
  paragraphsOf({ content })
    .flatMap(paragraph => elementsOf(paragraph))
    .filter(element => element instanceof CParagraphDrawing)

/**
 * Pastes text into the edited text or a new text box, and drawings onto the page. This is one undo step. Returns false
 * if there is no content.
 */
function pasteBlocks(editor: PdfEditor, pasted: PastedBlocks): boolean {
  const { drawings: controller, document, history } = editor
  const { content, isFromShape = false } = pasted
  // Must be read before a text box is added, because the steps below depend on whether the user
  // was already editing text.
  const isInText = getEditedText(controller) !== undefined
  const page = currentPageOf(document)
  if (!page) return false
  // Tables become drawings of their own only outside edited text. Inside it, the paragraphs in
  // their cells are pasted as text instead.
  const isTable = (element: BlockElement): element is Table => !isInText && element instanceof Table
  const tables = content.filter(isTable).map(table => copyTableFor(page, table))
  const holders = holdersIn(content)
  const drawings = convertDrawings(
    holders.flatMap(holder => graphicOf(holder) ?? []),
    { isDocument: false },
  )
  const paragraphs = paragraphsOf({ content: content.filter(element => !isTable(element)) })
  const texts = isFromShape ? paragraphs : documentTextForShape(paragraphs)
  // Is -1 if all paragraphs are empty, for example if a picture was copied alone. Then no text box
  // is added.
  const lastText = texts.findLastIndex(paragraph => !paragraph.isEmpty())
  const hasText = lastText >= 0
  // Tables and drawings are often followed by paragraphs that only separate them.
  const isCut = drawings.length + tables.length > 0 && lastText < texts.length - 1
  // For the paragraphs "Sums" and "" beside a table, `lastText` is 0, so that `slice(0, 1)` keeps
  // only "Sums". That paragraph was followed by another one, so its mark counts as copied.
  const text = {
    ...pasted,
    content: isCut ? texts.slice(0, lastText + 1) : texts,
    isLastMarkCopied: pasted.isLastMarkCopied || isCut,
  }
  // A step that is already held is joined, and otherwise a new one is opened, so that the text
  // box, its text and the drawings are undone together. The former value is restored even if
  // pasting fails, or later changes would end up in this step too.
  const { heldStep } = history
  history.heldStep ??= {}
  try {
    if (hasText) {
      if (!isInText) addShape(document, 'textRect', page)
      ;(isInText ? pasteIntoShapeText : pasteIntoNewTextBox)(controller, text)
    }
    const added = [...tables, ...drawings]
    // A new text box is handed to `insertColumn` together with the tables and drawings. Text that
    // went into an edited shape is not, because that shape keeps its place.
    const newText = hasText && !isInText ? getTextTargetDrawing(controller) : undefined
    // Floating drawings keep their distances. Tables and drawings in a line of text have no places on their page.
    const isPlaced = tables.length === 0 && holders.every(({ isInline }) => !isInline)
    if (isPlaced) pasteDrawings(document, page, drawings, hasText)
    else insertColumn(document, page, added, newText)
  } finally {
    history.heldStep = heldStep
  }
  // Content with nothing but empty paragraphs counts as not pasted, so that `pasteContent` can try
  // the next form.
  return hasText || drawings.length + tables.length > 0
}
