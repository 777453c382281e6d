/**
 * Filters the items of a pivot field: provides the options of its filter menu, and applies what the user selects there.
 */
import { generalCode } from '../../format/numbers/format-tokens'
import type { CellRectangle } from '../../model/cell-rectangle'
import { CustomFilters } from '../../model/filters/custom-filter'
import { DynamicFilter, DynamicFilterType } from '../../model/filters/dynamic-filter'
import type {
  AutoFilterDialogOptions,
  AutoFilterValueItem,
  PivotFilterOptions,
} from '../../model/filters/filter-dialog-values'
import { SortCondition, SortState } from '../../model/filters/sort-state'
import { TopFilter } from '../../model/filters/top-filter'
import { ValueFilter } from '../../model/filters/value-filter'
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

const { data, blank } = DataConsolidateFunction

type Source = Pick<PivotDraft, 'table' | 'cache'>

/**
 * Returns the items that the filter menu lists. `selected` is the position of the only item that a page field shows.
 */
export function filterValues(
  { table, cache }: Source,
  place: number,
  selected: number | undefined,
): readonly AutoFilterValueItem[] {
  const cacheField = cache.cacheFields?.[place]
  const { items = [], numFmt = cacheField?.numFmt ?? generalCode } = table.pivotFields?.[place] ?? {}
  return items.flatMap(({ x, n, t, h }, item) => {
    if (t !== data && t !== blank) return []
    const value = x === undefined ? undefined : cacheField?.items?.get(x)
    const text = t === blank || !value ? '' : (n ?? textOfValue(value, numFmt))
    return { val: String(x ?? ''), text, visible: !h && (selected === undefined || selected === item) }
  })
}

const pageItemOf = ({ table }: Source, place: number): number | undefined =>
  table.pageFields?.find(({ fld }) => fld === place)?.item

export const filterOfField = ({ table }: Source, place: number): Readonly<PivotFilter> | undefined =>
  table.filters?.find(({ fld }) => fld === place)

/** Whether the field has a filter, hidden items or a selected page item. */
export function isFieldFiltered(source: Source, place: number): boolean {
  const { items = [] } = source.table.pivotFields?.[place] ?? {}
  return (
    pageItemOf(source, place) !== undefined || filterOfField(source, place) !== undefined || items.some(({ h }) => h)
  )
}

const topKinds = new Map<PivotFilterType | undefined, PivotFilterOptions['topKind']>([
  [PivotFilterType.percent, 'percent'],
  [PivotFilterType.sum, 'sum'],
])

/** Returns the options of the filter menu that opens at the cell, or undefined if there is no such field. */
export function getFieldFilterSettings(
  source: Source,
  place: number,
  cell: CellRectangle,
): AutoFilterDialogOptions | undefined {
  const { table, cache } = source
  const field = table.pivotFields?.[place]
  const cacheField = cache.cacheFields?.[place]
  if (!field || !cacheField) return undefined
  const { pageFields = [], dataFields = [] } = table
  const isPageField = pageFields.some(({ fld }) => fld === place)
  const isMultiple = field.multipleItemSelectionAllowed === true
  const filter = filterOfField(source, place)
  const isDate = cacheField.kind === 'dates' && !cacheField.fieldGroup
  const listed = filterValues(source, place, isMultiple ? undefined : pageItemOf(source, place))
  // No record has a calculated item, so the table would be empty if it showed only this item.
  const values = isPageField ? listed.filter(({ val }) => !cacheField.items?.get(Number(val)).attributes?.f) : listed
  const sortedBy = dataFieldOf(field)
  const sort = field.sortType ?? PivotSortType.manual
  return {
    cellId: cell.toA1(),
    values,
    filter: filter
      ? offeredFilter(filter, isDate)
      : values.every(({ visible }) => visible)
        ? undefined
        : new ValueFilter(),
    sortState: sort === PivotSortType.manual ? undefined : sortStateOf(cell, sort === PivotSortType.descending),
    displayName: undefined,
    columnKind: isDate ? 'date' : 'text',
    columnName: displayName(source, place),
    sortColor: undefined,
    fillColors: [],
    fontColors: [],
    showButton: true,
    pivot: {
      field: place,
      names: [displayName(source, place), ...dataFields.map(({ name = '' }) => name)],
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
  const custom = customFilters?.copy()
  if (custom) custom.customFilters = custom.customFilters?.map(each => each.toOffered({ isDate }))
  return custom?.share() ?? dynamicFilter ?? top10
}

function changeField({ table }: PivotDraft, place: number, changes: Partial<PivotField>): void {
  const { pivotFields = [] } = table
  table.pivotFields = pivotFields.with(place, Object.assign(pivotFields[place]!.copy(), changes))
}

function choosePageItem({ table }: PivotDraft, place: number, item: number | undefined): void {
  table.pageFields = table.pageFields?.map(page =>
    page.fld === place && page.item !== item ? Object.assign(page.copy(), { item }) : page,
  )
}

/** Hides the items whose values aren't visible, and shows all others. If `values` is undefined, all items are shown. */
function hideItems(draft: PivotDraft, place: number, values: readonly AutoFilterValueItem[] | undefined): void {
  const hidden = new Set(values?.filter(({ visible }) => !visible).map(({ val }) => val))
  const { items = [] } = draft.table.pivotFields![place]!
  const next = items.map(item => {
    const h = (item.t === data || item.t === blank) && hidden.has(String(item.x ?? ''))
    return item.h === h ? item : Object.assign(item.copy(), { h })
  })
  if (next.some((item, i) => item !== items[i])) changeField(draft, place, { items: next })
}

/** Removes the filter of a field and shows all of its items. */
export function clearFieldFilter(draft: PivotDraft, place: number): void {
  const { table } = draft
  if (!table.pivotFields?.[place]) return
  const left = table.filters?.filter(({ fld }) => fld !== place)
  table.filters = left?.length ? left : undefined
  choosePageItem(draft, place, undefined)
  hideItems(draft, place, undefined)
}

/** Removes the filters of all fields. */
export function clearFilters(draft: PivotDraft): void {
  draft.table.pivotFields?.forEach((_, place) => {
    if (isFieldFiltered(draft, place)) clearFieldFilter(draft, place)
  })
}

/** Applies the filter and the sort order that the user has selected in the menu. */
export function applyFieldFilter(draft: PivotDraft, place: number, options: AutoFilterDialogOptions): void {
  const { values, filter, pivot, sortState } = options
  if (!pivot || !draft.table.pivotFields?.[place]) return
  const isByValues = !filter || filter instanceof ValueFilter
  if (pivot.isPageField && isByValues) return filterPage(draft, place, values, pivot.isMultiple)
  const [order] = sortState?.sortConditions ?? []
  const sortType = !order ? PivotSortType.manual : order.descending ? PivotSortType.descending : PivotSortType.ascending
  applyFieldSort(draft, place, sortType, pivot.sortBy > 0 ? pivot.sortBy - 1 : undefined)
  clearFieldFilter(draft, place)
  if (isByValues) return hideItems(draft, place, values)
  const made = newFilter(draft, place, options)
  if (made) draft.table.filters = [...(draft.table.filters ?? []), made]
}

function filterPage(
  draft: PivotDraft,
  place: number,
  values: readonly AutoFilterValueItem[],
  isMultiple: boolean,
): void {
  const visible = values.filter(each => each.visible)
  const areAll = visible.length === values.length
  const [only] = visible
  const left = draft.table.filters?.filter(({ fld }) => fld !== place)
  draft.table.filters = left?.length ? left : undefined
  if (!isMultiple && visible.length === 1 && !areAll) {
    const { items = [] } = draft.table.pivotFields![place]!
    const item = items.findIndex(({ x, t }) => t === data && String(x ?? '') === only!.val)
    choosePageItem(draft, place, item < 0 ? undefined : item)
    changeField(draft, place, { multipleItemSelectionAllowed: false })
    return hideItems(draft, place, undefined)
  }
  choosePageItem(draft, place, undefined)
  changeField(draft, place, { multipleItemSelectionAllowed: isMultiple || (visible.length > 1 && !areAll) })
  hideItems(draft, place, visible.length > 0 ? values : undefined)
}

function emptyFilter({ table: { filters = [] } }: PivotDraft, place: number): PivotFilter {
  const id = Math.max(0, ...filters.map(each => each.id ?? 0)) + 1
  return withDefaults(PivotFilter, { fld: place, id, evalOrder: -1, type: PivotFilterType.unknown })
}

/** Replaces all filters of the field by the given conditions. */
export function filterByConditions(
  draft: PivotDraft,
  place: number,
  custom: CustomFilters,
  { isDate = false, dataField }: { readonly isDate?: boolean; readonly dataField?: number | undefined },
): void {
  clearFieldFilter(draft, place)
  const made = emptyFilter(draft, place)
  fillFromCustomFilter(made, { field: place, custom, isDate, dataField })
  draft.table.filters = [...(draft.table.filters ?? []), made]
}

/** Returns a filter for the selected options, or undefined if pivot tables can't filter by them. */
function newFilter(draft: PivotDraft, place: number, options: AutoFilterDialogOptions): PivotFilter | undefined {
  const { filter, pivot, columnKind } = options
  const { dataFields = [] } = draft.table
  const made = emptyFilter(draft, place)
  const measured = pivot!.filterBy > 0 && dataFields[pivot!.filterBy - 1] ? pivot!.filterBy - 1 : undefined
  if (filter instanceof CustomFilters) {
    const isDate = measured === undefined && columnKind === 'date'
    fillFromCustomFilter(made, { field: place, custom: filter, isDate, dataField: measured })
    return made
  }
  if (filter instanceof DynamicFilter) {
    const name = Object.entries(DynamicFilterType).find(([, type]) => type === filter.type)?.[0]
    const type = Object.entries(PivotFilterType).find(([each]) => each === name)?.[1]
    return type === undefined
      ? undefined
      : Object.assign(made, { type, autoFilter: filterWith({ dynamicFilter: filter }) })
  }
  if (!(filter instanceof TopFilter) || measured === undefined) return undefined
  const { count, percent, sum } = PivotFilterType
  const type = filter.percent ? percent : pivot!.topKind === 'sum' ? sum : count
  return Object.assign(made, { type, iMeasureFld: measured, autoFilter: filterWith({ top10: filter }) })
}
