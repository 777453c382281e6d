import { Workbook } from '../../../cell/model/workbook'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

export function openWorkbook(payload: Uint8Array): Workbook {
  const workbook = new Workbook()
  new XlsyFileReader().read(payload, workbook)
  return workbook
}

/** Writes a workbook and returns what is read from its file. */
export function reopen(workbook: Workbook): Workbook {
  return openWorkbook(new XlsyFileWriter(workbook).write())
}
