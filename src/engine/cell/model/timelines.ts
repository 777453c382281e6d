import { bool, int32, list, nested, record, string, uint32 } from '../../common/base/records/records'
import { AutoFilterModel } from './filters/auto-filter'

/** A slider on a sheet that filters pivot tables by date. */
export class Timeline extends record({
  name: string,
  caption: string,
  uid: string,
  scrollPosition: string,
  /** Name of the `TimelineCache` that belongs to the timeline. */
  cache: string,
  selectionLevel: int32,
  level: int32,
  showHeader: bool,
  showSelectionLabel: bool,
  showTimeLevel: bool,
  showHorizontalScrollbar: bool,
  style: int32,
}) {}

/** A range of dates, in the text form of files. */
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

/** A pivot table that a timeline filters. `tabId` is the number of its sheet in the file. */
export class TimelinePivotTable extends record({ name: string, tabId: uint32 }) {}

/** Data source and current filter of timelines, which can be on any sheet. */
export class TimelineCache extends record({
  name: string,
  sourceName: string,
  uid: string,
  pivotTables: list(nested(TimelinePivotTable)),
  pivotFilter: nested(TimelinePivotFilter),
  state: nested(TimelineState),
}) {}
