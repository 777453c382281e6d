/** Most workbooks have no pivot tables: what they need comes with the first one that has. */
import { registerLaterRecords } from '../../common/binary/xlsy/later-records'
import { SheetRecord, WorkbookRecord } from '../../common/binary/xlsy/record-numbers'

export const loadPivotTables = (): Promise<unknown> =>
  Promise.all([import('../../common/binary/xlsy/pivot-records'), import('./pivot-commands')])

registerLaterRecords({ sheet: [SheetRecord.PivotTables], workbook: [WorkbookRecord.PivotCaches] }, loadPivotTables)
