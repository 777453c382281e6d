import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { CDocCoreFields } from '../../drawing/format/document-properties'
import { TableDirectoryWriter } from '../table-directory'
import { writeTextEnvelope } from '../text-envelope'
import { keptListsOf, otherRecords, sheetRecords, workbookRecords } from './record-kinds'
import { WorksheetsRecord, XlsyTable } from './record-numbers'
import { type CopiedSelection, XlsySaveContext } from './save-context'
import { writeSheetData } from './sheet-data'
import { writeStyles } from './styles-table'

export interface WriteOptions {
  /** Copied cells to write. If missing, the whole workbook is written. */
  readonly selection?: CopiedSelection
  /** Document properties to write instead of the workbook's own. Copied cells have none unless they are given here. */
  readonly properties?: Readonly<CDocCoreFields>
  /** Encoding of the payload, base64 if missing. `raw` is for callers that embed it as bytes. */
  readonly form?: 'base64' | 'raw'
}

/** Writes a workbook as a payload. Formulas are written in English, with references in A1 style. */
export class XlsyFileWriter {
  private readonly workbook: Workbook

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  write({ selection, properties, form }: WriteOptions = {}): Uint8Array<ArrayBuffer> {
    const { workbook } = this
    const context = new XlsySaveContext(workbook, selection, keptListsOf(workbook))
    context.properties = properties ?? context.properties
    const { stream, writer, strings, sheets } = context
    const directory = new TableDirectoryWriter(stream, Object.keys(XlsyTable).length)
    // Rows and cells come first, because writing them fills the lists of texts and formats.
    for (const sheet of sheets) {
      context.sheetDataPositions.set(sheet, stream.pos)
      writeSheetData(sheet, context)
    }
    const writeSheet = (sheet: Worksheet): void => {
      writer.writeItem(WorksheetsRecord.Worksheet, () => sheetRecords.write(sheet, context))
    }
    directory.writeTable(XlsyTable.Worksheets, () => sheets.forEach(writeSheet))
    directory.writeTable(XlsyTable.Workbook, () => workbookRecords.write(workbook, context))
    directory.writeTable(XlsyTable.SharedStrings, () => strings.write(writer))
    directory.writeTable(XlsyTable.Styles, () => writeStyles(context))
    directory.writeTable(XlsyTable.Persons, () => context.persons.write(stream))
    directory.writeTable(XlsyTable.Other, () => otherRecords.write(workbook, context))
    return writeTextEnvelope('XLSY', stream.getData(), form)
  }
}
