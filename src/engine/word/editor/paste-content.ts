/** Inserts the content of the clipboard into a text document. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { runWithCode } from '../../common/base/needs-code'
import { readForPaste, type PastedText } from '../../common/binary/word/paste-reader'
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { readForeignPayload } from '../../common/clipboard/foreign-payload'
import { isPictureMissing } from '../../common/clipboard/html/html-pictures'
import { mathOfText } from '../../common/clipboard/html/html-equations'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { pasteOptionsFor, pastePlainText, pasteText } from '../../common/clipboard/paste-processor'
import { detectPayloads } from '../../common/clipboard/payloads'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { fitDrawing, type Room } from '../../common/drawing/control/commands/fit-drawing'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { followSteps, pasteAndOffer } from '../../common/editor/clipboard/paste-offers'
import { loadPastedPictures, type PastedHtml } from '../../common/editor/clipboard/pasted-pictures'
import type { ButtonPlace } from '../../common/clipboard/paste-options-manager'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import { getSelectionBounds } from '../blocks/container-selection'
import { getDirectTextProps } from '../blocks/property-queries'
import type { CSelectedFragment } from '../blocks/selected-fragment'
import { ActionFlag, request, runAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { currentText } from '../document/position-types'
import { hasSelection } from '../document/selected-texts'
import { graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { holderFor, roomOnPage } from '../drawings/insert-drawing'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getContentPos } from '../text/cursor/paragraph-selection'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { CRunProps } from '../text/props/run-props'
import { fitPastedText, showAllText } from './fit-pasted-text'
import type { WordEditor } from './word-editor'

/** Pastes the content. `selectAgain` restores the selection that it replaces, after anything that took time. */
export async function pasteContent(editor: WordEditor, pasted: PastedContent, selectAgain: () => void): Promise<void> {
  // Editing may have been forbidden while this code was loading.
  if (!editor.permits('edit')) return
  selectAgain()
  const { document } = editor
  const { payload, text } = pasted
  if (payload !== undefined && pastePayload(editor, payload)) return
  const formula = mathOfText(pasted, editor.zyl_getEquation() !== undefined)
  const drawings = payload === undefined ? undefined : await readDrawings(editor, payload)
  const html = drawings ? undefined : (formula ?? pasted.html ?? (payload && (await readForeignPayload(payload))))
  const pictures = html && (await loadPastedPictures(editor, html))
  if (editor.document !== document || !editor.permits('edit')) return
  selectAgain()
  if (drawings) pasteDrawings(document, drawings)
  else if (html && pictures) pasteHtml(editor, { html, pictures, text })
  else if (text) pasteTyped(editor, text)
}

/** Pastes a part of a text document. Returns false if the payload can't be read. */
function pastePayload(editor: WordEditor, payload: string): boolean {
  const { doc } = detectPayloads(payload)
  if (doc === undefined) return false
  const manager = drawingsOf(editor.document)
  const read = (): PastedText | undefined => {
    const text = readForPaste(doc)
    return text && manager ? fitPastedText(text, manager) : text
  }
  const text = read()
  if (!text) return false
  pasteInOneOfSeveralWays(editor, text, () => read()!)
  return true
}

/** Pastes drawings. Text that is typed after them looks like the text at the cursor. */
function pasteDrawings(document: Document, pasted: PastedText): void {
  const props = getDirectTextProps(currentText(document)) ?? new CRunProps()
  // The pasted text belongs to another document, which has other styles.
  props.RStyle = undefined
  props.share()
  for (const paragraph of pasted.content.filter(isParagraph)) {
    paragraph.markPr = props
    for (const run of runsOf(paragraph)) run.pr = props
  }
  runAction(document, DocumentAction.Paste, () => {
    const inserted = pasteText(document, pasted)
    for (const drawing of inserted?.drawings ?? []) showAllText(drawing)
    selectPastedDrawings(document, inserted)
  })
}

/** Returns the copied drawings of a presentation, or the copied charts of a spreadsheet. */
async function readDrawings({ document }: WordEditor, payload: string): Promise<PastedText | undefined> {
  const { ppt, xls } = detectPayloads(payload)
  const room = roomFor(document)
  const holderOf = (drawing: GraphicObjectBase): CParagraphDrawing => holderFor(fitDrawing(drawing, room))
  if (xls !== undefined) {
    const { chartsForText } = await import('../../common/clipboard/charts-for-text')
    return runWithCode(() => chartsForText(payload, holderOf))
  }
  if (ppt === undefined) return undefined
  const { drawingsForText } = await import('../../common/clipboard/slides-for-text')
  return runWithCode(() => drawingsForText(payload, { holderFor: holderOf, width: room.width }))
}

function roomFor(document: Document): Room {
  const manager = drawingsOf(document)
  return manager ? roomOnPage(manager) : { width: Infinity, height: Infinity }
}

function pasteHtml(editor: WordEditor, { html, pictures, text }: PastedHtml): void {
  if (isPictureMissing(html, pictures)) editor.reportError(c_oZylError.ID.PictureNotLoadedError)
  const room = roomFor(editor.document)
  const options = {
    isForDocument: true,
    pictures,
    width: room.width,
    createPicture: (id: string, width: number, height: number) =>
      holderFor(fitDrawing(createPicture(id, width, height), room)),
  }
  const read = (): PastedText => blocksFromHtml(html, options)
  const pasted = read()
  const [first, ...others] = pasted.content
  const isEmpty = others.length === 0 && (!first || (isParagraph(first) && first.isEmpty()))
  if (!isEmpty) pasteInOneOfSeveralWays(editor, pasted, read)
  else if (text) pasteTyped(editor, text)
}

/** Pastes plain text, unless it is empty or consists only of line ends. */
function pasteTyped({ document }: WordEditor, text: string): void {
  if (!/^\r*$/.test(text)) pastePlainText(document, text)
}

/**
 * Pastes text and offers other ways to paste it. Each paste uses up its content, so `read` is called to read it again.
 */
function pasteInOneOfSeveralWays(editor: WordEditor, text: PastedText, read: () => PastedText): void {
  const { document, history } = editor
  const offered = pasteOptionsFor(document, text.content)
  if (!offered) return selectPastedDrawings(document, pasteText(document, text))
  const unused = [text]
  followSteps(editor, history.stepListeners)
  pasteAndOffer(
    editor,
    {
      options: offered.options,
      paste: option => pasteText(document, unused.pop() ?? read(), option) !== undefined,
      whereabouts: () => nameOfCursor(document),
      place: () => placeBehindCursor(editor),
    },
    offered.chosen,
  )
}

/** Selects pasted drawings, so that the user can continue with them. */
function selectPastedDrawings(document: Document, pasted: CSelectedFragment | undefined): void {
  const manager = drawingsOf(document)
  const [first, ...others] = pasted?.drawings.flatMap(holder => graphicOf(holder) ?? []) ?? []
  if (!manager || !first) return
  selectOnly(manager, first)
  for (const drawing of others) selectDrawing(manager, drawing, drawing.page)
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
}

/** Returns a key that stays the same while the cursor isn't moved and the text isn't changed. */
function nameOfCursor(document: Document): string {
  const paragraph = getCurrentParagraph(currentText(document))
  const position = paragraph && getContentPos(paragraph)
  const levels = Array.from({ length: (position?.depth ?? -1) + 1 }, (_, level) => position?.get(level))
  return [paragraph?.id, hasSelection(document), ...levels].join()
}

/** Returns the place below the end of the pasted content, in layout pixels. */
function placeBehindCursor({ document, viewPort }: WordEditor): ButtonPlace | undefined {
  const end = getSelectionBounds(currentText(document))?.end
  const cursor = end ?? refreshCursorPosition(currentText(document), { keepsX: true })
  return cursor && viewPort?.toScreen({ x: cursor.x, y: cursor.y + cursor.height, page: cursor.page })
}
