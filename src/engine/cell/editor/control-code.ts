/** Few workbooks have form controls: what they need comes with the first one that has. */
import { registerLaterRecords } from '../../common/binary/xlsy/later-records'
import { SheetRecord } from '../../common/binary/xlsy/record-numbers'

registerLaterRecords({ sheet: [SheetRecord.Controls] }, () =>
  Promise.all([import('../../common/binary/xlsy/form-controls'), import('./control-commands')]),
)
