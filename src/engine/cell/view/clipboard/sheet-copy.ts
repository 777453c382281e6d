/** What is selected on a sheet, in the forms that the clipboard takes. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { blocksToHtml } from '../../../common/clipboard/blocks-to-html'
import { cellsToHtml } from '../../../common/clipboard/cells-to-html'
import { cellsToText } from '../../../common/clipboard/cells-to-text'
import { ClipboardDataType, type CopyCollector } from '../../../common/clipboard/clipboard-kinds'
import { canCopyRanges, copiedGrid } from '../../../common/clipboard/copied-grid'
import { copiedPicture, drawingsToHtml } from '../../../common/clipboard/drawing-html'
import { plainTextOf } from '../../../common/clipboard/plain-text'
import { getEditedText } from '../../../common/drawing/control/text-target'
import { copySelected } from '../../../word/blocks/container-copy'
import type { PastedSource } from '../../model/workbook-links'
import type { BookView } from '../book/book-view'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { rememberCopiedWorkbook } from './copied-workbook'
import { markCopiedCells } from './copy-marks'
import { shapeTextPayload } from '../../../common/clipboard/shape-text-payload'
import { sheetPayload } from '../../../common/clipboard/sheet-payload'

const { Text, Html, Internal, Image } = ClipboardDataType

interface CopyOptions {
  /** The cells move when they are pasted. */
  readonly isCut?: boolean
  /** By which others can link to the copied cells. */
  readonly source?: PastedSource
  /** Longer HTML can be handed to nobody. */
  readonly longestHtml?: number
}

/** What can't be copied together is reported. */
export function copySheetSelection(
  book: BookView,
  collector: CopyCollector,
  { isCut = false, source = { title: '' }, longestHtml = 20_000_000 }: CopyOptions = {},
): void {
  const { cellEditor, activeSheetView } = book
  if (cellEditor.isOpen) {
    const { start, end } = cellEditor.selected
    if (start === end) return
    collector.setData(Text, cellEditor.text.slice(start, end))
    markCopiedCells(book, undefined)
    return
  }
  const objects = drawingObjectsOf(book)
  const edited = getEditedText(objects.controller)
  if (edited) {
    const content = copySelected(edited).elements.map(({ element }) => element)
    if (content.length === 0) return
    // What they look like follows from their shape.
    for (const element of content) element.parent = edited
    collector.setData(Text, plainTextOf(content).replace(/\r\n$/, ''))
    collector.setData(Html, blocksToHtml(content))
    const payload = shapeTextPayload(content)
    if (payload !== undefined) collector.setData(Internal, payload)
    markCopiedCells(book, undefined)
    return
  }
  const { model } = activeSheetView
  if (objects.hasSelection) {
    const html = drawingsToHtml(objects.controller.selectedDrawings)
    const picture = copiedPicture(html)
    collector.setData(Html, html)
    if (picture) collector.setData(Image, picture)
    collector.setData(Internal, sheetPayload(model, []))
    markCopiedCells(book, undefined)
    return
  }
  const { ranges } = model.selection
  if (ranges.length > 1 && (isCut || !canCopyRanges(ranges))) {
    book.editor.reportError(c_oZylError.ID.CopyRangesError)
    return
  }
  const grid = copiedGrid(model, ranges)
  const text = cellsToText(grid)
  if (text !== undefined) collector.setData(Text, text)
  const html = cellsToHtml(grid, longestHtml)
  if (html !== undefined) collector.setData(Html, html)
  const payload = sheetPayload(model, ranges, rememberCopiedWorkbook(grid, source))
  collector.setData(Internal, payload)
  markCopiedCells(book, { sheet: model, ranges, payload, isCut })
}
