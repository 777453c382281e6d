import type { CellStyle } from '../../../cell/format/cell-styles'
import { runWithDateSystem } from '../../../cell/format/numbers/serial-date'
import { referenceStyle } from '../../../cell/formula/text/formula-language'
import type { Workbook } from '../../../cell/model/workbook'
import { ensureSheet, initAfterOpen } from '../../../cell/model/book/workbook-opening'
import { initCellStyles, initDefaultCellFormats } from '../../../cell/model/book/workbook-styles'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { withoutWaiting } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { TableDirectory } from '../table-directory'
import { parseTextEnvelope } from '../text-envelope'
import { readPersons } from './comments-and-persons'
import { type ReadPurpose, XlsyOpenContext } from './open-context'
import { keepLists, otherRecords, workbookRecords } from './record-kinds'
import { XlsyTable } from './record-numbers'
import { readSharedStrings } from './shared-strings'
import { readStyles } from './styles-table'
import { readSheets } from './worksheet-table'

/** Reads a payload into a workbook. */
export class XlsyFileReader {
  private readonly purpose: ReadPurpose

  constructor(purpose: ReadPurpose = 'document') {
    this.purpose = purpose
  }

  /**
   * Fills a new workbook. Returns the context, which has further data of the payload. Throws an error if the payload is
   * damaged.
   */
  read(payload: string | Uint8Array, workbook: Workbook): XlsyOpenContext {
    const context = new XlsyOpenContext(workbook, parseTextEnvelope(payload), this.purpose)
    const { isR1C1 } = referenceStyle
    referenceStyle.isR1C1 = false
    const readAll = (): void => workbook.history.withoutRecording(() => this.readTables(context))
    // Charts and similar objects are not needed for cell data, so their code isn't loaded.
    const read = this.purpose === 'data' ? () => withoutWaiting(readAll) : readAll
    try {
      objectRegistry.whileLoading(() => runWithoutHistory(read))
    } finally {
      referenceStyle.isR1C1 = isR1C1
    }
    return context
  }

  private readTables(context: XlsyOpenContext): void {
    const { workbook, stream } = context
    // A new workbook can already have an empty sheet.
    workbook.sheets.length = 0
    workbook.sheetsById.clear()
    workbook.outdateSnapshot()
    workbook.isExcerpt = this.purpose === 'paste'

    const directory = new TableDirectory(stream)
    directory.readTable(XlsyTable.Other, () => otherRecords.read(workbook, context))
    directory.readTable(XlsyTable.Persons, () => (context.persons = readPersons(workbook, stream)))
    directory.readTable(XlsyTable.SharedStrings, () => (context.textIds = readSharedStrings(context)))
    if (this.purpose === 'document') initDefaultCellFormats(workbook)
    let cellStyles: readonly CellStyle[] = []
    directory.readTable(XlsyTable.Styles, () => (cellStyles = readStyles(context)))
    initCellStyles(workbook, cellStyles)
    directory.readTable(XlsyTable.Workbook, () => workbookRecords.read(workbook, context))
    const readRest = (): void => {
      directory.readTable(XlsyTable.Worksheets, () => readSheets(context))
      // Saving an empty sheet instead of the missing ones would destroy the document.
      if (this.purpose === 'document' && workbook.sheets.length === 0) stream.damaged = true
      ensureSheet(workbook)
      context.sheetsAreRead()
      if (stream.damaged) throw new Error('The payload is damaged')
      initAfterOpen(workbook, context, { skipsFormulas: this.purpose === 'data' })
    }
    // Reading another workbook must not change the date system of the open document.
    runWithDateSystem(workbook.uses1904, readRest)
    keepLists(context)
  }
}
