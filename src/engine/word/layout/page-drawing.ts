import type { RendererBase } from '../../common/graphics/renderer-base'
import { drawColumn } from '../blocks/container-drawing'
import type { Document } from '../document/document'
import { updateLineNumbers } from '../document/line-counting'
import { drawHeaderMarks } from '../sections/header-marks'
import { drawColumnLines, drawLineNumbers, drawPageBorders } from '../sections/section-marks'
import { DocPosType } from '../text/block-element'
import { firstColumnOf } from './page-records'

/** Draws the line numbers of a column. For the first of several columns it also draws the lines between them. */
function drawMarksBeside(document: Document, index: number, renderer: RendererBase): void {
  const { columns, content } = document
  const column = columns[index]!
  const { section, first, last } = column
  if (section.settings.lnNumType) {
    updateLineNumbers(document, last)
    drawLineNumbers(section, column, content.slice(first, last + 1), renderer)
  }
  if (!section.settings.cols.sep || column.isBeside(columns[index - 1])) return
  let end = index
  while (column.isBeside(columns[end])) end++
  drawColumnLines(section, columns.slice(index, end), renderer)
}

/** Draws a whole page from back to front. The paper itself is drawn by the caller. */
export function drawDocumentPage(document: Document, page: number, renderer: RendererBase): void {
  const { columns, pages, pageColor, headersFooters, footnotes, endnotes, drawings, cursor } = document
  const record = pages[page]
  if (!record) return
  if (pageColor) {
    renderer.setBrushColor(pageColor.R, pageColor.G, pageColor.B, 255)
    renderer.fillRect(0, 0, record.width, record.height)
  }
  // Headers are drawn on top of the text only while they are being edited, and never in thumbnails.
  const isHeaderEdited = cursor.type === DocPosType.HdrFtr && !document.isBeingRead && !renderer.purpose.isThumbnail
  const drawHeaders = (): void => {
    drawings?.drawLayer(page, 'behind', renderer, true)
    headersFooters.drawPage(page, renderer)
    drawings?.drawLayer(page, 'front', renderer, true)
  }
  // The part that isn't being edited is shown paler.
  if (!isHeaderEdited && headersFooters.pages.has(page)) {
    drawHeaders()
    renderer.tintPage()
  }
  const { section } = record
  const drawBorders = (): void => {
    const isFirst = document.sections.entries[document.getPageSection(page) ?? 0]?.firstPage === page
    drawPageBorders(section, document.getContentFrame(page), isFirst, renderer, { theme: document.theme })
  }
  const { isBehindText: areBordersBehind = false } = section.settings.pgBorders
  if (areBordersBehind) drawBorders()
  drawings?.drawLayer(page, 'behind', renderer)
  for (let i = firstColumnOf(columns, page); columns[i]?.page === page; i++) {
    drawColumn(document, i, renderer)
    drawMarksBeside(document, i, renderer)
  }
  footnotes.drawPage(page, renderer)
  endnotes.drawPage(page, renderer)
  drawings?.drawLayer(page, 'front', renderer)
  if (!areBordersBehind) drawBorders()
  if (!isHeaderEdited) return
  renderer.tintPage()
  drawHeaders()
  drawHeaderMarks(headersFooters, page, renderer)
}
