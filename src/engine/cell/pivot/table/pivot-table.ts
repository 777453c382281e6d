import { bool, enumeration, int32, list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { CellFormat } from '../../format/cell-format'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { rectangle } from '../../model/rectangle-kinds'
import { HeldValue, keptMarkup, type LateDefinition } from './own-kinds'
import { PivotArea } from './pivot-area'
import {
  AllocationMethod,
  DataConsolidateFunction,
  DataFieldFunction,
  PivotFilterType,
  PivotFormatAction,
  PivotRuleScope,
  PivotRuleType,
  ShowDataAs,
} from './pivot-codes'
import { PivotField } from './pivot-field'

export class PivotLocation extends record({
  /** Cells of the pivot table, without its page fields. */
  ref: rectangle,
  /** First row of the column labels, counted from the first row of `ref`. */
  firstHeaderRow: uint32,
  /** First row with values, counted from the first row of `ref`. */
  firstDataRow: uint32,
  /** First column with values, counted from the first column of `ref`. */
  firstDataCol: uint32,
  /** Number of rows in which page fields are arranged. */
  rowPageCount: uint32.default(0),
  /** Number of columns in which page fields are arranged. */
  colPageCount: uint32.default(0),
  keptMarkup,
}) {}

/** A filter above the pivot table. */
export class PivotPageField extends record({
  fld: int32,
  /** Position of the only item whose records are included. Undefined if all visible items are included. */
  item: uint32,
  hier: int32,
  name: string,
  cap: string,
  keptMarkup,
}) {}

export class PivotDataField extends record({
  name: string,
  fld: uint32,
  subtotal: enumeration(DataFieldFunction).default(DataFieldFunction.sum),
  showDataAs: enumeration(ShowDataAs).default(ShowDataAs.normal),
  /** Field whose items the values are compared with. -1 if a file doesn't have it, and 0 for new data fields. */
  baseField: int32.default(-1),
  /**
   * Item that the values are compared with, or a value of `BaseItem`. 1048832 if a file doesn't have it, and 0 for new
   * data fields.
   */
  baseItem: uint32.default(1_048_832),
  /** Code of the number format. */
  numFmt: string,
  keptMarkup,
}) {}

/** A line of row labels, or a column of column labels. */
export class PivotRowItem extends record({
  t: enumeration(DataConsolidateFunction).default(DataConsolidateFunction.data),
  /** Number of outer members that are the same as in the previous line. */
  r: uint32.default(0),
  /** Data field that the line shows. */
  i: uint32.default(0),
  /** Members from level `r` on, as positions of items or of a data field. */
  x: list(uint32),
  keptMarkup,
}) {}

export class PivotFormat extends record({
  action: enumeration(PivotFormatAction).default(PivotFormatAction.formatting),
  dxf: nested(CellFormat),
  pivotArea: nested(PivotArea),
  keptMarkup,
}) {}

/** Areas of a conditional format. The rule itself is on the sheet and has the same priority. */
export class PivotConditionalFormat extends record({
  scope: enumeration(PivotRuleScope).default(PivotRuleScope.selection),
  type: enumeration(PivotRuleType).default(PivotRuleType.none),
  priority: uint32,
  pivotAreas: list(nested(PivotArea)),
  keptMarkup,
}) {}

/** A filter by the labels, dates or values of a field. */
export class PivotFilter extends record({
  fld: uint32,
  mpFld: uint32,
  type: enumeration(PivotFilterType),
  evalOrder: int32.default(0),
  /** Unique number of the filter within the pivot table. */
  id: uint32,
  iMeasureHier: uint32,
  /** Data field whose values are compared in a filter by values. */
  iMeasureFld: uint32,
  name: string,
  description: string,
  stringValue1: string,
  stringValue2: string,
  /** Conditions, which are in the first filter column. */
  autoFilter: nested(AutoFilterModel),
  keptMarkup,
}) {}

export class PivotTableStyleInfo extends record({
  name: string,
  showRowHeaders: bool,
  showColHeaders: bool,
  showRowStripes: bool,
  showColStripes: bool,
  showLastColumn: bool,
  keptMarkup,
}) {}

export class PivotTableExtension extends record({
  fillDownLabelsDefault: bool.default(false),
  visualTotalsForSets: bool.default(false),
  calculatedMembersInFilters: bool.default(false),
  altText: string,
  altTextSummary: string,
  enableEdit: bool.default(false),
  autoApply: bool.default(false),
  allocationMethod: enumeration(AllocationMethod).default(AllocationMethod.equalAllocation),
  weightExpression: string,
  hideValuesRow: bool.default(false),
  keptMarkup,
}) {}

export class PivotTable extends record({
  name: string,
  /** Number of the cache in the file. To find the cache, use `cache` instead. */
  cacheId: uint32,
  dataOnRows: bool.default(false),
  /** Position of the data fields among the fields of their axis. Undefined if they are last. */
  dataPosition: uint32,
  autoFormatId: uint32,
  applyNumberFormats: bool,
  applyBorderFormats: bool,
  applyFontFormats: bool,
  applyPatternFormats: bool,
  applyAlignmentFormats: bool,
  applyWidthHeightFormats: bool,
  dataCaption: string,
  grandTotalCaption: string,
  errorCaption: string,
  showError: bool.default(false),
  missingCaption: string,
  showMissing: bool.default(true),
  pageStyle: string,
  pivotTableStyle: string,
  vacatedStyle: string,
  tag: string,
  updatedVersion: uint32.default(0),
  minRefreshableVersion: uint32.default(0),
  asteriskTotals: bool.default(false),
  showItems: bool.default(true),
  editData: bool.default(false),
  disableFieldList: bool.default(false),
  showCalcMbrs: bool.default(true),
  visualTotals: bool.default(true),
  showMultipleLabel: bool.default(true),
  showDataDropDown: bool.default(true),
  showDrill: bool.default(true),
  printDrill: bool.default(false),
  showMemberPropertyTips: bool.default(true),
  showDataTips: bool.default(true),
  enableWizard: bool.default(true),
  enableDrill: bool.default(true),
  enableFieldProperties: bool.default(true),
  preserveFormatting: bool.default(true),
  useAutoFormatting: bool.default(false),
  /**
   * Number of page fields after which another column begins, or another row if `pageOverThenDown` is true. 0 for no
   * limit.
   */
  pageWrap: uint32.default(0),
  pageOverThenDown: bool.default(false),
  subtotalHiddenItems: bool.default(false),
  rowGrandTotals: bool.default(true),
  colGrandTotals: bool.default(true),
  fieldPrintTitles: bool.default(false),
  itemPrintTitles: bool.default(false),
  mergeItem: bool.default(false),
  showDropZones: bool.default(true),
  createdVersion: uint32.default(0),
  indent: uint32.default(1),
  showEmptyRow: bool.default(false),
  showEmptyCol: bool.default(false),
  showHeaders: bool.default(true),
  compact: bool.default(true),
  outline: bool.default(false),
  outlineData: bool.default(false),
  compactData: bool.default(true),
  published: bool.default(false),
  gridDropZones: bool.default(false),
  immersive: bool.default(true),
  multipleFieldFilters: bool.default(true),
  chartFormat: uint32.default(0),
  rowHeaderCaption: string,
  colHeaderCaption: string,
  fieldListSortAscending: bool.default(false),
  mdxSubqueries: bool.default(false),
  customListSort: bool.default(true),

  location: nested(PivotLocation),
  /** Settings of each field of the cache, in the same order. */
  pivotFields: list(nested(PivotField)),
  /** Positions of the row fields. Either this list or `colFields` can contain `valuesField`. */
  rowFields: list(int32),
  rowItems: list(nested(PivotRowItem)),
  colFields: list(int32),
  colItems: list(nested(PivotRowItem)),
  pageFields: list(nested(PivotPageField)),
  dataFields: list(nested(PivotDataField)),
  formats: list(nested(PivotFormat)),
  conditionalFormats: list(nested(PivotConditionalFormat)),
  pivotTableStyleInfo: nested(PivotTableStyleInfo),
  filters: list(nested(PivotFilter)),
  extension: nested(PivotTableExtension),
  keptMarkup,

  /** Id by which changes refer to the pivot table. It stays the same when the table is renamed or moved. */
  id: string,
  /** Id of the pivot cache. */
  cache: string,
  /** Definition whose XML is parsed only when it is needed: see `findPivotTable`. */
  late: new HeldValue<LateDefinition<PivotTable>>().aside,
}) {
  declare late: LateDefinition<PivotTable> | undefined
}
