import type { RendererBase } from '../../common/graphics/renderer-base'
import { drawOwnPage } from '../blocks/container-drawing'
import type { Document } from '../document/document'
import { DocPosType } from '../text/block-element'
import { firstColumnOf } from './page-records'

/** Draws a whole page, from back to front. The paper itself is the caller's. */
export function drawDocumentPage(document: Document, page: number, renderer: RendererBase): void {
  const { pages, pageRecords, background, headersFooters, footnotes, endnotes, drawings, cursor } = document
  const record = pageRecords[page]
  if (!record) return
  const { r, g, b, Auto: isAutomatic = false } = background?.Color ?? {}
  if (r !== undefined && g !== undefined && b !== undefined && !isAutomatic) {
    renderer.setBrushColor(r, g, b, 255)
    renderer.fillRect(0, 0, record.width, record.height)
  }
  const isHeaderEdited = cursor.type === DocPosType.HdrFtr
  const drawHeaders = (): void => headersFooters.drawPage(page, renderer)
  // What is not edited grows pale.
  if (!isHeaderEdited && headersFooters.pages.has(page)) {
    drawHeaders()
    renderer.tintPage()
  }
  drawings?.drawLayer(page, 'behind', renderer)
  for (let i = firstColumnOf(pages, page); pages[i]?.page === page; i++) drawOwnPage(document, i, renderer)
  footnotes.drawPage(page, renderer)
  endnotes.drawPage(page, renderer)
  drawings?.drawLayer(page, 'front', renderer)
  if (!isHeaderEdited) return
  renderer.tintPage()
  drawHeaders()
}
