import { bool, enumeration, list, nested, record, string } from '../../../common/base/records/records'

/** Those from 6 on are offered to the user; filters hold them as `equal` and `notEqual` with wildcards. */
export const FilterOperator = {
  equal: 0,
  greaterThan: 1,
  greaterThanOrEqual: 2,
  lessThan: 3,
  lessThanOrEqual: 4,
  notEqual: 5,
  beginsWith: 6,
  doesNotBeginWith: 7,
  endsWith: 8,
  doesNotEndWith: 9,
  contains: 10,
  doesNotContain: 11,
} as const
export type FilterOperator = (typeof FilterOperator)[keyof typeof FilterOperator]

export class CustomFilter extends record({
  operator: enumeration(FilterOperator).default(FilterOperator.equal),
  val: string,
}) {}

/** One condition, or two. */
export class CustomFilters extends record({
  /** Both have to hold; otherwise one is enough. */
  and: bool.default(false),
  customFilters: list(nested(CustomFilter)),
}) {}
