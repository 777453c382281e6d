import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { type CustomFilters, FilterOperator } from '../../model/filters/custom-filter'
import { FilterColumn } from '../../model/filters/filter-column'
import { PivotFilterType } from '../table/pivot-codes'
import type { PivotFilter } from '../table/pivot-table'

const { captionEqual, captionBetween, captionNotBetween } = PivotFilterType
const { valueEqual, valueBetween, dateEqual, dateBetween } = PivotFilterType

interface Conditions {
  readonly field: number
  /** Conditions as offered in the filter menu. */
  readonly custom: CustomFilters
  readonly isDate: boolean
  /** Data field whose values are compared. Undefined if labels are filtered. */
  readonly dataField: number | undefined
}

/**
 * Returns a filter with the given conditions. A pivot filter stores them like the first column of a filter on cells.
 */
export const filterWith = (column: Partial<FilterColumn>): AutoFilterModel =>
  new AutoFilterModel({
    ref: new CellRectangle(0, 0),
    filterColumns: [Object.assign(new FilterColumn({ colId: 0 }), column)],
  })

/** Fills a pivot filter from up to two conditions. If no filter type matches the pair, the type doesn't change. */
export function fillFromCustomFilter(filter: PivotFilter, { field, custom, isDate, dataField }: Conditions): void {
  const isByValues = dataField !== undefined
  const [equal, between] = isByValues
    ? [valueEqual, valueBetween]
    : isDate
      ? [dateEqual, dateBetween]
      : [captionEqual, captionBetween]
  filter.fld = field
  filter.iMeasureFld = dataField
  const { customFilters: conditions = [], and = false } = custom
  const operators = conditions.map(({ operator = FilterOperator.equal }) => operator)
  const type = typeOf(operators, and, equal, between)
  if (type !== undefined) filter.type = type
  if (!isByValues && !isDate && filter.type !== PivotFilterType.unknown) {
    filter.stringValue1 = conditions[0]?.val ?? ''
    filter.stringValue2 = conditions[1]?.val
  }
  const stored = custom.toStored(isByValues ? 'number' : isDate ? 'date' : 'text')
  if (conditions.length === 1) stored.and = false
  filter.autoFilter = filterWith({ customFilters: stored })
}

const notBetween = captionNotBetween - captionBetween

function typeOf(
  operators: readonly FilterOperator[],
  isAnd: boolean,
  equal: number,
  between: number,
): PivotFilterType | undefined {
  const { greaterThan, greaterThanOrEqual, lessThan, lessThanOrEqual } = FilterOperator
  const [first, second] = operators
  const code =
    second === undefined
      ? equal + (first ?? 0)
      : first === greaterThanOrEqual && second === lessThanOrEqual && isAnd
        ? between
        : first === lessThan && second === greaterThan && !isAnd
          ? between + notBetween
          : undefined
  return Object.values(PivotFilterType).find(type => type === code)
}
