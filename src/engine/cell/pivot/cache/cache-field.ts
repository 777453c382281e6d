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
import { PivotCacheRecordStore } from './record-store'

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

/** A list of values that nobody changes any more. */
const heldItems = new HeldValue<PivotCacheRecordStore>((a, b) => a.isEqual(b))

/** The bounds and the width of groups. */
export class RangeGrouping extends record({
  autoStart: bool.default(true),
  autoEnd: bool.default(true),
  groupBy: enumeration(GroupBy).default(GroupBy.range),
  startNum: double,
  endNum: double,
  startDate: moment,
  endDate: moment,
  groupInterval: double.default(1),
  kept: keptMarkup,
}) {}

/** The values of a field are put together: by ranges, or each by itself. */
export class FieldGroup extends record({
  /** The next field that is made from the same one. */
  par: uint32,
  /** Whose values these are; the field itself, for one with ranges. */
  base: uint32,
  rangePr: nested(RangeGrouping),
  /** For each item of the base field the place of its group. */
  discretePr: list(uint32),
  groupItems: heldItems,
  kept: keptMarkup,
}) {}

/** The distinct values of a field, and what kinds of them its records have. */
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
  kept: keptMarkup,
}) {}

/** What its values are, blanks aside: with texts, truth values or errors among them they are texts. */
export type FieldKind = 'numbers' | 'dates' | 'texts'

/** A column of the source, or a field that was made from others: a group, or a formula. */
export class PivotCacheField extends record({
  name: string,
  caption: string,
  propertyName: string,
  serverField: bool.default(false),
  uniqueList: bool.default(true),
  /** The code of its number format. */
  numFmt: string,
  formula: string,
  sqlType: int32.default(0),
  hierarchy: int32.default(0),
  level: uint32.default(0),
  /** False for fields that the source doesn't have: the records have no column for them. */
  databaseField: bool.default(true),
  mappingCount: uint32,
  memberPropertyField: bool.default(false),
  sharedItems: nested(SharedItems),
  fieldGroup: nested(FieldGroup),
  kept: keptMarkup,
}) {
  get kind(): FieldKind {
    const { containsDate, containsNumber, containsString, containsNonDate, containsMixedTypes } = this.sharedItems ?? {}
    if (!this.sharedItems || containsMixedTypes) return 'texts'
    if (containsDate && !containsNonDate) return 'dates'
    return containsNumber && !containsString ? 'numbers' : 'texts'
  }

  /** What pivot tables list of the field: its groups, or else its distinct values. */
  get items(): PivotCacheRecordStore | undefined {
    return this.fieldGroup?.groupItems ?? this.sharedItems?.items
  }

  get rangeGrouping(): Readonly<RangeGrouping> | undefined {
    return this.fieldGroup?.rangePr
  }
}
