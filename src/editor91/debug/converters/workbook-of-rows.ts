import '../../../engine/cell/model/registrations'
import '../../../engine/common/binary/xlsy/registrations'
import { createWorkbook } from '../../../engine/cell/model/book/workbook-opening'
import { XlsyFileWriter } from '../../../engine/common/binary/xlsy/xlsy-file-writer'

/**
 * Creates a workbook with one sheet. Each text is read as if a user had typed it: as a number, a date or a formula.
 * Without rows, the workbook is empty.
 */
export function workbookOfRows(rows: readonly (readonly string[])[] = []): Uint8Array {
  const workbook = createWorkbook()
  const sheet = workbook.sheets[0]!
  workbook.history.withoutRecording(() => {
    for (const [row, texts] of rows.entries())
      for (const [column, text] of texts.entries()) sheet.getRangeByIndexes(row, column).setValueText(text)
  })
  return new XlsyFileWriter(workbook).write()
}
