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
  /** The table's cells, without the page fields. */
  ref: rectangle,
  /** Counted from the first row, and the first column, of `ref`. */
  firstHeaderRow: uint32,
  firstDataRow: uint32,
  firstDataCol: uint32,
  /** How many rows and columns of page fields there are. */
  rowPageCount: uint32.default(0),
  colPageCount: uint32.default(0),
  kept: keptMarkup,
}) {}

/** A filter above the table. */
export class PivotPageField extends record({
  fld: int32,
  /** The only item that counts; unset for all that are not hidden. */
  item: uint32,
  hier: int32,
  name: string,
  cap: string,
  kept: keptMarkup,
}) {}

export class PivotDataField extends record({
  name: string,
  fld: uint32,
  subtotal: enumeration(DataFieldFunction).default(DataFieldFunction.sum),
  showDataAs: enumeration(ShowDataAs).default(ShowDataAs.normal),
  /** Those of a file without them. New data fields have 0 for both. */
  baseField: int32.default(-1),
  baseItem: uint32.default(1_048_832),
  /** The code of its number format. */
  numFmt: string,
  kept: keptMarkup,
}) {}

/** A line of row labels, or a column of column labels. */
export class PivotRowItem extends record({
  t: enumeration(DataConsolidateFunction).default(DataConsolidateFunction.data),
  /** How many members are those of the line before. */
  r: uint32.default(0),
  /** The data field that the line shows. */
  i: uint32.default(0),
  /** The members from level `r` on: places of items, or of a data field. */
  x: list(uint32),
  kept: keptMarkup,
}) {}

export class PivotFormat extends record({
  action: enumeration(PivotFormatAction).default(PivotFormatAction.formatting),
  dxf: nested(CellFormat),
  pivotArea: nested(PivotArea),
  kept: keptMarkup,
}) {}

/** The areas of a conditional format; the rule itself stands on the sheet, under the same priority. */
export class PivotConditionalFormat extends record({
  scope: enumeration(PivotRuleScope).default(PivotRuleScope.selection),
  type: enumeration(PivotRuleType).default(PivotRuleType.none),
  priority: uint32,
  pivotAreas: list(nested(PivotArea)),
  kept: keptMarkup,
}) {}

/** A filter by labels, dates or values of a field. */
export class PivotFilter extends record({
  fld: uint32,
  mpFld: uint32,
  type: enumeration(PivotFilterType),
  evalOrder: int32.default(0),
  /** No two filters of a table have the same. */
  id: uint32,
  iMeasureHier: uint32,
  /** The data field that a filter by values looks at. */
  iMeasureFld: uint32,
  name: string,
  description: string,
  stringValue1: string,
  stringValue2: string,
  /** Its first column has the conditions. */
  autoFilter: nested(AutoFilterModel),
  kept: keptMarkup,
}) {}

export class PivotTableStyleInfo extends record({
  name: string,
  showRowHeaders: bool,
  showColHeaders: bool,
  showRowStripes: bool,
  showColStripes: bool,
  showLastColumn: bool,
  kept: keptMarkup,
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
  kept: keptMarkup,
}) {}

export class PivotTable extends record({
  name: string,
  /** The number of its cache as the file gives it; tables find theirs by `cache`. */
  cacheId: uint32,
  dataOnRows: bool.default(false),
  /** Of the values among the fields of their axis; unset for the last place. */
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
  /** After how many page fields another column of them begins, or with `pageOverThenDown` another row; 0: never. */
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
  /** One for each field of the cache. */
  pivotFields: list(nested(PivotField)),
  /** Places of fields; `valuesField` may stand in one of the two lists. */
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
  kept: keptMarkup,

  /** Under it changes name the table. It stays when the table is renamed or moved. */
  id: string,
  /** The id of its cache. */
  cache: string,
  /** Of a table that nobody has looked at closely: see `findPivotTable`. */
  late: new HeldValue<LateDefinition<PivotTable>>().aside,
}) {
  declare late: LateDefinition<PivotTable> | undefined
}
