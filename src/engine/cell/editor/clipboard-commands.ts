/** Copying, cutting and pasting in spreadsheets. */
import {
  ClipboardDataType,
  type ClipboardValues,
  CopiedData,
  type CopyCollector,
} from '../../common/clipboard/clipboard-kinds'
import { HtmlNode } from '../../common/clipboard/html/html-node'
import {
  isPasteSpecialKind,
  PasteSpecialState,
  type PasteSpecialKind,
} from '../../common/clipboard/paste-special-state'
import { copiedPictureAddresses } from '../../common/clipboard/picture-addresses'
import { payloadAsHtml } from '../../common/clipboard/payload-as-html'
import { findSheetPayload, payloadText } from '../../common/clipboard/payloads'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { copyButtons, pasteButtons } from '../../common/editor/clipboard/clipboard-buttons'
import { longestClip } from '../../common/editor/clipboard/native-clipboard'
import { clipboardOf, pasteOptionsOf } from '../../common/editor/clipboard/clipboards'
import { loadPastedPictures } from '../../common/editor/clipboard/pasted-pictures'
import { loadFontList } from '../../common/libfont/font-loader'
import { functionSeams } from '../formula/functions/function-seams'
import { type CellRectangle, lastSheetRow } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { BookView } from '../view/book/book-view'
import { deleteSpan } from '../view/cell-editor/editor-text'
import { markCopiedCells, markedCells } from '../view/clipboard/copy-marks'
import { htmlToCells } from '../view/clipboard/html-to-cells'
import {
  isTextEdited,
  pasteCutCells,
  pasteDrawings,
  pasteSheetCells,
  pasteTextRows,
} from '../view/clipboard/sheet-clipboard'
import { copySheetSelection } from '../view/clipboard/sheet-copy'
import { classifyLinkSource, pasteOptionsButtonRect } from '../view/clipboard/sheet-paste-helper'
import { readSheetPayload, type PastedSheet } from '../../common/clipboard/sheet-payload'
import { textToRows } from '../view/clipboard/text-to-cells'
import { readWordPayload } from '../view/clipboard/word-content-grid'
import { insertPictures } from '../view/drawings/insert-drawings'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import { removeSelection } from '../../common/drawing/control/text-commands'
import { setSelection } from '../view/selection/change-selection'
import { followOffer, followSteps } from './paste-offers'
import { pasteWhileEditing } from './paste-while-editing'
import { SpreadsheetEditor } from './spreadsheet-editor'
import { fontsOfWorkbook } from './workbook-fonts'

const { Text, Internal } = ClipboardDataType

/** What can be taken of cells that come from a sheet, and of those that come from elsewhere. */
const cellOptions: readonly PasteSpecialKind[] = [
  ...(['pasteAll', 'valuesOnly', 'valuesWithNumberFormats', 'valuesWithFormatting'] as const),
  ...(['formulasOnly', 'formulasWithNumberFormats', 'formattingOnly', 'allButBorders'] as const),
  ...(['allWithColumnWidths', 'columnWidthsOnly', 'transposed'] as const),
]
/**
 * Used for cells read from a text document or from HTML, where there is no source sheet to take
 * formulas or widths from.
 */
const otherOptions: readonly PasteSpecialKind[] = ['pasteAll', 'textOnly']

/**
 * Builds the list for one paste. It copies `cellOptions` before adding to it, because that array
 * is shared by all pastes. Comments in the copied sheet add 'extraPartOnly', and 'link' is added
 * when the source can be linked to from the target sheet.
 */
function optionsFor(target: Worksheet, { sheet }: PastedSheet): readonly PasteSpecialKind[] {
  const options = [...cellOptions]
  if (sheet.comments.length > 0) options.push('extraPartOnly')
  if (classifyLinkSource(target, sheet.workbook)) options.push('link')
  return options
}

/** Pastes the cells, and offers the other ways to do it. */
function pasteCells(
  editor: SpreadsheetEditor,
  pasted: PastedSheet,
  options: readonly PasteSpecialKind[],
  kind: PasteSpecialKind = 'pasteAll',
  onRefused?: () => void,
): void {
  // Everything up to the paste itself reads the state from before it: the selected ranges and the
  // place in the history. Both change with the paste, and `offer` needs the old ones to go back.
  const { view } = editor
  if (!view) return
  const parts = new PasteSpecialState()
  parts.selectKind(kind, pasted.isFromDocument)
  const { range } = pasted
  // Rows count from 0, so a range that covers whole columns is one higher than the number of the
  // last row, and nothing smaller passes this test. Kinds outside `bringWidths`, such as
  // 'valuesOnly', leave the widths as `selectKind` has set them.
  if (range.height > lastSheetRow && bringWidths.has(kind)) parts.width = true
  const { ranges } = view.activeSheetView.model.selection
  const { currentIndex: indexBefore } = editor.workbook.history
  pasteOptionsOf(editor).whilePasting(() =>
    pasteSheetCells(view.activeSheetView, pasted, parts, target => {
      // The callback gets no target when the paste was refused. On a first paste nothing more
      // happens then; when another option was chosen, `onRefused` brings the earlier result back.
      if (target) offer(editor, { pasted, options, chosen: kind, selected: ranges, indexBefore, target })
      else onRefused?.()
    }),
  )
}

/** Of whole columns, these take the widths too. */
const bringWidths: ReadonlySet<PasteSpecialKind> = new Set([
  ...(['pasteAll', 'allButBorders', 'valuesWithFormatting', 'formattingOnly'] as const),
])

/**
 * What is needed to take a paste back and do it in another way. A new one is made after each paste
 * that succeeds, so the index and the selection belong to the latest.
 */
interface CellPaste {
  readonly pasted: PastedSheet
  readonly options: readonly PasteSpecialKind[]
  readonly chosen: PasteSpecialKind
  /** What was selected before. */
  readonly selected: readonly CellRectangle[]
  /** In the history. It is the same afterwards when nothing has changed. */
  readonly indexBefore: number
  /** Where the cells are now. */
  readonly target: CellRectangle
}

/**
 * Offers the options for cells that have just been pasted. Choosing one undoes the paste, restores
 * the selection and calls `pasteCells` again, which ends in a new offer, so options can be chosen
 * one after another and leave one step in the history.
 */
function offer(editor: SpreadsheetEditor, paste: CellPaste): void {
  const { pasted, options, chosen, selected, indexBefore, target } = paste
  const sheet = editor.workbook.activeSheet
  pasteOptionsOf(editor).offer({
    options,
    chosen,
    // The offer holds while the same sheet is active and exactly the pasted cells are selected.
    // Selecting anything else ends its validity.
    isCurrent: () => editor.workbook.activeSheet === sheet && sheet?.selection.activeRange.isEqual(target) === true,
    place: () => {
      const { view } = editor
      // Without a place there is no button, for instance while a drawing is selected.
      return view && !view.isDrawingSelected ? pasteOptionsButtonRect(view.activeSheetView, target) : undefined
    },
    pasteAgain(option) {
      // Undo, selection and paste below all work on the active sheet, so nothing may happen once
      // another sheet is shown.
      if (!isPasteSpecialKind(option) || editor.workbook.activeSheet !== sheet) return
      // A paste that changed nothing has added no step. If the index was 5 and is still 5, an undo
      // here would take back something the user did earlier.
      const hasChanged = editor.workbook.history.currentIndex !== indexBefore
      if (hasChanged) editor.zyl_undo()
      // The new paste goes where the selection is, and that is the pasted area by now. With the
      // old selection back, the other option starts from the same place as the first paste did.
      if (editor.view) setSelection(editor.view.activeSheetView, selected)
      pasteCells(editor, pasted, options, option, () => {
        // What was pasted before stays.
        if (hasChanged) pasteOptionsOf(editor).whilePasting(() => editor.zyl_redo())
        // `isCurrent` compares the selection with the target, so the target must be selected again
        // before the old offer is renewed. That offer still names the option chosen before the
        // refused one.
        if (editor.view) setSelection(editor.view.activeSheetView, target)
        offer(editor, paste)
      })
    },
  })
  followOffer(editor)
}

/** False when it can't be read. */
function pastePayload(editor: SpreadsheetEditor, payload: string): boolean {
  const { view } = editor
  const { xls, doc } = findSheetPayload(payload)
  if (!view) return false
  // A document payload is tried when there is no sheet in it. If this gives false, `pasteData`
  // goes on with the HTML or the plain text.
  if (xls === undefined) return doc !== undefined && pasteDocument(editor, doc)
  // Cells that were cut are moved, not pasted as a copy, so this comes before the payload is read.
  // When it has done the work, no options are offered.
  if (pasteCutCells(view, payload)) return true
  // The frame stays around what can be pasted again.
  if (markedCells(view)?.payload !== payload) markCopiedCells(view, undefined)
  const copied = readSheetPayload(xls)
  if (!copied) return false
  // The marks are looked up after the check above has removed those of another payload. Cells from
  // elsewhere thus get no original.
  const pasted = { ...copied, original: findOriginal(view, copied) }
  // Drawings in the payload decide the way: with at least one, `pasteDrawings` takes over, without
  // waiting for fonts and without an offer from here.
  if (pasted.sheet.drawings.list.length > 0) pasteDrawings(view, pasted)
  else void pasteWithFonts(editor, pasted, optionsFor(view.activeSheetView.model, pasted))
  // True means that the payload could be read. The cells may still be missing at this point, as
  // the fonts are loaded first.
  return true
}

/** The marked cells, unless hidden rows or those between several ranges are missing in the copy. */
function findOriginal(view: BookView, { range }: PastedSheet): PastedSheet['original'] {
  // Takes the first of the marked ranges. Without marks both values are undefined, and there is no
  // original.
  const { sheet, ranges: [source] = [] } = markedCells(view) ?? {}
  if (!sheet || !source) return undefined
  // The sizes tell whether each copied cell still has its counterpart. If 2 x 5 cells were marked
  // and one row was hidden, the copy is 2 x 4, and positions in it would point to wrong cells of
  // the source.
  return source.width === range.width && source.height === range.height ? { sheet, range: source } : undefined
}

/** False when there is no text in it. */
function pasteDocument(editor: SpreadsheetEditor, payload: string): boolean {
  const pasted = readWordPayload(payload, editor.view?.activeSheetView.defaultRowHeightPt)
  if (!pasted) return false
  // The marks go once the document could be read, because the frame would otherwise surround cells
  // that are not what was pasted.
  if (editor.view) markCopiedCells(editor.view, undefined)
  void pasteWithFonts(editor, pasted, otherOptions)
  return true
}

/**
 * Loads the fonts that the pasted cells use, then pastes. Callers that don't wait for it get
 * control back before the sheet has changed.
 */
async function pasteWithFonts(
  editor: SpreadsheetEditor,
  pasted: PastedSheet,
  options: readonly PasteSpecialKind[],
): Promise<void> {
  const { view } = editor
  await new Promise<void>(done => loadFontList(fontsOfWorkbook(pasted.sheet.workbook), done))
  // While the fonts were loading, the workbook may have been closed or the right to edit
  // withdrawn. The paste is then dropped without a message.
  if (editor.view === view && editor.permits('edit')) pasteCells(editor, pasted, options)
}

/** HTML, or a payload that comes as its HTML would. */
async function pasteHtml(
  editor: SpreadsheetEditor,
  given: HtmlNode | string | undefined,
  text: string | undefined,
): Promise<void> {
  // Kept from before the first wait, so that the check below notices when another view has taken
  // its place in the meantime.
  const { view } = editor
  // A string is a payload that has to be turned into HTML first; a node is used as it is.
  const html = typeof given === 'string' ? await payloadAsHtml(given) : given
  const pictures = html ? await loadPastedPictures(editor, html) : undefined
  if (!view || editor.view !== view || !editor.permits('edit')) return
  const cells = html && htmlToCells(html, pictures, view.activeSheetView.defaultRowHeightPt)
  // The first content that is found wins: cells, then pictures, then plain text. Pictures are
  // inserted as drawings when the HTML gave no cells, and text is the last resort.
  if (cells) await pasteWithFonts(editor, cells, otherOptions)
  else if (pictures && pictures.size > 0) insertPictures(drawingObjectsOf(view), [...pictures.values()])
  else if (text) pasteText(editor, text)
}

/**
 * Splits the text into rows and cells and pastes them straight away, with no fonts to load and no
 * options to offer.
 */
function pasteText(editor: SpreadsheetEditor, text: string): void {
  const { view } = editor
  if (view) pasteTextRows(view.activeSheetView, textToRows(text))
}

interface NativeCopy {
  /** Undefined while text is edited. */
  readonly data: string | undefined
  /**
   * An entry can be undefined, so the list may hold gaps; whoever reads it must expect them.
   */
  readonly images: readonly (string | undefined)[]
}

const clipboardQueries = {
  canCopy(editor: SpreadsheetEditor): boolean {
    return editor.view !== undefined
  },

  fillCopyData(editor: SpreadsheetEditor, collector: CopyCollector, _kinds: number): void {
    if (!editor.view) return
    followSteps(editor)
    const { isCutting: isCut, takesKeys: isOnPhone } = clipboardOf(editor)
    const source = { ...editor.referenceData, title: functionSeams.getDocumentTitle(editor.workbook) }
    // The length limit for the HTML is passed on just for hosts that take keys. Otherwise the
    // spread of `false` adds no property at all.
    copySheetSelection(editor.view, collector, { isCut, source, ...(isOnPhone && { longestHtml: longestClip }) })
  },

  /** For hosts that copy by themselves: what is selected as a payload, and the addresses of selected pictures. */
  copyForNativeHost(editor: SpreadsheetEditor): NativeCopy | false {
    const { view } = editor
    // False says that nothing may be copied. That differs from an object without `data`, which is
    // returned while text is being edited.
    if (!view || !editor.isCopyingAllowed) return false
    const copied = new CopiedData()
    // Goes the same way as an ordinary copy, with a collector whose internal part is read
    // afterwards.
    clipboardQueries.fillCopyData(editor, copied, Internal)
    return {
      data: isTextEdited(view) ? undefined : copied.internal,
      images: copiedPictureAddresses(drawingObjectsOf(view).controller.selectedDrawings),
    }
  },

  /** What is typed stays open: it may be what is copied. */
  prepareClipboardCommand(editor: SpreadsheetEditor): void {
    // Finishes a word that the input method is still composing, so that the command works on the
    // complete text. The cell editor itself isn't closed.
    editor.textInput?.endComposition()
  },
}

const clipboardEdits = {
  /** Cells stay until they are pasted. */
  completeCut(editor: SpreadsheetEditor): void {
    const { view } = editor
    if (!view) return
    const { cellEditor } = view
    // In an open cell editor the selected characters go at once. Otherwise cells that are marked
    // as cut are left for `pasteCutCells`, and without such a mark the selected drawings are
    // removed.
    if (cellEditor.isOpen) deleteSpan(cellEditor, cellEditor.selected.start, cellEditor.selected.end)
    else if (!markedCells(view)?.isCut) removeSelection(drawingObjectsOf(view).controller)
  },

  // Sorts what the clipboard delivers into HTML, plain text and payload, then tries them in a
  // fixed order: into the edited text, as a payload, and at last as HTML with the text to fall
  // back on.
  pasteData<Kind extends ClipboardDataType>(
    editor: SpreadsheetEditor,
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): void {
    const { view } = editor
    // What a dialog asks for are cells that stand there already.
    if (!view || (view.dialogSelection && !view.cellEditor.isOpen)) return
    // Comes after the check above, so a paste that is ignored leaves the earlier offer alone.
    pasteOptionsOf(editor).end()
    const html = data instanceof HtmlNode ? data : element
    const plain = kind === Text && typeof data === 'string' ? data : text
    // Other kinds leave this undefined, which skips `pastePayload` below.
    const payload = kind === Internal ? payloadText(data) : undefined
    // While text is edited, the content belongs into that text, so this has to come before
    // anything that writes cells.
    if (isTextEdited(view)) return void pasteWhileEditing(editor, { html, text: plain, payload })
    if (payload !== undefined && pastePayload(editor, payload)) return
    markCopiedCells(view, undefined)
    // Reached without a payload or with one that couldn't be read. If no HTML came along, the
    // payload string itself is passed on and converted there.
    void pasteHtml(editor, html ?? payload, plain)
  },
}

registerCommands(SpreadsheetEditor, 'none', clipboardQueries)
registerCommands(SpreadsheetEditor, 'none', copyButtons)
// Families that change the workbook are registered with 'edit', those that merely read it with
// 'none'. A new command has to go into the family with the right it needs.
registerCommands(SpreadsheetEditor, 'edit', clipboardEdits)
registerCommands(SpreadsheetEditor, 'edit', pasteButtons)
declare module './spreadsheet-editor' {
  // Merges the commands into the type of the class. This is a promise to the compiler alone: the
  // methods exist because of the registrations above, so both lists must name the same families,
  // with the restricted type for 'edit'.
  interface SpreadsheetEditor
    extends
      CommandMethods<typeof clipboardQueries>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof clipboardEdits>,
      RestrictedCommandMethods<typeof pasteButtons> {}
}
