/** What is pasted while a text is edited: that of a cell, or of a shape. */
import type { HtmlNode } from '../../common/clipboard/html/html-node'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { payloadAsHtml } from '../../common/clipboard/payload-as-html'
import { readShapeText } from '../../common/clipboard/shape-text-payload'
import type { PasteSpecialKind } from '../../common/clipboard/paste-special-state'
import { getEditedText, getTextTargetDrawing } from '../../common/drawing/control/text-target'
import { clipboardOf, pasteOptionsOf } from '../../common/editor/clipboard/clipboards'
import { loadFontList } from '../../common/libfont/font-loader'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { CRunSpace } from '../../word/text/run/simple-elements'
import { fontAt } from '../view/cell-editor/editor-runs'
import { insertFragments } from '../view/cell-editor/editor-text'
import { htmlToEditorRuns } from '../view/clipboard/html-to-editor-runs'
import { readHtmlText } from '../view/clipboard/html-text'
import { flattenLinks, type PastedShapeText, pasteIntoShapeText } from '../view/clipboard/shape-text-paste'
import { isTextEdited, pasteIntoEditedText } from '../view/clipboard/sheet-clipboard'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import { shapeCaretPlace } from '../view/drawings/drawing-gestures'
import { followOffer } from './paste-offers'
import type { SpreadsheetEditor } from './spreadsheet-editor'

interface PastedContent {
  readonly html?: HtmlNode | undefined
  readonly text?: string | undefined
  readonly payload?: string | undefined
}

/** Cells take the text alone, unless the clipboard is told to keep its fonts. */
export async function pasteWhileEditing(
  editor: SpreadsheetEditor,
  { html: given, text, payload = '' }: PastedContent,
): Promise<void> {
  const { view } = editor
  if (!view) return
  const paragraphs = view.cellEditor.isOpen ? undefined : readShapeText(payload)
  if (paragraphs) {
    const pasted = { content: paragraphs, isLastMarkCopied: false, isFromShape: true }
    if (await pasteWithFonts(editor, pasted)) return
  }
  const html = given ?? (text === undefined ? await payloadAsHtml(payload) : undefined)
  if (!isTextEdited(view)) return
  if (html) {
    const isCell = view.cellEditor.isOpen
    if (!isCell && (await pasteHtmlIntoShapeText(editor, html))) return
    if (isCell && clipboardOf(editor).keepsFontsInCells) return pasteRuns(editor, html)
  }
  const typed = text ?? (html && readHtmlText(html.find('body') ?? html).text)
  if (typed) pasteIntoEditedText(view, typed)
}

async function pasteRuns(editor: SpreadsheetEditor, html: HtmlNode): Promise<void> {
  const { cellEditor } = editor.view ?? {}
  if (!cellEditor) return
  const { options, pendingFont, runs, selected } = cellEditor
  const pasted = htmlToEditorRuns(html, pendingFont ?? fontAt(runs, selected.start))
  if (!pasted) return
  await loadFonts(pasted.fonts)
  // The user may have gone on to another cell.
  if (cellEditor.options === options) insertFragments(cellEditor, pasted.runs)
}

function loadFonts(names: readonly string[]): Promise<void> {
  return new Promise(done =>
    loadFontList(
      Array.from(names, name => ({ name })),
      done,
    ),
  )
}

/** False when it can't stand there. */
async function pasteHtmlIntoShapeText(editor: SpreadsheetEditor, html: HtmlNode): Promise<boolean> {
  const { view } = editor
  if (!view) return false
  const { controller } = drawingObjectsOf(view)
  // In charts, links are text like any other.
  if (getTextTargetDrawing(controller)?.kind === 'chart') flattenLinks(html)
  const pasted = blocksFromHtml(html, { pictures: new Map(), width: 0, createPicture: () => new CRunSpace() })
  return pasteWithFonts(editor, pasted)
}

async function pasteWithFonts(editor: SpreadsheetEditor, pasted: PastedShapeText): Promise<boolean> {
  const { view } = editor
  if (!view) return false
  const { controller } = drawingObjectsOf(view)
  const edited = getEditedText(controller)
  const paragraphs = paragraphsOf(pasted)
  const fonts = paragraphs.flatMap(paragraph => Array.from(runsOf(paragraph), ({ pr }) => pr.RFonts.Latin?.Name ?? []))
  await loadFonts([...new Set(fonts.flat())])
  return getEditedText(controller) === edited && pasteAndOffer(editor, pasted, 'withSourceFormatting')
}

const shapeOptions: readonly PasteSpecialKind[] = ['withSourceFormatting', 'textOnly']

/** The user can leave out the look. */
function pasteAndOffer(editor: SpreadsheetEditor, pasted: PastedShapeText, chosen: string): boolean {
  const { view } = editor
  if (!view) return false
  const { controller } = drawingObjectsOf(view)
  const manager = pasteOptionsOf(editor)
  const hasLook = chosen !== 'textOnly'
  if (!manager.whilePasting(() => pasteIntoShapeText(view, pasted, { hasLook }))) return false
  const edited = getEditedText(controller)
  manager.offer({
    options: shapeOptions,
    chosen,
    isCurrent: () => getEditedText(controller) === edited,
    place: () => shapeCaretPlace(view),
    pasteAgain(option) {
      editor.zyl_undo()
      pasteAndOffer(editor, pasted, option)
    },
  })
  followOffer(editor)
  return true
}
