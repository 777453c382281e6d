/**
 * Records of slicers, which are panels of buttons that filter a column of a table or a field of pivot tables. Records
 * are never changed in place, only replaced.
 */
import { bool, byte, int32, list, nested, record, string, uint32 } from '../../../common/base/records/records'

/** Default height of a button, in EMU. */
export const usualRowHeight = 241_300

export const SlicerSortOrder = { ascending: 0, descending: 1 } as const

/** Appearance and order of buttons whose items are excluded by other filters. */
export const CrossFilter = { none: 0, withDataFirst: 1, marked: 2 } as const

/** Source of a slicer that filters a table column. Table and column are given by their names. */
export class TableSlicerCache extends record({
  table: string,
  column: string,
  sortOrder: byte,
  customListSort: bool,
  crossFilter: byte,
}) {}

/** Reference to a pivot table that a slicer filters. */
export class SlicedPivotTable extends record({ sheetId: string, name: string }) {}

/**
 * An item of a pivot field in a slicer: its position among the shared items (`x`), whether it is selected (`s`), and
 * whether no pivot table has data for it (`nd`).
 */
export class TabularItem extends record({ x: int32, s: bool, nd: bool }) {}

export class TabularData extends record({
  /** Number of the pivot cache: see `findCacheOfSlicers`. */
  pivotCacheId: uint32,
  sortOrder: byte,
  customListSort: bool,
  showMissing: bool,
  crossFilter: byte,
  items: list(nested(TabularItem)),
}) {}

// Slicers for data cubes, which are preserved but can't be changed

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
  /** Whether custom lists, such as months and weekdays, are sorted in their own order instead of alphabetically. */
  readonly usesLists: boolean
  /** Value of `CrossFilter`. It is `none` if items without data are hidden. */
  readonly crossFilter: number
}

/** Source and settings that one or several slicers share. */
export class SlicerCacheInfo extends record({
  /** Name that no other cache or defined name of the workbook has. */
  name: string,
  uid: string,
  /** Name of the table column or pivot field. */
  sourceName: string,
  tableCache: nested(TableSlicerCache),
  pivotTables: list(nested(SlicedPivotTable)),
  tabular: nested(TabularData),
  olap: nested(OlapData),
  /** Names of levels. If there is a list, even an empty one, items without data are hidden. */
  hideList: list(string),
}) {
  /** Order and style of the buttons, with defaults for missing values. */
  get options(): SlicerOptions {
    const { sortOrder, customListSort, crossFilter } = this.tableCache ?? this.tabular ?? {}
    return {
      isDescending: sortOrder === SlicerSortOrder.descending,
      usesLists: customListSort ?? true,
      crossFilter: this.hideList ? CrossFilter.none : (crossFilter ?? CrossFilter.withDataFirst),
    }
  }
}

/** Fields that describe the appearance of a slicer panel. */
export const panelFields = {
  caption: string,
  startItem: int32,
  columnCount: int32,
  showCaption: bool,
  level: int32,
  style: string,
  lockedPosition: bool,
  /** Height of the buttons, in EMU. */
  rowHeight: int32,
} as const

/** A slicer panel. */
export class SlicerInfo extends record({
  /** Name that no other slicer of the workbook has. Drawings refer to their slicer by this name. */
  name: string,
  uid: string,
  /** Name of the slicer cache, which may be missing. */
  cache: string,
  ...panelFields,
}) {}
