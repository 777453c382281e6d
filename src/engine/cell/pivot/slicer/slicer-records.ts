/** Slicers: panels of buttons that filter a column of a table, or a field of pivot tables. They never change: others take their places. */
import { bool, byte, int32, list, nested, record, string, uint32 } from '../../../common/base/records/records'

/** The height of a button that nobody has set, in EMU. */
export const usualRowHeight = 241_300

export const SlicerSortOrder = { ascending: 0, descending: 1 } as const

/** What becomes of the buttons of items that the filters of other columns leave out. */
export const CrossFilter = { none: 0, withDataFirst: 1, marked: 2 } as const

/** A column of a table, by their names. */
export class TableSlicerCache extends record({
  table: string,
  column: string,
  sortOrder: byte,
  customListSort: bool,
  crossFilter: byte,
}) {}

/** A pivot table that is filtered. */
export class SlicedPivotTable extends record({ sheetId: string, name: string }) {}

/** An item of a pivot field: its place among the shared items, whether it is selected, and that no record has it. */
export class TabularItem extends record({ x: int32, s: bool, nd: bool }) {}

export class TabularData extends record({
  /** See `findCacheOfSlicers`. */
  pivotCacheId: uint32,
  sortOrder: byte,
  customListSort: bool,
  showMissing: bool,
  crossFilter: byte,
  items: list(nested(TabularItem)),
}) {}

// What comes from cubes is kept, and nobody can change it

class OlapItem extends record({ n: string, c: string, nd: bool, parents: list(string) }) {}
class OlapRange extends record({ startItem: int32, items: list(nested(OlapItem)) }) {}
class OlapLevel extends record({
  uniqueName: string,
  sourceCaption: string,
  count: int32,
  sortOrder: byte,
  crossFilter: byte,
  ranges: list(nested(OlapRange)),
}) {}
class OlapSelection extends record({ n: string, parents: list(string) }) {}
class OlapSelections extends record({ count: int32, selections: list(nested(OlapSelection)) }) {}
class OlapData extends record({
  pivotCacheId: uint32,
  levels: list(nested(OlapLevel)),
  selections: nested(OlapSelections),
}) {}

export const olapRecords = { OlapItem, OlapRange, OlapLevel, OlapSelection, OlapSelections, OlapData }

interface SlicerOptions {
  readonly isDescending: boolean
  /** Months and weekdays stand in their own order. */
  readonly usesLists: boolean
  /** See `CrossFilter`; none while items without data are hidden. */
  readonly crossFilter: number
}

/** What one or more slicers filter, and by what. */
export class SlicerCacheInfo extends record({
  /** No other cache or defined name of the workbook has it. */
  name: string,
  uid: string,
  /** The column, or the field of the pivot cache. */
  sourceName: string,
  tableCache: nested(TableSlicerCache),
  pivotTables: list(nested(SlicedPivotTable)),
  tabular: nested(TabularData),
  olap: nested(OlapData),
  /** Names of levels. Wherever there is a list, even an empty one, items without data are hidden. */
  hideList: list(string),
}) {
  /** How the buttons stand. */
  get options(): SlicerOptions {
    const { sortOrder, customListSort, crossFilter } = this.tableCache ?? this.tabular ?? {}
    return {
      isDescending: sortOrder === SlicerSortOrder.descending,
      usesLists: customListSort ?? true,
      crossFilter: this.hideList ? CrossFilter.none : (crossFilter ?? CrossFilter.withDataFirst),
    }
  }
}

/** How a panel looks. */
export const panelFields = {
  caption: string,
  startItem: int32,
  columnCount: int32,
  showCaption: bool,
  level: int32,
  style: string,
  lockedPosition: bool,
  /** Of the buttons, in EMU. */
  rowHeight: int32,
} as const

/** One panel. */
export class SlicerInfo extends record({
  /** No other slicer of the workbook has it. Drawings name their slicer by it. */
  name: string,
  uid: string,
  /** The name of the cache, also of one that is missing. */
  cache: string,
  ...panelFields,
}) {}
