/**
 * Filters the items of a pivot field: provides the options of its filter menu, and applies what the user selects there.
 */
import { generalCode } from '../../format/numbers/format-tokens'
import { numberFormatDateParts } from '../../format/numbers/serial-date'
import type { CellRectangle } from '../../model/cell-rectangle'
import { CustomFilters } from '../../model/filters/custom-filter'
import { DateTimeGrouping } from '../../model/filters/date-group'
import { DynamicFilter, DynamicFilterType } from '../../model/filters/dynamic-filter'
import type {
  AutoFilterDialogOptions,
  AutoFilterValueItem,
  DateEntry,
  PivotFilterOptions,
} from '../../model/filters/filter-dialog-values'
import { SortCondition, SortState } from '../../model/filters/sort-state'
import { TopFilter } from '../../model/filters/top-filter'
import { ValueFilter } from '../../model/filters/value-filter'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'
import { dataFieldOf } from '../layout/axis-items'
import { conditionsOf } from '../layout/record-filters'
import type { PivotDraft } from '../pivot-draft'
import { displayName } from '../table/data-fields'
import { textOfValue } from '../table/item-texts'
import { withDefaults } from '../table/own-kinds'
import { DataConsolidateFunction, PivotFilterType, PivotSortType } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'
import { PivotFilter } from '../table/pivot-table'
import { applyFieldSort } from './field-sort'
import { fillFromCustomFilter, filterWith } from './custom-pivot-filter'

/**
 * Items of these two types stand for values of the field. Items of other types are subtotals,
 * which the menu doesn't list and a filter doesn't hide.
 */
const { data, blank } = DataConsolidateFunction

type Source = Pick<PivotDraft, 'table' | 'cache'>

/**
 * Returns the items that the filter menu lists. `selected` is the position of the only item that a page field shows.
 */
export function filterValues(
  { table, cache }: Source,
  fieldIndex: number,
  selected: number | undefined,
): readonly AutoFilterValueItem[] {
  const cacheField = cache.cacheFields?.[fieldIndex]
  // The number format of the pivot field wins over that of the cache field, and the general format
  // is the last resort.
  const { items = [], numFmt = cacheField?.numFmt ?? generalCode } = table.pivotFields?.[fieldIndex] ?? {}
  // `x` is the position among the shared items of the cache, while `item` is the position in the
  // pivot field. They can differ, so they must not be exchanged: page fields store `item`, and the
  // menu values carry `x`.
  return items.flatMap(({ x, n, t, h }, item) => {
    if (t !== data && t !== blank) return []
    const value = x === undefined ? undefined : cacheField?.items?.get(x)
    // A caption given by the user replaces the original text. Blank items and items without a
    // cached value have an empty text.
    const text = t === blank || !value ? '' : (n ?? textOfValue(value, numFmt))
    const date = value && dateOf(value)
    // If a page item is selected, every other item counts as not visible, even though none of them
    // has the hidden flag.
    const visible = !h && (selected === undefined || selected === item)
    // `val` is the key by which `hideItems` and `filterPage` find the item again, so all three
    // must build it the same way, with an empty string for an item without `x`.
    return { val: String(x ?? ''), text, visible, ...(date && { date }) }
  })
}

/** Returns the date by which the menu groups an item. Undefined for other values, and for times without a date. */
function dateOf({ type, val }: Readonly<PivotCacheValue>): DateEntry | undefined {
  // Whole days of a serial date start at 1, so a value such as 0.5 is just a time, noon, and gets
  // no date.
  const parts = type === PivotValueType.Date && Number(val) >= 1 ? numberFormatDateParts(Number(val)) : undefined
  return parts && { ...parts, dateTimeGrouping: DateTimeGrouping.year }
}

/**
 * The result is a position in the items of the pivot field. It is undefined both when the field
 * isn't a page field and when its page shows all items.
 */
const pageItemOf = ({ table }: Source, fieldIndex: number): number | undefined =>
  table.pageFields?.find(({ fld }) => fld === fieldIndex)?.item

export const filterOfField = ({ table }: Source, fieldIndex: number): Readonly<PivotFilter> | undefined =>
  table.filters?.find(({ fld }) => fld === fieldIndex)

/** Whether the field has a filter, hidden items or a selected page item. */
export function isFieldFiltered(source: Source, fieldIndex: number): boolean {
  const { items = [] } = source.table.pivotFields?.[fieldIndex] ?? {}
  return (
    pageItemOf(source, fieldIndex) !== undefined ||
    filterOfField(source, fieldIndex) !== undefined ||
    items.some(({ h }) => h)
  )
}

/**
 * Types that aren't listed here, including no filter at all, are offered as "count".
 */
const topKinds = new Map<PivotFilterType | undefined, PivotFilterOptions['topKind']>([
  [PivotFilterType.percent, 'percent'],
  [PivotFilterType.sum, 'sum'],
])

/** Returns the options of the filter menu that opens at the cell, or undefined if there is no such field. */
export function getFieldFilterSettings(
  source: Source,
  fieldIndex: number,
  cell: CellRectangle,
): AutoFilterDialogOptions | undefined {
  const { table, cache } = source
  const field = table.pivotFields?.[fieldIndex]
  const cacheField = cache.cacheFields?.[fieldIndex]
  if (!field || !cacheField) return undefined
  const { pageFields = [], dataFields = [] } = table
  const isPageField = pageFields.some(({ fld }) => fld === fieldIndex)
  const isMultiple = field.multipleItemSelectionAllowed === true
  const filter = filterOfField(source, fieldIndex)
  // Grouped dates are listed as texts such as years, so they get the filter conditions for texts.
  const isDate = cacheField.kind === 'dates' && !cacheField.fieldGroup
  // When several items may be selected, the hidden flags decide what is visible and a page item is
  // ignored.
  const listed = filterValues(source, fieldIndex, isMultiple ? undefined : pageItemOf(source, fieldIndex))
  // No record has a calculated item, so the table would be empty if it showed only this item.
  const values = isPageField ? listed.filter(({ val }) => !cacheField.items?.get(Number(val)).attributes?.f) : listed
  // The data field that the sort order refers to, counted from 0, or undefined if the field is
  // sorted by its labels.
  const sortedBy = dataFieldOf(field)
  const sort = field.sortType ?? PivotSortType.manual
  // Without a stored filter, an empty `ValueFilter` tells the menu that some items are unticked.
  // `sortBy` and `filterBy` are positions in `names`, where 0 is the field itself, so data field 0
  // becomes 1. A filter by values compares numbers, so its conditions aren't offered as dates even
  // if the field contains dates.
  return {
    cellId: cell.toA1(),
    values,
    filter: filter
      ? offeredFilter(filter, isDate && filter.iMeasureFld === undefined)
      : values.every(({ visible }) => visible)
        ? undefined
        : new ValueFilter(),
    sortState: sort === PivotSortType.manual ? undefined : sortStateOf(cell, sort === PivotSortType.descending),
    displayName: undefined,
    columnKind: isDate ? 'date' : 'text',
    columnName: displayName(source, fieldIndex),
    sortColor: undefined,
    fillColors: [],
    fontColors: [],
    showButton: true,
    pivot: {
      field: fieldIndex,
      names: [displayName(source, fieldIndex), ...dataFields.map(({ name = '' }) => name)],
      sortBy: sortedBy === undefined ? 0 : sortedBy + 1,
      filterBy: filter?.iMeasureFld === undefined ? 0 : filter.iMeasureFld + 1,
      isPageField,
      isMultiple,
      topKind: topKinds.get(filter?.type) ?? 'count',
    },
  }
}

function sortStateOf(ref: CellRectangle, descending: boolean): Readonly<SortState> {
  return new SortState({ ref, sortConditions: [new SortCondition({ ref, descending })] })
}

function offeredFilter(filter: Readonly<PivotFilter>, isDate: boolean): AutoFilterDialogOptions['filter'] {
  const { customFilters, dynamicFilter, top10 } = conditionsOf(filter) ?? {}
  // The stored filter is read-only, so its conditions are converted in a copy. The copy turns them
  // from their stored form into the form that the menu displays.
  const custom = customFilters?.copy()
  if (custom) custom.customFilters = custom.customFilters?.map(each => each.toOffered({ isDate }))
  return custom?.share() ?? dynamicFilter ?? top10
}

/**
 * The field must exist. The array and the field are replaced by changed copies, so whoever holds
 * the previous objects doesn't see the change.
 */
function changeField({ table }: PivotDraft, fieldIndex: number, changes: Partial<PivotField>): void {
  const { pivotFields = [] } = table
  table.pivotFields = pivotFields.with(fieldIndex, Object.assign(pivotFields[fieldIndex]!.copy(), changes))
}

function choosePageItem({ table }: PivotDraft, fieldIndex: number, item: number | undefined): void {
  // Pages that already have this item keep their identity, so setting the same selection again
  // creates no new page objects.
  table.pageFields = table.pageFields?.map(page =>
    page.fld === fieldIndex && page.item !== item ? Object.assign(page.copy(), { item }) : page,
  )
}

/** Hides the items whose values aren't visible, and shows all others. If `values` is undefined, all items are shown. */
function hideItems(draft: PivotDraft, fieldIndex: number, values: readonly AutoFilterValueItem[] | undefined): void {
  // Without values the set is empty, which shows every item.
  const hidden = new Set(values?.filter(({ visible }) => !visible).map(({ val }) => val))
  const { items = [] } = draft.table.pivotFields![fieldIndex]!
  const next = items.map(item => {
    // Subtotals are never hidden, even though one without `x` would have the same empty key as a
    // blank item.
    const h = (item.t === data || item.t === blank) && hidden.has(String(item.x ?? ''))
    return item.h === h ? item : Object.assign(item.copy(), { h })
  })
  // The field is replaced only if at least one item has changed.
  if (next.some((item, i) => item !== items[i])) changeField(draft, fieldIndex, { items: next })
}

/** Removes the filter of a field and shows all of its items. */
export function clearFieldFilter(draft: PivotDraft, fieldIndex: number): void {
  const { table } = draft
  if (!table.pivotFields?.[fieldIndex]) return
  const remaining = table.filters?.filter(({ fld }) => fld !== fieldIndex)
  // An empty list is stored as undefined, so a table whose last filter is removed has no list at
  // all.
  table.filters = remaining?.length ? remaining : undefined
  choosePageItem(draft, fieldIndex, undefined)
  hideItems(draft, fieldIndex, undefined)
}

/** Removes the filters of all fields. */
export function clearFilters(draft: PivotDraft): void {
  // Clearing a field replaces `pivotFields` during the loop. This is harmless, because the loop
  // uses only the index and each call reads the current fields from the draft. Fields without a
  // filter are skipped.
  draft.table.pivotFields?.forEach((_, fieldIndex) => {
    if (isFieldFiltered(draft, fieldIndex)) clearFieldFilter(draft, fieldIndex)
  })
}

/** Applies the filter and the sort order that the user has selected in the menu. */
export function applyFieldFilter(draft: PivotDraft, fieldIndex: number, options: AutoFilterDialogOptions): void {
  const { values, filter, pivot, sortState } = options
  if (!pivot || !draft.table.pivotFields?.[fieldIndex]) return
  // No filter or a `ValueFilter` means that the ticked values decide. Other filters hold
  // conditions, and the ticks are then ignored.
  const isByValues = !filter || filter instanceof ValueFilter
  // A page field returns here, before the sort order is applied, since ticked values are stored
  // differently for it.
  if (pivot.isPageField && isByValues) return filterPage(draft, fieldIndex, values, pivot.isMultiple)
  const [order] = sortState?.sortConditions ?? []
  const sortType = !order ? PivotSortType.manual : order.descending ? PivotSortType.descending : PivotSortType.ascending
  // Converts the menu position back to a data field: 1 becomes 0, while 0 means sorting by labels
  // and becomes undefined.
  applyFieldSort(draft, fieldIndex, sortType, pivot.sortBy > 0 ? pivot.sortBy - 1 : undefined)
  // The old filter, page selection and hidden flags must go first. Otherwise they would keep
  // restricting the table together with the new filter.
  clearFieldFilter(draft, fieldIndex)
  if (isByValues) return hideItems(draft, fieldIndex, values)
  // If no pivot filter can express the options, nothing is added and the field stays unfiltered.
  const addedFilter = newFilter(draft, fieldIndex, options)
  if (addedFilter) draft.table.filters = [...(draft.table.filters ?? []), addedFilter]
}

function filterPage(
  draft: PivotDraft,
  fieldIndex: number,
  values: readonly AutoFilterValueItem[],
  isMultiple: boolean,
): void {
  const visible = values.filter(each => each.visible)
  const areAll = visible.length === values.length
  const [only] = visible
  const remaining = draft.table.filters?.filter(({ fld }) => fld !== fieldIndex)
  draft.table.filters = remaining?.length ? remaining : undefined
  // A single item is stored as the page selection only if other items exist and multiple selection
  // is off. If the only item of a field is ticked, that means "all" and is handled below.
  if (!isMultiple && visible.length === 1 && !areAll) {
    const { items = [] } = draft.table.pivotFields![fieldIndex]!
    const item = items.findIndex(({ x, t }) => t === data && String(x ?? '') === only!.val)
    // If the ticked value has no matching data item, the page shows all items.
    choosePageItem(draft, fieldIndex, item < 0 ? undefined : item)
    changeField(draft, fieldIndex, { multipleItemSelectionAllowed: false })
    // Hidden flags from an earlier multiple selection are removed, so that the page item alone
    // decides what is shown.
    return hideItems(draft, fieldIndex, undefined)
  }
  choosePageItem(draft, fieldIndex, undefined)
  // Ticking some but not all items turns multiple selection on by itself. For example, 2 of 5
  // ticked items set it, while 5 of 5 leave it as the user chose.
  changeField(draft, fieldIndex, { multipleItemSelectionAllowed: isMultiple || (visible.length > 1 && !areAll) })
  // With nothing ticked all items are shown, because hiding every item would leave the table
  // empty.
  hideItems(draft, fieldIndex, visible.length > 0 ? values : undefined)
}

function emptyFilter({ table: { filters = [] } }: PivotDraft, fieldIndex: number): PivotFilter {
  // Takes the number after the highest id in use: ids 1 and 4 give 5, and a table without filters
  // starts at 1.
  const id = Math.max(0, ...filters.map(each => each.id ?? 0)) + 1
  // The type is only a starting value. The callers set the real one when they fill in the
  // conditions.
  return withDefaults(PivotFilter, { fld: fieldIndex, id, evalOrder: -1, type: PivotFilterType.unknown })
}

/** Replaces all filters of the field by the given conditions. */
export function filterByConditions(
  draft: PivotDraft,
  fieldIndex: number,
  custom: CustomFilters,
  { isDate = false, dataField }: { readonly isDate?: boolean; readonly dataField?: number | undefined },
): void {
  clearFieldFilter(draft, fieldIndex)
  const addedFilter = emptyFilter(draft, fieldIndex)
  fillFromCustomFilter(addedFilter, { field: fieldIndex, custom, isDate, dataField })
  draft.table.filters = [...(draft.table.filters ?? []), addedFilter]
}

/** Returns a filter for the selected options, or undefined if pivot tables can't filter by them. */
function newFilter(draft: PivotDraft, fieldIndex: number, options: AutoFilterDialogOptions): PivotFilter | undefined {
  const { filter, pivot, columnKind } = options
  const { dataFields = [] } = draft.table
  const addedFilter = emptyFilter(draft, fieldIndex)
  // `filterBy` counts from 1, with 0 for the labels. A position beyond the existing data fields is
  // treated like labels: with two data fields, 3 gives undefined.
  const measured = pivot!.filterBy > 0 && dataFields[pivot!.filterBy - 1] ? pivot!.filterBy - 1 : undefined
  if (filter instanceof CustomFilters) {
    const isDate = measured === undefined && columnKind === 'date'
    fillFromCustomFilter(addedFilter, { field: fieldIndex, custom: filter, isDate, dataField: measured })
    return addedFilter
  }
  if (filter instanceof DynamicFilter) {
    // The two enumerations are matched by the names of their members, not by their numbers. A kind
    // of dynamic filter without a namesake among the pivot filter types gives no filter.
    const name = Object.entries(DynamicFilterType).find(([, type]) => type === filter.type)?.[0]
    const type = Object.entries(PivotFilterType).find(([each]) => each === name)?.[1]
    return type === undefined
      ? undefined
      : Object.assign(addedFilter, { type, autoFilter: filterWith({ dynamicFilter: filter }) })
  }
  // A top filter ranks items by a data field, so it can't be built when the labels are selected.
  if (!(filter instanceof TopFilter) || measured === undefined) return undefined
  const { count, percent, sum } = PivotFilterType
  // The percent flag of the filter takes precedence. `topKind` only decides between a sum and a
  // number of items.
  const type = filter.percent ? percent : pivot!.topKind === 'sum' ? sum : count
  return Object.assign(addedFilter, { type, iMeasureFld: measured, autoFilter: filterWith({ top10: filter }) })
}
