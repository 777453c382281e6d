/** Codes for the settings of pivot tables. They have the same names as in files. */
import { translate } from '../../../common/base/translate'

/** Represents the data fields in the lists of row and column fields, where they form one more level of labels. */
export const valuesField = -2
/** Represents the data fields in references of pivot areas. */
export const valuesFieldOfAreas = 4_294_967_294

export const PivotAxis = { axisRow: 0, axisCol: 1, axisPage: 2, axisValues: 3 } as const
export type PivotAxis = (typeof PivotAxis)[keyof typeof PivotAxis]

/** Type of an item, a line of labels or a subtotal. */
export const DataConsolidateFunction = {
  data: 0,
  default: 1,
  sum: 2,
  countA: 3,
  avg: 4,
  max: 5,
  min: 6,
  product: 7,
  count: 8,
  stdDev: 9,
  stdDevP: 10,
  var: 11,
  varP: 12,
  grand: 13,
  blank: 14,
} as const
export type DataConsolidateFunction = (typeof DataConsolidateFunction)[keyof typeof DataConsolidateFunction]

const { sum, countA, avg, max, min, product, count, stdDev, stdDevP, var: variance, varP } = DataConsolidateFunction

/** Subtotal functions by the names of their flags, in the order that is used everywhere. */
export const subtotalFlags = {
  sumSubtotal: sum,
  countASubtotal: countA,
  avgSubtotal: avg,
  maxSubtotal: max,
  minSubtotal: min,
  productSubtotal: product,
  countSubtotal: count,
  stdDevSubtotal: stdDev,
  stdDevPSubtotal: stdDevP,
  varSubtotal: variance,
  varPSubtotal: varP,
} as const

/** Captions by `DataConsolidateFunction`. */
const subtotalCaptions = [
  'Data',
  'Total',
  'Sum',
  'Count',
  'Average',
  'Max',
  'Min',
  'Product',
  'Count',
  'StdDev',
  'StdDevp',
  'Var',
  'Varp',
  'Total',
  'Blank',
]

/**
 * Returns the word for a type of total, such as "Average". Labels show it next to the name of the item or data field.
 */
export function subtotalCaption(type: DataConsolidateFunction): string {
  return translate(subtotalCaptions[type] ?? '')
}

/** Function by which a data field aggregates its values. */
export const DataFieldFunction = {
  average: 1,
  countNums: 2,
  count: 3,
  max: 4,
  min: 5,
  product: 6,
  stdDev: 7,
  stdDevp: 8,
  sum: 9,
  var: 10,
  varp: 11,
} as const
export type DataFieldFunction = (typeof DataFieldFunction)[keyof typeof DataFieldFunction]

/** Captions by `DataFieldFunction`. */
const functionCaptions = [
  '',
  'Average',
  'Count',
  'Count',
  'Max',
  'Min',
  'Product',
  'StdDev',
  'StdDevp',
  'Sum',
  'Var',
  'Varp',
]

export function functionCaption(code: DataFieldFunction): string {
  return translate(functionCaptions[code] ?? '')
}

export const pivotCaptions = {
  all: (): string => translate('(All)'),
  multiple: (): string => translate('(Multiple Items)'),
  blank: (): string => translate('(blank)'),
}

/**
 * Form in which a data field shows its values, such as differences or percentages. Files store the values from
 * `percentOfParent` on in an extension.
 */
export const ShowDataAs = {
  normal: 0,
  difference: 1,
  percent: 2,
  percentDiff: 3,
  runTotal: 4,
  percentOfRow: 5,
  percentOfCol: 6,
  percentOfTotal: 7,
  index: 8,
  percentOfParent: 9,
  percentOfParentRow: 10,
  percentOfParentCol: 11,
  percentOfRunningTotal: 12,
  rankDescending: 13,
  rankAscending: 14,
} as const
export type ShowDataAs = (typeof ShowDataAs)[keyof typeof ShowDataAs]

const { difference, percent, percentDiff, runTotal, percentOfRunningTotal, rankDescending, rankAscending } = ShowDataAs
const itemModes: ReadonlySet<ShowDataAs> = new Set([difference, percent, percentDiff])
const fieldModes: ReadonlySet<ShowDataAs> = new Set([
  ...itemModes,
  ShowDataAs.percentOfParent,
  runTotal,
  percentOfRunningTotal,
  rankDescending,
  rankAscending,
])

/** Whether values are compared with an item of the base field. */
export const usesBaseItem = (mode: ShowDataAs): boolean => itemModes.has(mode)
export const usesBaseField = (mode: ShowDataAs): boolean => fieldModes.has(mode)

/** Special base items that mean the previous or next item. */
export const BaseItem = { previous: 1_048_828, next: 1_048_829 } as const

export const PivotSortType = { manual: 0, ascending: 1, descending: 2 } as const
export type PivotSortType = (typeof PivotSortType)[keyof typeof PivotSortType]

/** Part of a pivot table that an area describes. */
export const PivotAreaType = {
  none: 0,
  normal: 1,
  data: 2,
  all: 3,
  origin: 4,
  button: 5,
  topEnd: 6,
  topRight: 7,
} as const
export type PivotAreaType = (typeof PivotAreaType)[keyof typeof PivotAreaType]

export const PivotFormatAction = { blank: 0, formatting: 1, drill: 2, formula: 3 } as const
export const PivotRuleScope = { selection: 0, data: 1, field: 2 } as const
export const PivotRuleType = { none: 0, all: 1, row: 2, column: 3 } as const
export const AllocationMethod = {
  equalAllocation: 0,
  equalIncrement: 1,
  weightedAllocation: 2,
  weightedIncrement: 3,
} as const

/**
 * Type of a pivot filter. In each of the groups for captions, values and dates, the conditions have the order of
 * `FilterOperator`, beginning with `equal`. "Between" and "not between" follow them.
 */
export const PivotFilterType = {
  unknown: 0,
  count: 1,
  percent: 2,
  sum: 3,
  captionEqual: 10,
  captionGreaterThan: 11,
  captionGreaterThanOrEqual: 12,
  captionLessThan: 13,
  captionLessThanOrEqual: 14,
  captionNotEqual: 15,
  captionBeginsWith: 16,
  captionNotBeginsWith: 17,
  captionEndsWith: 18,
  captionNotEndsWith: 19,
  captionContains: 20,
  captionNotContains: 21,
  captionBetween: 22,
  captionNotBetween: 23,
  valueEqual: 30,
  valueGreaterThan: 31,
  valueGreaterThanOrEqual: 32,
  valueLessThan: 33,
  valueLessThanOrEqual: 34,
  valueNotEqual: 35,
  valueBetween: 36,
  valueNotBetween: 37,
  dateEqual: 40,
  dateNewerThan: 41,
  dateNewerThanOrEqual: 42,
  dateOlderThan: 43,
  dateOlderThanOrEqual: 44,
  dateNotEqual: 45,
  dateBetween: 46,
  dateNotBetween: 47,
  tomorrow: 50,
  today: 51,
  yesterday: 52,
  nextWeek: 53,
  thisWeek: 54,
  lastWeek: 55,
  nextMonth: 56,
  thisMonth: 57,
  lastMonth: 58,
  nextQuarter: 59,
  thisQuarter: 60,
  lastQuarter: 61,
  nextYear: 62,
  thisYear: 63,
  lastYear: 64,
  yearToDate: 65,
  Q1: 66,
  Q2: 67,
  Q3: 68,
  Q4: 69,
  M1: 70,
  M2: 71,
  M3: 72,
  M4: 73,
  M5: 74,
  M6: 75,
  M7: 76,
  M8: 77,
  M9: 78,
  M10: 79,
  M11: 80,
  M12: 81,
} as const
export type PivotFilterType = (typeof PivotFilterType)[keyof typeof PivotFilterType]
