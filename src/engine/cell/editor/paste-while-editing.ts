/** Pastes into a text that is being edited in a cell or a shape. */
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { documentTextForShape } from '../../common/clipboard/document-text-for-shape'
import { removeFormulaPictures } from '../../common/clipboard/html/formula-pictures'
import { mathOfText, writeFormulasAsText } from '../../common/clipboard/html/html-equations'
import type { HtmlNode } from '../../common/clipboard/html/html-node'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { StyleCascade } from '../../common/clipboard/html/style-cascade'
import { SpecialPasteOption } from '../../common/clipboard/paste-options-manager'
import { payloadAsHtml } from '../../common/clipboard/payload-as-html'
import {
  flattenLinks,
  type PastedShapeText,
  pasteIntoShapeText,
  pasteLinesIntoShapeText,
} from '../../common/clipboard/shape-text-paste'
import { readShapeText } from '../../common/clipboard/shape-text-payload'
import { getEditedText, getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { pasteAndOffer } from '../../common/editor/clipboard/paste-offers'
import { loadFonts } from '../../common/libfont/font-loader'
import { textCaretEnds } from '../../common/page/text-ends'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { CRunSpace } from '../../word/text/run/simple-elements'
import type { BookView } from '../view/book/book-view'
import { fontAt } from '../view/cell-editor/editor-runs'
import { insertFragments, insertText } from '../view/cell-editor/editor-text'
import { isTextEdited } from '../view/clipboard/edited-text'
import { htmlToEditorRuns } from '../view/clipboard/html-to-editor-runs'
import { readHtmlText } from '../view/clipboard/html-text'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import type { SpreadsheetEditor } from './spreadsheet-editor'

const { SourceFormatting, KeepTextOnly } = SpecialPasteOption

/**
 * Pastes the contents of the clipboard into the edited text. Cells only get the text, unless the clipboard is set to
 * keep its fonts.
 */
export async function pasteWhileEditing(
  editor: SpreadsheetEditor,
  view: BookView,
  pasted: PastedContent,
): Promise<void> {
  // Sources are tried from the richest to the plainest: text copied from a shape, a formula or
  // HTML, then plain text. A source that can't be used falls through to the next one.
  const { html: pastedHtml, text, payload = '' } = pasted
  const copied = view.cellEditor.isOpen ? undefined : readShapeText(payload)
  if (copied && (await pasteText(editor, view, copied))) return
  // Kept from before the waits below, so that content prepared for a cell doesn't end up in a
  // shape, or the reverse.
  const isCell = view.cellEditor.isOpen
  const formula = isCell ? undefined : mathOfText(pasted, editor.zyl_getEquation() !== undefined)
  // The payload is converted only if the clipboard has neither HTML nor text. With a payload and
  // text but no HTML, `html` stays undefined unless a formula was found, and the text is inserted
  // at the end.
  const html = formula ?? pastedHtml ?? (text === undefined ? await payloadAsHtml(payload) : undefined)
  // This changes the HTML itself, so it must come before the runs or the text are read from it.
  if (html && isCell) await writeFormulasAsText(html)
  if (!isTextEdited(view) || view.cellEditor.isOpen !== isCell) return
  if (html && isCell && clipboardOf(editor).keepsFontsInCells) return pasteRuns(view, html)
  if (html && !isCell && (await pasteHtml(editor, view, html))) return
  // The clipboard's own text comes first, and HTML is only read for text if there is none.
  const typed = text ?? (html && readHtmlText(html.find('body') ?? html, new StyleCascade(html)).text)
  if (!typed) return
  if (isCell) insertText(view.cellEditor, typed)
  else pasteLinesIntoShapeText(drawingObjectsOf(view).controller, typed)
}

/**
 * Inserts the HTML into the cell as runs with their own fonts. Nothing is inserted if the HTML
 * yields no runs.
 */
async function pasteRuns({ cellEditor }: BookView, html: HtmlNode): Promise<void> {
  // `options` is taken before the fonts load, and comparing it afterwards tells whether the same
  // editing is still going on.
  const { options, pendingFont, runs, selected } = cellEditor
  // A pending font takes precedence over the one at the start of the selection.
  const pasted = htmlToEditorRuns(html, pendingFont ?? fontAt(runs, selected.start))
  if (!pasted) return
  await loadFonts(pasted.fonts.map(name => ({ name })))
  // The user may have gone on to another cell in the meantime.
  if (cellEditor.options === options) insertFragments(cellEditor, pasted.runs)
}

/** Pastes HTML into the text of a shape. Returns false if the shape can't contain it. */
function pasteHtml(editor: SpreadsheetEditor, view: BookView, html: HtmlNode): Promise<boolean> {
  removeFormulaPictures(html)
  // In charts, links are pasted as ordinary text.
  if (getTextTargetDrawing(drawingObjectsOf(view).controller)?.innerSelection) flattenLinks(html)
  // No pictures are handed over, and the callback returns a space element where a picture would be
  // created.
  const options = { pictures: new Map<string, string>(), width: 0, createPicture: () => new CRunSpace() }
  const { content, ...pasted } = blocksFromHtml(html, options)
  return pasteText(editor, view, { ...pasted, content: documentTextForShape(paragraphsOf({ content })) })
}

/**
 * Pastes paragraphs into the edited shape text and offers to paste them without formatting.
 * Returns false without pasting if a different text, or none, is being edited once the fonts are
 * loaded.
 */
async function pasteText(editor: SpreadsheetEditor, view: BookView, pasted: PastedShapeText): Promise<boolean> {
  const { controller } = drawingObjectsOf(view)
  const edited = getEditedText(controller)
  const runs = paragraphsOf(pasted).flatMap(paragraph => [...runsOf(paragraph)])
  // Runs without a Latin font add nothing, and the set drops repeated names: fonts A, none and A
  // give one font to load.
  const names = new Set(runs.flatMap(({ pr }) => pr.RFonts.Latin?.Name ?? []))
  await loadFonts(Array.from(names, name => ({ name })))
  if (getEditedText(controller) !== edited) return false
  return pasteAndOffer(editor, {
    // The user can choose to paste without formatting.
    options: ['withSourceFormatting', 'textOnly'],
    // This runs with the option to apply, and only `textOnly` drops the formatting.
    paste: option => pasteIntoShapeText(controller, pasted, option === 'textOnly' ? KeepTextOnly : SourceFormatting),
    whereabouts: () => getEditedText(controller),
    place: () => textCaretEnds(controller)[1],
  })
}
