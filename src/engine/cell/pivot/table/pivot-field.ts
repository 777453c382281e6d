import { bool, enumeration, list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { keptMarkup } from './own-kinds'
import { PivotArea, subtotalFlagRows } from './pivot-area'
import { DataConsolidateFunction, PivotAxis, PivotSortType } from './pivot-codes'

/** A value in the list of a field, or one of its subtotals. */
export class PivotItem extends record({
  /** Name that the user has given to the item. */
  n: string,
  t: enumeration(DataConsolidateFunction).default(DataConsolidateFunction.data),
  /** Whether the item is hidden. */
  h: bool.default(false),
  s: bool.default(false),
  /** Whether the items of further fields are shown inside this one. */
  sd: bool.default(true),
  /** Whether the item is calculated by a formula. */
  f: bool.default(false),
  /** Whether the source no longer contains the value. */
  m: bool.default(false),
  c: bool.default(false),
  /** Index of the value among the items of the cache field. */
  x: uint32,
  d: bool.default(false),
  e: bool.default(true),
  keptMarkup,
}) {}

/** Values by which the labels of a field are sorted. */
export class AutoSortScope extends record({ pivotArea: nested(PivotArea), keptMarkup }) {}

export class PivotFieldExtension extends record({
  /** Whether outer labels are repeated in every row. */
  fillDownLabels: bool.default(false),
  keptMarkup,
}) {}

/** Settings with which a pivot table shows a field of its cache. */
export class PivotField extends record({
  name: string,
  axis: enumeration(PivotAxis),
  dataField: bool.default(false),
  subtotalCaption: string,
  showDropDowns: bool.default(true),
  hiddenLevel: bool.default(false),
  uniqueMemberProperty: string,
  compact: bool.default(true),
  allDrilled: bool.default(false),
  /** Code of the number format. */
  numFmt: string,
  outline: bool.default(true),
  subtotalTop: bool.default(true),
  dragToRow: bool.default(true),
  dragToCol: bool.default(true),
  multipleItemSelectionAllowed: bool.default(false),
  dragToPage: bool.default(true),
  dragToData: bool.default(true),
  dragOff: bool.default(true),
  showAll: bool.default(true),
  insertBlankRow: bool.default(false),
  serverField: bool.default(false),
  insertPageBreak: bool.default(false),
  autoShow: bool.default(false),
  topAutoShow: bool.default(true),
  hideNewItems: bool.default(false),
  measureFilter: bool.default(false),
  includeNewItemsInFilter: bool.default(false),
  itemPageCount: uint32.default(10),
  sortType: enumeration(PivotSortType).default(PivotSortType.manual),
  dataSourceSort: bool,
  nonAutoSortDefault: bool.default(false),
  rankBy: uint32,
  defaultSubtotal: bool.default(true),
  ...subtotalFlagRows,
  showPropCell: bool.default(false),
  showPropTip: bool.default(false),
  showPropAsCaption: bool.default(false),
  defaultAttributeDrillState: bool.default(false),
  items: list(nested(PivotItem)),
  autoSortScope: nested(AutoSortScope),
  extension: nested(PivotFieldExtension),
  keptMarkup,
}) {}
