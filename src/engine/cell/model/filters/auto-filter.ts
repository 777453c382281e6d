import { list, nested, record } from '../../../common/base/records/records'
import { rectangle } from '../rectangle-kinds'
import { FilterColumn } from './filter-column'
import { SortState } from './sort-state'

/** The filter of a sheet, or of one of its tables. */
export class AutoFilterModel extends record({
  /** The filtered cells; the first row has the headers. */
  ref: rectangle,
  /** In any order; most columns have none. */
  filterColumns: list(nested(FilterColumn)),
  sortState: nested(SortState),
}) {
  /** Some column has conditions. */
  isApplied(): boolean {
    return this.filterColumns?.some(column => !column.isFree) ?? false
  }
}
