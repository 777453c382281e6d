import { nested, record, string } from '../../base/records/records'
import { CDataSource } from './parts/records'

/** What a series is built from: references to cells, with the values that were last read there. */
export class CChartSeriesData extends record({
  name: nested(CDataSource),
  /** Of scatter charts the x values. */
  categories: nested(CDataSource),
  values: nested(CDataSource),
  /** The number format of the values; unset or empty: that of their cache. */
  formatCode: string,
}) {}
