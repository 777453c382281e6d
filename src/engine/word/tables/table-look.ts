import { bool, record } from '../../common/base/records/records'

/** The parts of its style that a table shows. */
export class CTableLook extends record({
  FirstRow: bool.default(true),
  FirstColumn: bool.default(true),
  LastRow: bool.default(false),
  LastColumn: bool.default(false),
  BandedRows: bool.default(true),
  BandedColumns: bool.default(false),
}) {}

/** Style parts that a new table in a text shows. */
export const defaultLook = new CTableLook().setDefaults().share()

/** Style parts that a new table on a slide or PDF page shows. */
export const pageLook = Object.assign(defaultLook.copy(), { FirstColumn: false }).share()
