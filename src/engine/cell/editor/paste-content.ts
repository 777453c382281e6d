/** Pastes the contents of the clipboard into cells, and offers other paste options. */
import { runWithCode } from '../../common/base/needs-code'
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { writeFormulasAsText } from '../../common/clipboard/html/html-equations'
import type { HtmlNode } from '../../common/clipboard/html/html-node'
import type { ButtonPlace } from '../../common/clipboard/paste-options-manager'
import {
  isPasteSpecialKind,
  type PasteSpecialKind,
  PasteSpecialState,
} from '../../common/clipboard/paste-special-state'
import { payloadAsHtml } from '../../common/clipboard/payload-as-html'
import { findSheetPayload } from '../../common/clipboard/payloads'
import { type PastedSheet, readSheetPayload } from '../../common/clipboard/sheet-payload'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import { loadPastedPictures } from '../../common/editor/clipboard/pasted-pictures'
import { loadFonts } from '../../common/libfont/font-loader'
import { devicePixelsToLayout } from '../../common/base/platform'
import { CellRectangle, lastSheetRow } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { BookView } from '../view/book/book-view'
import { keepMarks, markCopiedCells, markedCells } from '../view/clipboard/copy-marks'
import { currentPayload } from '../view/clipboard/sheet-copy'
import { htmlToCells } from '../view/clipboard/html-to-cells'
import { pasteDrawings, pasteDrawingsOfSlide } from '../view/clipboard/paste-drawings'
import { classifyLinkSource } from '../view/clipboard/paste-links'
import { pasteCutCells, pasteLines, pasteSheetCells } from '../view/clipboard/sheet-paste'
import { readWordPayload } from '../view/clipboard/word-content-grid'
import { insertPictures } from '../view/drawings/insert-drawings'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import { setSelection } from '../view/selection/change-selection'
import { rangeArea } from '../view/sheet/cell-geometry'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import type { SpreadsheetEditor } from './spreadsheet-editor'
import { fontsOfWorkbook } from './workbook-fonts'

/** Pastes the content. `selectAgain` restores the selection that it replaces, after anything that took time. */
export async function pasteContent(
  editor: SpreadsheetEditor,
  view: BookView,
  { payload, html, text }: PastedContent,
  selectAgain: () => void,
): Promise<void> {
  // Another workbook may have been opened while this code was loaded.
  if (!isStillEdited(editor, view)) return
  const { xls, doc } = findSheetPayload(payload ?? '')
  if (payload !== undefined && xls !== undefined) {
    if (pasteCutCells(view, payload)) return
    const marked = markedCells(view)
    const isMarked = marked?.payload === payload
    if (!isMarked) markCopiedCells(view, undefined)
    // People often copy a row and insert an empty one for the copy, which moves cells that the row refers to.
    const current = isMarked && marked.isOutdated ? currentPayload(marked) : payload
    const copied = readSheetPayload(findSheetPayload(current).xls ?? xls)
    if (copied && copied.sheet.drawings.list.length > 0) return pasteDrawings(view, copied)
    if (copied) return pasteWithFonts(editor, view, { ...copied, original: findOriginal(view, copied) }, selectAgain)
  }
  markCopiedCells(view, undefined)
  const cells = doc === undefined ? undefined : readWordPayload(doc, view.activeSheetView.defaultRowHeightPt)
  // If only charts were copied, the selected cells keep their contents.
  if (cells?.sheet.cellRowCount === 0) return pasteDrawings(view, cells)
  if (cells) return pasteWithFonts(editor, view, cells, selectAgain)
  const drawings = payload === undefined ? [] : await readDrawingsOfSlide(payload)
  const isOfDrawings = drawings.length > 0
  const content = html ?? (payload === undefined || isOfDrawings ? undefined : await payloadAsHtml(payload))
  if (!isStillEdited(editor, view)) return
  selectAgain()
  if (isOfDrawings) pasteDrawingsOfSlide(view, drawings)
  else if (content) {
    // Text of slides is too large for cells.
    const hasSizes = findSheetPayload(payload ?? '').ppt === undefined
    await pasteHtml(editor, view, { html: content, text, hasSizes }, selectAgain)
  } else if (text) pasteLines(view.activeSheetView, text)
}

/**
 * Returns the drawings that were copied from a slide. If there is a table among them, returns none, because it becomes
 * cells.
 */
async function readDrawingsOfSlide(payload: string): Promise<readonly GraphicObjectBase[]> {
  if (findSheetPayload(payload).ppt === undefined) return []
  const { readSlideDrawings } = await import('../../common/clipboard/slide-payload')
  const drawings = (await runWithCode(() => readSlideDrawings(payload))) ?? []
  return drawings.every(({ kind }) => kind !== 'tableFrame') ? drawings : []
}

/**
 * Returns the copied cells if they are still marked. Returns undefined if the copy lacks hidden rows, or cells between
 * several ranges.
 */
function findOriginal(view: BookView, { range }: PastedSheet): PastedSheet['original'] {
  const { sheet, ranges: [source] = [] } = markedCells(view) ?? {}
  if (!sheet || !source) return undefined
  return source.width === range.width && source.height === range.height ? { sheet, range: source } : undefined
}

async function pasteHtml(
  editor: SpreadsheetEditor,
  view: BookView,
  { html, text, hasSizes }: { readonly html: HtmlNode; readonly text: string | undefined; readonly hasSizes: boolean },
  selectAgain: () => void,
): Promise<void> {
  await writeFormulasAsText(html)
  const pictures = await loadPastedPictures(editor, html)
  if (!isStillEdited(editor, view)) return
  selectAgain()
  const cells = htmlToCells(html, { pictures, rowHeight: view.activeSheetView.defaultRowHeightPt, hasSizes })
  if (cells) await pasteWithFonts(editor, view, cells, selectAgain)
  else if (pictures.size > 0) insertPictures(drawingObjectsOf(view), [...pictures.values()], { isColumn: true })
  else if (text) pasteLines(view.activeSheetView, text)
}

async function pasteWithFonts(
  editor: SpreadsheetEditor,
  view: BookView,
  pasted: PastedSheet,
  selectAgain: () => void,
): Promise<void> {
  const options = optionsFor(view.activeSheetView.model, pasted)
  await loadFonts(fontsOfWorkbook(pasted.sheet.workbook))
  if (!isStillEdited(editor, view)) return
  selectAgain()
  pasteCells(editor, view, { pasted, options, chosen: 'pasteAll' })
}

/** Whether the same workbook is still open and can be edited. */
function isStillEdited(editor: SpreadsheetEditor, view: BookView): boolean {
  return editor.view === view && editor.permits('edit')
}

// Paste options

const cellOptions: readonly PasteSpecialKind[] = [
  ...(['pasteAll', 'valuesOnly', 'valuesWithNumberFormats', 'valuesWithFormatting'] as const),
  ...(['formulasOnly', 'formulasWithNumberFormats', 'formattingOnly', 'allButBorders'] as const),
  ...(['allWithColumnWidths', 'columnWidthsOnly', 'transposed'] as const),
]

function optionsFor(target: Worksheet, { sheet, isTyped }: PastedSheet): readonly PasteSpecialKind[] {
  if (isTyped) return ['pasteAll', 'textOnly']
  const options = [...cellOptions]
  if (sheet.comments.length > 0) options.push('extraPartOnly')
  if (classifyLinkSource(target, sheet.workbook)) options.push('link')
  return options
}

/** Paste options that also copy the column widths if whole columns are pasted. */
const bringWidths: ReadonlySet<PasteSpecialKind> = new Set([
  ...(['pasteAll', 'allButBorders', 'valuesWithFormatting', 'formattingOnly'] as const),
])

interface CellPaste {
  readonly pasted: PastedSheet
  readonly options: readonly PasteSpecialKind[]
  readonly chosen: PasteSpecialKind
}

/** Pastes the cells and offers the other paste options. `onRefused` is called if the cells can't be pasted. */
function pasteCells(editor: SpreadsheetEditor, view: BookView, paste: CellPaste, onRefused?: () => void): void {
  const { pasted, chosen } = paste
  const parts = new PasteSpecialState()
  parts.selectKind(chosen, pasted.isFromDocument)
  if (pasted.range.height > lastSheetRow && bringWidths.has(chosen)) parts.width = true
  const { activeSheetView } = view
  const { ranges: selected } = activeSheetView.model.selection
  const { currentIndex: indexBefore } = view.workbook.history
  // The copied cells can be pasted again, so their frame stays, also when the paste is undone or redone.
  const marked = markedCells(view)
  keepMarks(view, marked)
  pasteOptionsOf(editor).whilePasting(() =>
    pasteSheetCells(activeSheetView, pasted, parts, target => {
      if (target) offerOtherWays(editor, view, { ...paste, selected, indexBefore, target })
      else onRefused?.()
    }),
  )
  keepMarks(view, marked)
}

interface DonePaste extends CellPaste {
  /** Ranges that were selected before. */
  readonly selected: readonly CellRectangle[]
  /** Position in the undo history before the paste. It is the same afterwards if nothing has changed. */
  readonly indexBefore: number
  /** Range that the pasted cells are in now. */
  readonly target: CellRectangle
}

function offerOtherWays(editor: SpreadsheetEditor, view: BookView, done: DonePaste): void {
  const { pasted, options, chosen, selected, indexBefore, target } = done
  const { activeSheetView, workbook } = view
  const { model: sheet } = activeSheetView
  const manager = pasteOptionsOf(editor)
  manager.offer({
    options,
    chosen,
    isCurrent: () => workbook.activeSheet === sheet && sheet.selection.activeRange.isEqual(target),
    place: () => (view.isDrawingSelected ? undefined : pasteOptionsButtonRect(activeSheetView, target)),
    pasteAgain(option) {
      if (!isPasteSpecialKind(option) || workbook.activeSheet !== sheet) return
      const hasChanged = workbook.history.currentIndex !== indexBefore
      if (hasChanged) editor.undoNow()
      setSelection(activeSheetView, selected)
      pasteCells(editor, view, { pasted, options, chosen: option }, () => {
        // The previous paste is restored.
        if (hasChanged) manager.whilePasting(() => editor.redoNow())
        setSelection(activeSheetView, target)
        offerOtherWays(editor, view, done)
      })
    },
  })
}

/**
 * Returns the position of the button for paste options, in layout pixels. The button is beside the last visible cell of
 * the range. Returns undefined if no cell is visible.
 */
export function pasteOptionsButtonRect(view: SheetGridView, range: CellRectangle): ButtonPlace | undefined {
  const parts = view.panes().flatMap(pane => {
    const shown = pane.range.intersection(range)
    return shown ? { pane, r2: shown.r2, c2: shown.c2 } : []
  })
  const [last] = parts.toSorted((one, other) => other.r2 - one.r2 || other.c2 - one.c2)
  if (!last) return undefined
  const { pane, r2, c2 } = last
  const { left, right, bottom } = rangeArea(view, new CellRectangle(c2, r2), pane)
  const end = view.toCanvasX(left, right - left) + right - left
  return { x: devicePixelsToLayout(end), y: devicePixelsToLayout(Math.min(bottom, pane.clip.bottom)) }
}
