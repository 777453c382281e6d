/** Loads the code for pivot tables with the first workbook that contains one, because most workbooks don't. */
import { registerLaterRecords } from '../../common/binary/xlsy/later-records'
import { SheetRecord, WorkbookRecord } from '../../common/binary/xlsy/record-numbers'

export const loadPivotTables = (): Promise<unknown> =>
  Promise.all([import('../../common/binary/xlsy/pivot-records'), import('./commands/pivot-commands')])

registerLaterRecords({ sheet: [SheetRecord.PivotTables], workbook: [WorkbookRecord.PivotCaches] }, loadPivotTables)
