import { bool, enumeration, list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { keptMarkup } from './own-kinds'
import { PivotAreaType, PivotAxis } from './pivot-codes'

/** Flags for subtotal functions, in the order that is used everywhere. */
export const subtotalFlagRows = {
  sumSubtotal: bool.default(false),
  countASubtotal: bool.default(false),
  avgSubtotal: bool.default(false),
  maxSubtotal: bool.default(false),
  minSubtotal: bool.default(false),
  productSubtotal: bool.default(false),
  countSubtotal: bool.default(false),
  stdDevSubtotal: bool.default(false),
  stdDevPSubtotal: bool.default(false),
  varSubtotal: bool.default(false),
  varPSubtotal: bool.default(false),
} as const

/** Items of one field. If `field` is `valuesFieldOfAreas`, they are data fields. */
export class PivotAreaReference extends record({
  field: uint32,
  selected: bool.default(true),
  byPosition: bool.default(false),
  relative: bool.default(false),
  defaultSubtotal: bool.default(false),
  ...subtotalFlagRows,
  x: list(uint32),
  keptMarkup,
}) {}

/** Describes cells of a pivot table by what they show, independent of their position. */
export class PivotArea extends record({
  /** Field whose caption or labels belong to the area. */
  field: uint32,
  type: enumeration(PivotAreaType).default(PivotAreaType.normal),
  dataOnly: bool.default(true),
  labelOnly: bool.default(false),
  grandRow: bool.default(false),
  grandCol: bool.default(false),
  cacheIndex: bool.default(false),
  outline: bool.default(true),
  /** Part of the area, as a range that is counted as if the area began in A1. */
  offset: string,
  collapsedLevelsAreSubtotals: bool.default(false),
  axis: enumeration(PivotAxis),
  fieldPosition: uint32,
  references: list(nested(PivotAreaReference)),
  keptMarkup,
}) {}
