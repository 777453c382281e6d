/** Records whose code is only loaded for workbooks or copied cells that contain them. */
import { sheetRecords, workbookRecords } from './record-kinds'

interface LaterRecords {
  /** Numbers of sheet records in `record-numbers`. */
  readonly sheet?: readonly number[]
  /** Numbers of workbook records in `record-numbers`. */
  readonly workbook?: readonly number[]
}

/**
 * Registers records whose code is loaded when it is first needed. `load` imports the module that registers their kinds.
 * If that fails, the records are kept unread, like all others without a kind. Reading a workbook for its data alone, as
 * charts do, never waits for the code.
 */
export function registerLaterRecords({ sheet = [], workbook = [] }: LaterRecords, load: () => Promise<unknown>): void {
  for (const number of sheet) sheetRecords.registerLater(number, load)
  for (const number of workbook) workbookRecords.registerLater(number, load)
}
