import { bool, int32, nested, record } from '../../../common/base/records/records'
import { ColorFilter } from './color-filter'
import { CustomFilters } from './custom-filter'
import { DynamicFilter } from './dynamic-filter'
import { TopFilter } from './top-filter'
import { ValueFilter } from './value-filter'

/** The filter of one column, of at most one kind. */
export class FilterColumn extends record({
  /** Counted from the first column of the filtered range. */
  colId: int32,
  /** Unset: it is shown. */
  showButton: bool,
  colorFilter: nested(ColorFilter),
  customFilters: nested(CustomFilters),
  dynamicFilter: nested(DynamicFilter),
  filters: nested(ValueFilter),
  top10: nested(TopFilter),
}) {}
