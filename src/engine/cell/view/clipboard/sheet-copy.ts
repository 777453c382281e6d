/** Copies the selection of a sheet in the formats of the clipboard. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { blocksToHtml } from '../../../common/clipboard/blocks-to-html'
import { selectedTextToHtml } from '../../../common/clipboard/cell-text-html'
import { cellsToHtml } from '../../../common/clipboard/cells-to-html'
import { cellsToText } from '../../../common/clipboard/cells-to-text'
import { ClipboardDataType, type CopyCollector } from '../../../common/clipboard/clipboard-kinds'
import { canCopyRanges, type CopiedGrid, copiedGrid } from '../../../common/clipboard/copied-grid'
import { copiedPicture, drawingsToHtml } from '../../../common/clipboard/drawing-html'
import { plainTextOf } from '../../../common/clipboard/plain-text'
import { shapeTextPayload } from '../../../common/clipboard/shape-text-payload'
import { sheetPayload } from '../../../common/clipboard/sheet-payload'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { copySelected } from '../../../word/blocks/container-copy'
import type { PastedSource } from '../../model/book/workbook-links'
import { ErrorValue } from '../../formula/error-value'
import type { CellRectangle } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import type { BookView } from '../book/book-view'
import { extractFragments } from '../cell-editor/editor-runs'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { propertiesOfDrawings, rememberCopiedWorkbook } from './copied-workbook'
import { type CopiedCells, markCopiedCells } from './copy-marks'
import { withShownContents } from './shown-contents'

const { Text, Html, Internal, Image } = ClipboardDataType

interface CopyOptions {
  /** Whether the cells are moved when they are pasted. */
  readonly isCut?: boolean
  /** Describes the document, so that other documents can link to the copied cells. */
  readonly source?: PastedSource
  /** Length of the longest HTML that can be passed on. */
  readonly longestHtml?: number
}

/** Copies the selected text, drawings or cells. Reports an error if the selected ranges can't be copied together. */
export function copySheetSelection(book: BookView, collector: CopyCollector, options: CopyOptions = {}): void {
  const { controller, hasSelection } = drawingObjectsOf(book)
  const text = getEditedText(controller)
  if (book.cellEditor.isOpen) copyCellText(book, collector)
  else if (text) copyShapeText(book, text, collector)
  else if (hasSelection) copyDrawings(book, collector)
  else copyCells(book, collector, options)
}

function copyCellText(book: BookView, collector: CopyCollector): void {
  const { selected, text, runs, options } = book.cellEditor
  const { start, end } = selected
  if (start === end) return
  collector.setData(Text, text.slice(start, end))
  const look = { font: options?.font, theme: book.workbook.theme }
  const html = selectedTextToHtml(extractFragments(runs, start, end - start), look)
  if (html !== undefined) collector.setData(Html, html)
  markCopiedCells(book, undefined)
}

function copyShapeText(book: BookView, text: CBlockContainer, collector: CopyCollector): void {
  const copied = copySelected(text)
  const content = copied.elements.map(({ element }) => element)
  if (content.length === 0) return
  // The styles of the text depend on its shape.
  for (const element of content) element.parent = text
  collector.setData(Text, plainTextOf(content).replace(/\r\n$/, ''))
  collector.setData(Html, blocksToHtml(content))
  const payload = shapeTextPayload(copied)
  if (payload !== undefined) collector.setData(Internal, payload)
  markCopiedCells(book, undefined)
}

function copyDrawings(book: BookView, collector: CopyCollector): void {
  const { model: sheet } = book.activeSheetView
  const html = drawingsToHtml(drawingObjectsOf(book).controller.selectedDrawings)
  const picture = copiedPicture(html)
  collector.setData(Html, html)
  if (picture) collector.setData(Image, picture)
  collector.setData(Internal, sheetPayload(sheet, [], propertiesOfDrawings(sheet)))
  markCopiedCells(book, undefined)
}

function copyCells(
  book: BookView,
  collector: CopyCollector,
  { isCut = false, source = { title: '' }, longestHtml = 20_000_000 }: CopyOptions,
): void {
  const { model: sheet } = book.activeSheetView
  const { ranges } = sheet.selection
  if (ranges.length > 1 && (isCut || !canCopyRanges(ranges))) {
    return book.editor.reportError(c_oZylError.ID.CopyRangesError)
  }
  const { text, html, payload } = withShownContents(sheet, ranges, () => {
    const grid = copiedGrid(sheet, ranges)
    return {
      text: cellsToText(grid),
      html: cellsToHtml(grid, longestHtml),
      payload: payloadOf(grid, ranges, source),
    }
  })
  if (text !== undefined) collector.setData(Text, text)
  if (html !== undefined) collector.setData(Html, html)
  collector.setData(Internal, payload)
  // If nothing can be changed, nothing would remove the frame.
  const canEdit = book.editor.permits('edit')
  markCopiedCells(book, canEdit ? { sheet, ranges, payload, source, isCut } : undefined)
}

const payloadOf = (grid: CopiedGrid, ranges: readonly CellRectangle[], source: PastedSource): string =>
  sheetPayload(grid.sheet, ranges, rememberCopiedWorkbook(grid, source))

/**
 * Returns the payload that copied cells would have if they were copied now. If cells that they refer to have been deleted,
 * returns the one with which they were copied, because it still has their values.
 */
export function currentPayload({ sheet, ranges, source, payload }: CopiedCells): string {
  const isBroken = ranges.some(range => sheet.visitExistingCells(range, isReferenceError))
  return isBroken
    ? payload
    : withShownContents(sheet, ranges, () => payloadOf(copiedGrid(sheet, ranges), ranges, source))
}

const isReferenceError = ({ valueType, text }: CellAccess): true | undefined =>
  (valueType === CellValueType.Error && text === new ErrorValue('ref').value) || undefined
