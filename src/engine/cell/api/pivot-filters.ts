/** Reads the conditions of filters on the fields of pivot tables. */
import { GeneralFormatter } from '../format/numbers/general-format'
import { CustomFilter, CustomFilters, FilterOperator } from '../model/filters/custom-filter'
import { PivotFilterType } from '../pivot/table/pivot-codes'
import { reportApiError } from './script-change'
import { asText } from './script-values'

/**
 * The "equal", "between" and "not between" types of each family. A family begins with the first one, continues in the
 * order of `FilterOperator` and ends with the other two, which take two values.
 */
const families = {
  caption: [PivotFilterType.captionEqual, PivotFilterType.captionBetween, PivotFilterType.captionNotBetween],
  date: [PivotFilterType.dateEqual, PivotFilterType.dateBetween, PivotFilterType.dateNotBetween],
  value: [PivotFilterType.valueEqual, PivotFilterType.valueBetween, PivotFilterType.valueNotBetween],
} as const

export type FilterFamily = keyof typeof families

interface Conditions {
  readonly custom: CustomFilters
  readonly isDate: boolean
}

const isMissing = (value: unknown): boolean => value === undefined || value === null

/** Returns a condition. Its value is written as the user would type it. */
function condition(operator: FilterOperator, value: unknown): CustomFilter {
  return new CustomFilter({
    operator,
    val: typeof value === 'number' ? GeneralFormatter.formatExactly(value) : asText(value),
  })
}

/**
 * Returns the conditions of a filter with a name such as "xlCaptionBeginsWith". Returns undefined for other names, and
 * if a value is missing.
 */
export function readConditions(
  name: unknown,
  allowed: readonly FilterFamily[],
  value1: unknown,
  value2: unknown,
): Conditions | undefined {
  const type =
    typeof name === 'string' ? Object.entries(PivotFilterType).find(([each]) => nameOf(each) === name)?.[1] : undefined
  const family = allowed.find(each => {
    const [first, , last] = families[each]
    return type !== undefined && type >= first && type <= last
  })
  if (type === undefined || !family) return undefined
  const [first, between, notBetween] = families[family]
  const isDate = family === 'date'
  const { equal, greaterThan, greaterThanOrEqual, lessThan, lessThanOrEqual } = FilterOperator
  if (type === between || type === notBetween) {
    if (isMissing(value1)) return refuse(`Filter type "${String(name)}" requires a value1 parameter.`)
    if (isMissing(value2)) return refuse(`Filter type "${String(name)}" requires both value1 and value2 parameters.`)
    const operators =
      type === between ? ([greaterThanOrEqual, lessThanOrEqual] as const) : ([lessThan, greaterThan] as const)
    const customFilters = [condition(operators[0], value1), condition(operators[1], value2)]
    return { custom: new CustomFilters({ and: type === between, customFilters }), isDate }
  }
  if (isMissing(value1)) return refuse('Label filter requires value1 parameter.')
  const operator = Object.values(FilterOperator).find(each => each === type - first) ?? equal
  const second = isMissing(value2) ? [] : [condition(equal, value2)]
  return { custom: new CustomFilters({ and: true, customFilters: [condition(operator, value1), ...second] }), isDate }
}

const nameOf = (type: string): string => `xl${type[0]!.toUpperCase()}${type.slice(1)}`

function refuse(message: string): undefined {
  reportApiError(message)
  return undefined
}
