/** Data that the filter menu shows and returns. */
import type { CellColor } from '../../format/cell-colors'
import { compareTexts } from '../../formula/comparisons'
import type { FilterSettings } from './filter-column'
import type { DateTimeGrouping } from './date-group'
import type { SortState } from './sort-state'
import { ValueFilter } from './value-filter'

/** Period that an entry in the list of values represents, such as a day. Its length is `dateTimeGrouping`. */
export interface DateEntry {
  readonly year: number
  /** Month, counted from 1. */
  readonly month: number
  readonly day: number
  readonly hour: number
  readonly minute: number
  readonly second: number
  readonly dateTimeGrouping: DateTimeGrouping
}

/** One of the different texts that the cells of a column show. */
export interface AutoFilterValueItem {
  /** Value without its number format. */
  readonly val: string
  /** Text as displayed in cells. Empty for blank cells. */
  readonly text: string
  /** Whether the value is selected, so that its rows are shown. */
  readonly visible: boolean
  readonly date?: DateEntry
  /** Whether other cells contain the same date as text. They are shown and hidden together with the date. */
  readonly isAlsoText?: boolean
  /** Whether the filters of other columns hide all rows with this value. Only set for slicers. */
  readonly hasNoData?: boolean
}

/** Type of most values in a column. It determines which conditions are offered. */
export type ColumnKind = 'text' | 'number' | 'date'

export interface AutoFilterDialogOptions {
  /** Id of the filter button. */
  readonly cellId: string
  readonly values: readonly AutoFilterValueItem[]
  /** Current filter of the column. If it is undefined or a `ValueFilter`, the selected `values` are used instead. */
  readonly filter: FilterSettings['filter'] | ValueFilter
  readonly sortState: Readonly<SortState> | undefined
  /** Name of the table, or undefined for the filter of the sheet. */
  readonly displayName: string | undefined
  readonly columnKind: ColumnKind
  /** Text of the header cell. */
  readonly columnName: string
  /** Colour whose cells were sorted to the top. */
  readonly sortColor: Readonly<CellColor> | undefined
  /** Background colours of the cells, with undefined for cells without one. Empty if all cells have the same colour. */
  readonly fillColors: readonly (Readonly<CellColor> | undefined)[]
  /** Text colours of the cells, with undefined for the default colour. Empty if all cells have the same colour. */
  readonly fontColors: readonly (Readonly<CellColor> | undefined)[]
  /** Whether the header has a filter button. */
  readonly showButton: boolean
  /** Options for a field of a pivot table, or undefined for other filters. */
  readonly pivot: PivotFilterOptions | undefined
}

/**
 * Sort and filter options for a field of a pivot table. The field is sorted and filtered by its labels or by the values
 * of a data field.
 */
export interface PivotFilterOptions {
  readonly field: number
  /** Name of the field, followed by the names of the data fields. */
  readonly names: readonly string[]
  /** Index in `names` of the field by which items are sorted. */
  readonly sortBy: number
  /** Index in `names` of the field by which items are filtered. */
  readonly filterBy: number
  /** Whether the field is a filter above the table. */
  readonly isPageField: boolean
  /** Whether several items of a page field can be shown at once. */
  readonly isMultiple: boolean
  /** Meaning of the number in a filter for the largest or smallest items. */
  readonly topKind: 'count' | 'percent' | 'sum'
}

/** Returns the filter settings that the user has chosen in the menu. */
export function settingsOf({ values, filter, showButton, columnKind }: AutoFilterDialogOptions): FilterSettings {
  if (filter && !(filter instanceof ValueFilter)) return { filter, showButton, columnKind }
  const offered = values.flatMap(({ text, val, visible: isShown, date, isAlsoText }) => [
    { text, isShown, ...(date && { date: { serial: Number(val), grouping: date.dateTimeGrouping } }) },
    ...(isAlsoText ? [{ text, isShown }] : []),
  ])
  return { values: offered, showButton }
}

/**
 * Returns the values in the order of the list: first dates with the latest year on top, then numbers, texts and the
 * empty value. If `isAscending` is false, texts come before numbers, and both are in descending order.
 */
export function sortValueList(
  items: readonly AutoFilterValueItem[],
  isAscending = true,
): readonly AutoFilterValueItem[] {
  const sign = isAscending ? 1 : -1
  const keyed = items.map(item => ({ item, number: item.val === '' ? NaN : Number(item.val) }))
  return keyed
    .sort((one, other) => {
      const [a, b] = [one.item, other.item]
      if (a.date && b.date) return b.date.year - a.date.year || one.number - other.number
      if (a.date || b.date) return a.date ? -1 : 1
      if (a.val === '' || b.val === '') return Number(a.val === '') - Number(b.val === '')
      const [isNumber, isOtherNumber] = [Number.isFinite(one.number), Number.isFinite(other.number)]
      if (isNumber && isOtherNumber) return sign * (one.number - other.number)
      if (isNumber !== isOtherNumber) return isNumber ? -sign : sign
      return sign * compareTexts(a.val, b.val)
    })
    .map(({ item }) => item)
}
