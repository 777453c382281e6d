import {
  bool,
  double,
  enumeration,
  int32,
  list,
  nested,
  record,
  string,
  uint32,
} from '../../../common/base/records/records'
import { HeldValue, keptMarkup, moment } from '../table/own-kinds'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

export const GroupBy = {
  range: 0,
  seconds: 1,
  minutes: 2,
  hours: 3,
  days: 4,
  months: 5,
  quarters: 6,
  years: 7,
} as const
export type GroupBy = (typeof GroupBy)[keyof typeof GroupBy]

/** Field type for a list of values that is never changed, only replaced. */
const heldItems = new HeldValue<PivotCacheRecordStore>((a, b) => a.isEqual(b))

/** Settings for grouping values into ranges: the bounds and the width of the groups. */
export class RangeGrouping extends record({
  autoStart: bool.default(true),
  autoEnd: bool.default(true),
  groupBy: enumeration(GroupBy).default(GroupBy.range),
  startNum: double,
  endNum: double,
  startDate: moment,
  endDate: moment,
  groupInterval: double.default(1),
  keptMarkup,
}) {}

/** Groups of the values of a field. They are either ranges, or each value is assigned to a group. */
export class FieldGroup extends record({
  /** Index of the next field that groups the same base field. */
  par: uint32,
  /** Index of the field whose values are grouped. For ranges, this can be the field itself. */
  base: uint32,
  rangePr: nested(RangeGrouping),
  /** Index of the group for each item of the base field. */
  discretePr: list(uint32),
  groupItems: heldItems,
  keptMarkup,
}) {}

/** The distinct values of a field, and which types of values its records contain. */
export class SharedItems extends record({
  containsSemiMixedTypes: bool.default(true),
  containsNonDate: bool.default(true),
  containsDate: bool.default(false),
  containsString: bool.default(true),
  containsBlank: bool.default(false),
  containsMixedTypes: bool.default(false),
  containsNumber: bool.default(false),
  containsInteger: bool.default(false),
  minValue: double,
  maxValue: double,
  minDate: moment,
  maxDate: moment,
  longText: bool.default(false),
  items: heldItems,
  keptMarkup,
}) {}

/** Type of the values, ignoring blanks. Values that include texts, booleans or errors are treated as texts. */
export type FieldKind = 'numbers' | 'dates' | 'texts'

/** Returns the type of the listed values, because files can lack the attributes that tell it. */
function kindOfItems(items: PivotCacheRecordStore | undefined): FieldKind {
  let known: PivotValueType | undefined
  for (let index = 0; index < (items?.size ?? 0); index++) {
    const { type, attributes } = items!.get(index)
    if (type === PivotValueType.Missing || attributes?.f) continue
    if (type !== PivotValueType.Date && type !== PivotValueType.Number) return 'texts'
    if (type !== (known ??= type)) return 'texts'
  }
  return known === undefined ? 'texts' : known === PivotValueType.Date ? 'dates' : 'numbers'
}

/** A column of the source, or a field that is derived from others: a grouping or a formula. */
export class PivotCacheField extends record({
  name: string,
  caption: string,
  propertyName: string,
  serverField: bool.default(false),
  uniqueList: bool.default(true),
  /** Code of the number format. */
  numFmt: string,
  formula: string,
  sqlType: int32.default(0),
  hierarchy: int32.default(0),
  level: uint32.default(0),
  /** Whether the source has this field. Otherwise the records have no column for it. */
  databaseField: bool.default(true),
  mappingCount: uint32,
  memberPropertyField: bool.default(false),
  sharedItems: nested(SharedItems),
  fieldGroup: nested(FieldGroup),
  keptMarkup,
}) {
  get kind(): FieldKind {
    if (!this.sharedItems) return 'texts'
    const { containsDate, containsNumber, containsString, containsNonDate, containsMixedTypes, items } =
      this.sharedItems
    if (!containsMixedTypes && containsDate && !containsNonDate) return 'dates'
    if (!containsMixedTypes && containsNumber && !containsString) return 'numbers'
    return kindOfItems(items)
  }

  /** Items of the field that pivot tables list: its groups, or its distinct values if it has no groups. */
  get items(): PivotCacheRecordStore | undefined {
    return this.fieldGroup?.groupItems ?? this.sharedItems?.items
  }

  get rangeGrouping(): Readonly<RangeGrouping> | undefined {
    return this.fieldGroup?.rangePr
  }
}
