import { DateSystemSetting } from '../../../cell/format/numbers/serial-date'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { withoutViews } from '../../../cell/model/filters/view-in-force'
import '../../../cell/model/registrations'
import type { Workbook } from '../../../cell/model/workbook'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

/** Who has the open workbook. */
interface WorkbookHolder {
  workbook: Workbook
  /** A new one, with the events of the holder. */
  createWorkbook(): Workbook
}

/** Reads and writes the spreadsheet of the holder, which gets a workbook when it is whole. */
export function xlsyCodec(holder: WorkbookHolder): DocumentCodec {
  return {
    kind: 'cell',
    signature: 'XLSY',
    read(bytes) {
      const { uses1904 } = DateSystemSetting
      const defaults = { ...DefaultStyles }
      try {
        const workbook = holder.createWorkbook()
        new XlsyFileReader().read(bytes, workbook)
        DateSystemSetting.uses1904 = workbook.uses1904
        holder.workbook = workbook
      } catch (cause) {
        // The document from before goes on.
        DateSystemSetting.uses1904 = uses1904
        Object.assign(DefaultStyles, defaults)
        throw cause
      }
    },
    write: () => withoutViews(holder.workbook, () => new XlsyFileWriter(holder.workbook).write()),
  }
}
