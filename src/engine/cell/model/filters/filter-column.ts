import type { ThemeColors } from '../../../common/drawing/format/colors'
import { bool, int32, nested, record } from '../../../common/base/records/records'
import { ColorFilter } from './color-filter'
import { CustomFilter, CustomFilters, FilterOperator } from './custom-filter'
import { DynamicFilter } from './dynamic-filter'
import type { ColumnKind } from './filter-dialog-values'
import type { RowTest } from './filtered-cell'
import { TopFilter } from './top-filter'
import { ValueFilter, type OfferedValue } from './value-filter'

/** What the user has chosen for a column: a filter, or values out of a list. */
export interface FilterSettings {
  readonly filter?: ColorFilter | CustomFilters | DynamicFilter | TopFilter
  readonly values?: readonly OfferedValue[]
  /** Unset: it is shown. */
  readonly showButton?: boolean
  readonly columnKind?: ColumnKind
}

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
}) {
  /** Every row stays. */
  get isFree(): boolean {
    return !(this.colorFilter ?? this.customFilters ?? this.dynamicFilter ?? this.filters ?? this.top10)
  }

  /** The column without its filter. */
  withoutFilter(): FilterColumn {
    return new FilterColumn({ colId: this.colId, showButton: this.showButton })
  }

  /** Takes over the user's choice in place of what was there. True when it shows everything: there is no filter then. */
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

  /** With the limits that the numbers of the column and this day give. */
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
