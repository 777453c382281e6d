/** Loads the code for form controls with the first workbook that contains them, because few workbooks do. */
import { registerLaterRecords } from '../../common/binary/xlsy/later-records'
import { SheetRecord } from '../../common/binary/xlsy/record-numbers'

registerLaterRecords({ sheet: [SheetRecord.Controls] }, () =>
  Promise.all([import('../../common/binary/xlsy/form-controls'), import('./commands/control-commands')]),
)
