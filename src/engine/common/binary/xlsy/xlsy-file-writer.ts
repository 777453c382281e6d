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
  /** Copied cells alone; otherwise the whole workbook. */
  readonly selection?: CopiedSelection
  /** In the place of those that the workbook has. Copied cells have none of their own. */
  readonly properties?: Readonly<CDocCoreFields>
  /** For those who embed the payload as bytes. */
  readonly form?: 'base64' | 'raw'
}

/** Writes a workbook as a payload. All texts in it are English, with references in A1 style. */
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
    // What comes first fills the lists of what follows.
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
