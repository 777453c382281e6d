import { bool, enumeration, int32, list, nested, record, string } from '../../common/base/records/records'
import { SortState } from './filters/sort-state'

/** Handling of the cells around the data when a refresh changes the number of data cells. */
const GrowShrinkType = { insertClear: 0, insertDelete: 1, overwriteClear: 2 } as const
type GrowShrinkType = (typeof GrowShrinkType)[keyof typeof GrowShrinkType]

export class QueryTableField extends record({
  id: int32,
  name: string,
  /** Id of the table column that this field fills. */
  tableColumnId: int32,
  dataBound: bool,
  rowNumbers: bool,
  fillFormulas: bool,
  clipped: bool,
}) {}

export class QueryTableRefresh extends record({
  nextId: int32,
  minimumVersion: int32,
  unboundColumnsLeft: int32,
  unboundColumnsRight: int32,
  preserveSortFilterLayout: bool,
  fieldIdWrapped: bool,
  headersInLastRefresh: bool,
  sortState: nested(SortState),
  queryTableFields: list(nested(QueryTableField)),
  /** Names of fields that the user has removed. */
  queryTableDeletedFields: list(string),
}) {}

/** Data source of a table. It is kept and written back, but no data is fetched. */
export class QueryTable extends record({
  name: string,
  connectionId: int32,
  headers: bool,
  rowNumbers: bool,
  disableRefresh: bool,
  backgroundRefresh: bool,
  firstBackgroundRefresh: bool,
  refreshOnLoad: bool,
  growShrinkType: enumeration(GrowShrinkType),
  fillFormulas: bool,
  removeDataOnSave: bool,
  disableEdit: bool,
  preserveFormatting: bool,
  adjustColumnWidth: bool,
  intermediate: bool,
  autoFormatId: int32,
  applyNumberFormats: bool,
  applyBorderFormats: bool,
  applyFontFormats: bool,
  applyPatternFormats: bool,
  applyAlignmentFormats: bool,
  applyWidthHeightFormats: bool,
  queryTableRefresh: nested(QueryTableRefresh),
}) {}
