/** Writes the active sheet as a CSV file. */
import type { FileWriter } from '../../common/editor/document-io/document-codecs'
import { c_oZylFileType } from '../../common/editor/document-io/file-types'
import { encodeText, UTF8_CODE_PAGE } from '../../common/editor/document-io/text-encodings'
import { CellRectangle } from '../model/cell-rectangle'
import { displayedText } from '../model/cells/displayed-text'
import { resolveCellFormat } from '../model/formatting-layers/layers'
import type { Worksheet } from '../model/worksheet'
import type { SpreadsheetEditor } from './spreadsheet-editor'

export function csvWriter(editor: SpreadsheetEditor): FileWriter {
  return {
    fileType: c_oZylFileType.CSV,
    mimeType: 'text/csv',
    write({ codePage = UTF8_CODE_PAGE, delimiter = ',' }) {
      const sheet = editor.workbook.activeSheet
      return encodeText(sheet ? sheetToCsv(sheet, delimiter) : '', codePage)
    },
  }
}

/**
 * Returns the cells of a sheet as CSV, from A1 to the last row and the last column that are not empty. Cells are
 * written as they are shown, and lines end with CR LF.
 */
export function sheetToCsv(sheet: Worksheet, delimiter: string): string {
  const rows: string[][] = []
  let columnCount = 0
  const cells = new CellRectangle(0, 0, sheet.cellColumnCount - 1, sheet.cellRowCount - 1)
  sheet.visitExistingCells(cells, cell => {
    const { row, column } = cell
    if (cell.isEmpty()) return
    const format = resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell })
    while (rows.length <= row) rows.push([])
    rows[row]![column] = quote(displayedText(cell, format), delimiter)
    columnCount = Math.max(columnCount, column + 1)
  })
  return rows
    .map(texts => `${Array.from({ length: columnCount }, (_, column) => texts[column] ?? '').join(delimiter)}\r\n`)
    .join('')
}

function quote(text: string, delimiter: string): string {
  return /["\r\n]/.test(text) || text.includes(delimiter) ? `"${text.replaceAll('"', '""')}"` : text
}
