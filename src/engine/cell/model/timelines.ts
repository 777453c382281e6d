import { bool, int32, list, nested, record, string, uint32 } from '../../common/base/records/records'
import { AutoFilterModel } from './filters/auto-filter'

/** The slider on a sheet that filters pivot tables by dates. */
export class Timeline extends record({
  name: string,
  caption: string,
  uid: string,
  scrollPosition: string,
  /** The name of its `TimelineCache`. */
  cache: string,
  selectionLevel: int32,
  level: int32,
  showHeader: bool,
  showSelectionLabel: bool,
  showTimeLevel: bool,
  showHorizontalScrollbar: bool,
  style: int32,
}) {}

/** Dates as files have them. */
export class TimelineRange extends record({ startDate: string, endDate: string }) {}

export class TimelineState extends record({
  name: string,
  singleRangeFilterState: bool,
  pivotCacheId: uint32,
  minimalRefreshVersion: uint32,
  lastRefreshVersion: uint32,
  filterType: string,
  selection: nested(TimelineRange),
  bounds: nested(TimelineRange),
}) {}

export class TimelinePivotFilter extends record({
  name: string,
  description: string,
  useWholeDay: bool,
  id: uint32,
  fld: uint32,
  autoFilter: nested(AutoFilterModel),
}) {}

/** A pivot table that a timeline filters; `tabId` is the file's number of its sheet. */
export class TimelinePivotTable extends record({ name: string, tabId: uint32 }) {}

/** What timelines on any sheet show and filter. */
export class TimelineCache extends record({
  name: string,
  sourceName: string,
  uid: string,
  pivotTables: list(nested(TimelinePivotTable)),
  pivotFilter: nested(TimelinePivotFilter),
  state: nested(TimelineState),
}) {}
