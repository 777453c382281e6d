import type { ThemeColors } from '../../../common/drawing/format/colors'
import { bool, int32, nested, record } from '../../../common/base/records/records'
import { ColorFilter } from './color-filter'
import { CustomFilter, CustomFilters, FilterOperator } from './custom-filter'
import { DynamicFilter } from './dynamic-filter'
import type { ColumnKind } from './filter-dialog-values'
import type { RowTest } from './filtered-cell'
import { TopFilter } from './top-filter'
import { ValueFilter, type OfferedValue } from './value-filter'

/** Filter that the user has chosen for a column, either as conditions or as a list of values. */
export interface FilterSettings {
  readonly filter?: ColorFilter | CustomFilters | DynamicFilter | TopFilter
  readonly values?: readonly OfferedValue[]
  /** Whether the header has a filter button. Undefined means true. */
  readonly showButton?: boolean
  readonly columnKind?: ColumnKind
}

/** Filter settings of one column. At most one kind of filter is set. */
export class FilterColumn extends record({
  /** Index of the column in the filtered range. */
  colId: int32,
  /** Whether the header has a filter button. Undefined means true. */
  showButton: bool,
  colorFilter: nested(ColorFilter),
  customFilters: nested(CustomFilters),
  dynamicFilter: nested(DynamicFilter),
  filters: nested(ValueFilter),
  top10: nested(TopFilter),
}) {
  /** Whether the column has no filter, so that all rows match. */
  get isFree(): boolean {
    return !(this.colorFilter ?? this.customFilters ?? this.dynamicFilter ?? this.filters ?? this.top10)
  }

  /** Returns the column without its filter. */
  withoutFilter(): FilterColumn {
    return new FilterColumn({ colId: this.colId, showButton: this.showButton })
  }

  /** Replaces the filter by the user's choice. Returns true if all values are shown, so that no filter is necessary. */
  setFilter({ filter, values, showButton, columnKind }: FilterSettings): boolean {
    this.colorFilter = filter instanceof ColorFilter ? filter : undefined
    this.customFilters = filter instanceof CustomFilters ? filter.toStored(columnKind) : undefined
    this.dynamicFilter = filter instanceof DynamicFilter ? filter : undefined
    this.top10 = filter instanceof TopFilter ? filter : undefined
    this.filters = undefined
    this.showButton = showButton === false ? false : undefined
    if (!values) return false
    const hidden = values.filter(({ isShown }) => !isShown)
    if (hidden.length > 0 && hidden.every(({ text }) => text === '')) this.customFilters = onlyFilled
    else this.filters = ValueFilter.fromOffered(values)
    return hidden.length === 0
  }

  createTest(theme: ThemeColors): RowTest {
    const { colorFilter, customFilters, dynamicFilter, filters, top10 } = this
    const filter = customFilters ?? dynamicFilter ?? filters ?? top10
    return colorFilter?.createTest(theme) ?? filter?.createTest() ?? (() => true)
  }

  /**
   * Returns the column with limits calculated from `numbers`, which are the numbers in its cells, and from today's
   * date.
   */
  withLimitsOf(numbers: readonly number[]): Readonly<FilterColumn> {
    const { top10, dynamicFilter } = this
    if (!top10 && !dynamicFilter) return this
    const next = this.copy()
    next.top10 = top10?.withLimitOf(numbers)
    next.dynamicFilter = dynamicFilter?.withLimitsOf(numbers)
    return next
  }
}

const notBlank = new CustomFilter({ operator: FilterOperator.notEqual }).toStored()
const onlyFilled = new CustomFilters({ customFilters: [notBlank] }).share()
