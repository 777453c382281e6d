import { list, nested, record } from '../../../common/base/records/records'
import { rectangle } from '../rectangle-kinds'
import { FilterColumn } from './filter-column'
import { SortState } from './sort-state'

/** Filter of a sheet or of one of its tables. */
export class AutoFilterModel extends record({
  /** Filtered cells. The first row contains the headers. */
  ref: rectangle,
  /** Settings of individual columns, in any order. Most columns have none. */
  filterColumns: list(nested(FilterColumn)),
  sortState: nested(SortState),
}) {
  /** Whether any column has conditions. */
  isApplied(): boolean {
    return this.filterColumns?.some(column => !column.isFree) ?? false
  }
}
