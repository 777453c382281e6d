/** Records whose code comes with the first workbook, or the first copied cells, that have them. */
import { sheetRecords, workbookRecords } from './record-kinds'

interface LaterRecords {
  /** Their numbers, of `record-numbers`. */
  readonly sheet?: readonly number[]
  readonly workbook?: readonly number[]
}

/**
 * `load` brings the module that registers the kinds. Where it can't be had, they are kept as they are, as others without a kind. Who
 * reads a workbook for its data alone, as charts do, never waits for it.
 */
export function registerLaterRecords({ sheet = [], workbook = [] }: LaterRecords, load: () => Promise<unknown>): void {
  for (const number of sheet) sheetRecords.registerLater(number, load)
  for (const number of workbook) workbookRecords.registerLater(number, load)
}
