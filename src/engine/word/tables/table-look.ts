import { bool, record } from '../../common/base/records/records'

/** Which parts of its style a table shows. */
export class CTableLook extends record({
  FirstRow: bool.default(true),
  FirstColumn: bool.default(true),
  LastRow: bool.default(false),
  LastColumn: bool.default(false),
  BandedRows: bool.default(true),
  BandedColumns: bool.default(false),
}) {}

/** That of a new table. */
export const defaultLook = new CTableLook().setDefaults().share()
