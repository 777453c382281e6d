import { convertTableForSlide, hasOwnLook } from '../../common/clipboard/table-for-slide'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { createFrameOfCopy } from '../../slide/model/table-frames'
import type { Table } from '../../word/tables/table'
import { shownSizeInMillimetres } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import { rowHeight, thinLines } from './insert-table'

/** Creates a copy of a document's table for a page. Without lines and fills of its own, it looks like a new table. */
export function copyTableFor(page: CPdfPage, table: Table): CTableFrame {
  const converted = convertTableForSlide(table)
  if (!hasOwnLook(converted)) {
    converted.pr = Object.assign(converted.pr.copy(), { TableBorders: thinLines() }).share()
  }
  const { width: pageWidth, height: pageHeight } = shownSizeInMillimetres(page)
  const usualWidth = (pageWidth * 2) / 3
  const height = rowHeight * converted.rows.length
  return createFrameOfCopy(converted, table, { page, pageWidth, pageHeight, usualWidth, y: 0, height })
}
