/** What the menu of a filter shows, and sends back. */
import type { CellColor } from '../../format/cell-colors'
import type { FilterSettings } from './filter-column'
import type { DateTimeGrouping } from './date-group'
import type { SortState } from './sort-state'
import { ValueFilter } from './value-filter'

/** The period that a date of the list stands for: its year, month and day and, where the list shows times, those. */
export interface DateEntry {
  readonly year: number
  /** From 1. */
  readonly month: number
  readonly day: number
  readonly hour: number
  readonly minute: number
  readonly second: number
  readonly dateTimeGrouping: DateTimeGrouping
}

/** One of the texts that the cells of a column show. */
export interface AutoFilterValueItem {
  /** The value without its number format. */
  readonly val: string
  /** As cells show it; empty for empty cells. */
  readonly text: string
  /** It is ticked: its rows show. */
  readonly visible: boolean
  readonly date?: DateEntry
  /** Of a date that other cells have as a text: these say the same, so they show and hide with it. */
  readonly isAlsoText?: boolean
  /** Only of slicers: the filters of other columns leave out all of its rows. */
  readonly hasNoData?: boolean
}

/** That of most cells. It decides which conditions are offered. */
export type ColumnKind = 'text' | 'number' | 'date'

export interface AutoFilterDialogOptions {
  /** Of the button. */
  readonly cellId: string
  readonly values: readonly AutoFilterValueItem[]
  /** What filters the column. Without one, or with one of values, the ticked values count. */
  readonly filter: FilterSettings['filter'] | ValueFilter
  readonly sortState: Readonly<SortState> | undefined
  /** Of the table; undefined for the sheet's own filter. */
  readonly displayName: string | undefined
  readonly columnKind: ColumnKind
  /** What the header cell says. */
  readonly columnName: string
  /** The colour that was sorted to the top. */
  readonly sortColor: Readonly<CellColor> | undefined
  /** Those that the cells have, undefined among them for cells without one. Empty when all have the same. */
  readonly fillColors: readonly (Readonly<CellColor> | undefined)[]
  readonly fontColors: readonly (Readonly<CellColor> | undefined)[]
  /** False takes the button away. */
  readonly showButton: boolean
  /** Undefined outside of pivot tables. */
  readonly pivot: PivotFilterOptions | undefined
}

/** For a field of a pivot table: it can be sorted and filtered by its labels, or by what these come to. */
export interface PivotFilterOptions {
  readonly field: number
  /** Of the field, then of each data field. `sortBy` and `filterBy` are places among them. */
  readonly names: readonly string[]
  readonly sortBy: number
  readonly filterBy: number
  /** It stands above the table. */
  readonly isPageField: boolean
  /** Such a field shows several items at once. */
  readonly isMultiple: boolean
  /** What the number of a filter for the largest or smallest says. */
  readonly topKind: 'count' | 'percent' | 'sum'
}

/** What an applied menu says about its column. */
export function settingsOf({ values, filter, showButton, columnKind }: AutoFilterDialogOptions): FilterSettings {
  if (filter && !(filter instanceof ValueFilter)) return { filter, showButton, columnKind }
  const offered = values.flatMap(({ text, val, visible: isShown, date, isAlsoText }) => [
    { text, isShown, ...(date && { date: { serial: Number(val), grouping: date.dateTimeGrouping } }) },
    ...(isAlsoText ? [{ text, isShown }] : []),
  ])
  return { values: offered, showButton }
}

/** Dates first, the latest year on top; then numbers, texts, and the empty value. */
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
      return a.val === b.val ? 0 : a.val < b.val ? -sign : sign
    })
    .map(({ item }) => item)
}
