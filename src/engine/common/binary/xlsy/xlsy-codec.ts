import { DateSystemSetting } from '../../../cell/format/numbers/serial-date'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { withoutViews } from '../../../cell/model/filters/view-in-force'
import '../../../cell/model/registrations'
import type { Workbook } from '../../../cell/model/workbook'
import { savedCoreProps } from '../../drawing/format/document-properties'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

/** Owner of the open workbook. */
interface WorkbookHolder {
  workbook: Workbook
  /** Returns a new workbook that is connected to the holder's events. */
  createWorkbook(): Workbook
}

/**
 * Returns a codec for the workbook of `holder`. The holder's workbook is only replaced after the new one was read
 * completely.
 */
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
        // The previous document stays open, so its settings are restored.
        DateSystemSetting.uses1904 = uses1904
        Object.assign(DefaultStyles, defaults)
        throw cause
      }
    },
    write(userName) {
      const { workbook } = holder
      const properties = savedCoreProps(workbook.coreProps.props, userName)
      return withoutViews(workbook, () => new XlsyFileWriter(workbook).write({ properties }))
    },
  }
}
