/**
 * Changes tables and the filter of a sheet. Changes are recorded for undo, and formulas that refer to a table are
 * updated.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { nested, record } from '../../../common/base/records/records'
import { hasSameItems } from '../../../common/base/same-items'
import { CellRectangle, compareCells } from '../cell-rectangle'
import { setValueData } from '../cells/cell-values'
import { CellValueData } from '../cells/cell-value'
import { getValueData } from '../cells/cell-changes'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { AutoFilterModel } from '../filters/auto-filter'
import type { SortState } from '../filters/sort-state'
import { ZylCH } from '../history/change-kinds'
import { moveRange } from '../history/data-transforms'
import type { QueryTable } from '../query-table'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { headerText, keyOf, makeUniqueColumnName, uniqueNameFromHeader } from './table-column-names'
import { TableColumn, TablePart } from './table-part'

/** A table before and after a change. `from` is undefined for a new table, `to` for a removed one. */
export class TableChangeData extends record({ from: nested(TablePart), to: nested(TablePart) }) {
  reverse(): TableChangeData {
    return new TableChangeData({ from: this.to, to: this.from })
  }

  transform(sheetId: string, places: PlaceMap): TableChangeData {
    const move = (range: CellRectangle): CellRectangle => moveRange(range, sheetId, places)
    const moved = new TableChangeData({
      from: this.from && withMovedRanges(this.from, move),
      to: this.to && withMovedRanges(this.to, move),
    })
    return moved.isEqual(this) ? this : moved
  }
}

/** The filter of a sheet that belongs to no table, before and after a change. */
export class SheetFilterData extends record({ from: nested(AutoFilterModel), to: nested(AutoFilterModel) }) {
  reverse(): SheetFilterData {
    return new SheetFilterData({ from: this.to, to: this.from })
  }

  transform(sheetId: string, places: PlaceMap): SheetFilterData {
    const move = (range: CellRectangle): CellRectangle => moveRange(range, sheetId, places)
    const moved = new SheetFilterData({
      from: this.from && withMovedFilter(this.from, move),
      to: this.to && withMovedFilter(this.to, move),
    })
    return moved.isEqual(this) ? this : moved
  }
}

type MoveRange = (range: CellRectangle) => CellRectangle

/** Returns the table with all its ranges moved. */
export function withMovedRanges(table: Readonly<TablePart>, move: MoveRange): TablePart {
  const moved = table.copy()
  moved.ref = table.ref && move(table.ref)
  moved.autoFilter = table.autoFilter && withMovedFilter(table.autoFilter, move)
  moved.sortState = table.sortState && withMovedSort(table.sortState, move)
  return moved
}

export function withMovedFilter(filter: Readonly<AutoFilterModel>, move: MoveRange): AutoFilterModel {
  const moved = filter.copy()
  moved.ref = filter.ref && move(filter.ref)
  moved.sortState = filter.sortState && withMovedSort(filter.sortState, move)
  return moved
}

function withMovedSort(state: Readonly<SortState>, move: MoveRange): SortState {
  const moved = state.copy()
  moved.ref = state.ref && move(state.ref)
  moved.sortConditions = state.sortConditions?.map(condition => {
    const copy = condition.copy()
    copy.ref = condition.ref && move(condition.ref)
    return copy
  })
  return moved
}

// Recorded changes

interface TableRemoval {
  /**
   * Whether the cells were deleted or overwritten, and the table is already removed. Otherwise the cells stay and the
   * table is removed afterwards.
   */
  readonly areCellsRemoved: boolean
}
type RemovalFollower = (sheet: Worksheet, table: Readonly<TablePart>, removal: TableRemoval) => void

const removalFollowers: RemovalFollower[] = []

/**
 * Registers a function that is called when a table is removed, for example to remove its slicers. Its own changes must
 * be recorded, because they belong to the same undo step.
 */
export function onTableRemoved(follow: RemovalFollower): void {
  removalFollowers.push(follow)
}

export function tellOfRemovedTable(sheet: Worksheet, table: Readonly<TablePart>, removal: TableRemoval): void {
  for (const follow of removalFollowers) follow(sheet, table, removal)
}

type GrowthFollower = (sheet: Worksheet, before: CellRectangle, after: CellRectangle) => void

const growthFollowers: GrowthFollower[] = []

/**
 * Registers a function that is called when rows or columns were added to or removed from a table or pivot table without
 * moving cells, for example to extend charts. It gets the data range before and after, and must record its own changes.
 */
export function onTableResized(follow: GrowthFollower): void {
  growthFollowers.push(follow)
}

export function tellOfResizedTable(sheet: Worksheet, before: CellRectangle, after: CellRectangle): void {
  for (const follow of growthFollowers) follow(sheet, before, after)
}

type ChangeFollower = (workbook: Workbook, from: Readonly<TablePart>, to: Readonly<TablePart>) => void

const changeFollowers: ChangeFollower[] = []

/**
 * Registers a function that updates names of tables or columns outside of formulas. It is called for every changed
 * table, also in undo and redo, and must not record anything.
 */
export function onTableChanged(follow: ChangeFollower): void {
  changeFollowers.push(follow)
}

/** Adds, changes or removes a table. Its cells stay as they are. */
export function replaceTable(
  sheet: Worksheet,
  from: Readonly<TablePart> | undefined,
  to: Readonly<TablePart> | undefined,
): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    if (from && !to) tellOfRemovedTable(sheet, from, { areCellsRemoved: false })
    applyTable(sheet, from, to)
    const data = new TableChangeData({ from, to })
    history.addChange(ZylCH.AutoFilter.TableChanged, sheet.id, to?.ref ?? from?.ref, data)
  })
}

export function replaceSheetFilter(sheet: Worksheet, to: Readonly<AutoFilterModel> | undefined): void {
  const { history } = sheet.workbook
  const from = sheet.autoFilter
  history.runAction(ActionDescription.Unnamed, () => {
    applySheetFilter(sheet, to)
    history.addChange(ZylCH.AutoFilter.SheetFilterChanged, sheet.id, undefined, new SheetFilterData({ from, to }))
  })
}

/**
 * Adds, replaces or removes a table without recording it, and updates the formulas that read it. The old table is found
 * by the name of `from`. `whenRecorded` can delay the step that changes formula texts until earlier changes are
 * recorded.
 */
export function applyTable(
  sheet: Worksheet,
  from: Readonly<TablePart> | undefined,
  to: Readonly<TablePart> | undefined,
  whenRecorded: (step: () => void) => void = step => step(),
): void {
  const old = from && sheet.tables.find(({ name }) => keyOf(name) === keyOf(from.name))
  const others = sheet.tables.filter(table => table !== old)
  // Formulas must get the new name in redo and for other users' changes too.
  if (old && to && old.name !== to.name) sheet.workbook.dependencyGraph.notifyTableRename(old.name, to.name)
  sheet.tables = to ? [...others, to.share()].sort(compareTables) : others
  sheet.outdateFormats()
  if (old && to) for (const follow of changeFollowers) follow(sheet.workbook, old, to)
  const { tableCallbacks } = sheet.workbook
  if (old?.name !== to?.name) sheet.workbook.outdateSnapshot()
  if (old && to && old.name === to.name) whenRecorded(() => tellOfColumns(sheet, old, to))
  for (const name of new Set([old?.name, to?.name])) if (name !== undefined) tableCallbacks.changeRefTablePart({ name })
  tableCallbacks.onFilterInfo()
}

export function compareTables({ ref: one }: Readonly<TablePart>, { ref: other }: Readonly<TablePart>): number {
  return one && other ? compareCells(one, other) : Number(!one) - Number(!other)
}

function tellOfColumns({ workbook }: Worksheet, from: Readonly<TablePart>, to: Readonly<TablePart>): void {
  const before = (from.columns ?? []).map(({ name = '' }) => name)
  const after = (to.columns ?? []).map(({ name = '' }) => name)
  if (hasSameItems(before, after)) return
  const isRenamed =
    before.length === after.length &&
    before.every((name, i) => name === after[i] || (!after.includes(name) && !before.includes(after[i]!)))
  if (isRenamed) workbook.tableCallbacks.changeColumnTablePart({ name: to.name })
  else
    workbook.tableCallbacks.deleteColumnTablePart(
      to.name,
      before.filter(name => !after.includes(name)),
    )
}

export function applySheetFilter(sheet: Worksheet, filter: Readonly<AutoFilterModel> | undefined): void {
  sheet.autoFilter = filter?.share()
  sheet.workbook.tableCallbacks.onFilterInfo()
}

// Ranges and columns

/**
 * Changes the range of a table. Remaining columns keep their settings, and new ones are named by their header cells.
 * Cells of the old totals row keep their values but not their formulas.
 */
export function changeTableRange(sheet: Worksheet, table: Readonly<TablePart>, range: CellRectangle): void {
  const { ref } = table
  if (!ref || ref.isEqual(range)) return
  const changed = withRange(table, range)
  changed.columns = columnsFor(sheet, table, range)
  changed.queryTable = queryTableFor(changed)
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    replaceTable(sheet, table, changed)
    // The cells are no longer part of the totals row now. Before, their values would have become texts.
    if (table.hasTotalsRow && ref.r2 !== range.r2)
      dropFormulas(sheet, new CellRectangle(ref.c1, ref.r2, ref.c2, ref.r2))
  })
}

/**
 * Returns the table with another range. Its filter covers everything except the totals row and keeps the conditions of
 * the remaining columns.
 */
export function withRange(table: Readonly<TablePart>, range: CellRectangle): TablePart {
  const changed = table.copy()
  changed.ref = range
  if (!table.autoFilter) return changed
  const filter = table.autoFilter.copy()
  const moved = (table.ref?.c1 ?? range.c1) - range.c1
  filter.ref = changed.filterRange
  if (moved !== 0 || range.width < (table.ref?.width ?? 0)) {
    filter.filterColumns = filter.filterColumns?.flatMap(column => {
      const colId = (column.colId ?? 0) + moved
      return colId >= 0 && colId < range.width ? Object.assign(column.copy(), { colId }) : []
    })
  }
  changed.autoFilter = filter
  return changed
}

/**
 * Returns the columns for a new range. New columns are named by their header cells. In a table without a header row
 * these are the cells above it, if there is a row.
 */
function columnsFor(sheet: Worksheet, table: Readonly<TablePart>, range: CellRectangle): Readonly<TableColumn>[] {
  const { ref, columns = [] } = table
  const stays = ref?.intersects(range) ?? false
  const headerRow = range.r1 - Number(!table.hasHeaderRow)
  const columnIndexes = Array.from({ length: range.width }, (_, i) => range.c1 + i)
  const found = columnIndexes.map(column => (stays ? columns[column - ref!.c1] : undefined))
  const known = [...columns]
  const name = (columnName: string): TableColumn => {
    const column = new TableColumn({ name: columnName })
    known.push(column)
    return column
  }
  const named = found.map((column, i) => {
    const text = column || headerRow < 0 ? '' : sheet.visitCell(headerRow, columnIndexes[i]!, headerText)
    return column ?? (text === '' ? undefined : name(uniqueNameFromHeader(text, known)))
  })
  return named.map(column => column ?? name(makeUniqueColumnName(known)))
}

/**
 * Returns the table without the sheet columns `first` to `last`, or undefined if no column is left. The range stays the
 * same.
 */
export function withoutColumns(table: Readonly<TablePart>, first: number, last: number): TablePart | undefined {
  const { ref, columns = [] } = table
  if (!ref) return undefined
  const from = Math.max(first, ref.c1)
  const count = Math.min(last, ref.c2) - from + 1
  if (count >= ref.width) return undefined
  const changed = table.copy()
  if (count <= 0) return changed
  changed.columns = columns.toSpliced(from - ref.c1, count)
  changed.queryTable = queryTableFor(changed)
  return changed
}

/**
 * Returns the query table without the fields of deleted columns. It keeps their names so that the query leaves them
 * out.
 */
function queryTableFor({ queryTable, columns = [] }: Readonly<TablePart>): Readonly<QueryTable> | undefined {
  const refresh = queryTable?.queryTableRefresh
  const fields = refresh?.queryTableFields
  if (!queryTable || !refresh || !fields) return queryTable
  const used = new Set(columns.map(({ queryTableFieldId }) => queryTableFieldId))
  const keptFields = fields.filter(({ id }) => used.has(id))
  if (keptFields.length === fields.length) return queryTable
  const deleted = fields.flatMap(({ id, name }) => (used.has(id) || name === undefined ? [] : [name]))
  const queryTableRefresh = Object.assign(refresh.copy(), {
    queryTableFields: keptFields,
    queryTableDeletedFields: [...(refresh.queryTableDeletedFields ?? []), ...deleted],
  })
  return Object.assign(queryTable.copy(), { queryTableRefresh })
}

function dropFormulas(sheet: Worksheet, range: CellRectangle): void {
  sheet.visitExistingCells(range, cell => {
    if (cell.formula) setValueData(cell, new CellValueData(getValueData(cell).value))
  })
}
