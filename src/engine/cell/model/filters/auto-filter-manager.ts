/** Finds the filters and tables of a sheet by name, by cell or by header button. */
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { sheetSeams } from '../sheet-seams'
import type { NamedSheetView } from '../sheet-views/named-sheet-view'
import type { TablePart } from '../tables/table-part'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import type { FilterColumn } from './filter-column'
import type { RowSet } from './row-set'

/** A table, or the filter of the sheet that belongs to no table. */
export interface FilterOwner {
  /** Undefined for the filter of the sheet itself. */
  readonly table: Readonly<TablePart> | undefined
  /** All cells, including the header row and the totals row of a table. */
  readonly ref: CellRectangle
  /** Filter with the columns of the active named view. Undefined for a table without filter buttons. */
  readonly filter: Readonly<AutoFilterModel> | undefined
}

interface FilterState {
  readonly isApplied: boolean
  readonly hasFilter: boolean
  readonly hasSlicer: boolean
}

interface FoundFilter {
  readonly filter: FilterOwner | null
  /** Index of the column's settings in `filterColumns`, or null if it has none. */
  readonly index: number | null
  readonly range: CellRectangle | undefined
  readonly columnId: number | null
  readonly columnOffset: number | null
}

/**
 * Inserted or deleted rows or columns whose change was not sent to other users yet. `offset` is negative if they were
 * deleted.
 */
export interface PendingShift {
  readonly range: CellRectangle
  readonly offset: number
}

/**
 * Returns the cell of a filter button, or undefined if `cellId` is invalid. The id can have a suffix after the cell
 * address: "B2af0".
 */
export function cellOfButton(cellId: string): CellRectangle | undefined {
  const cell = CellRectangle.fromA1(cellId.split('af', 1)[0] ?? '')
  return cell?.isOneCell() ? cell : undefined
}

export class AutoFilterManager {
  private readonly sheet: Worksheet
  /** Row changes that were not sent yet. */
  rowShifts: readonly PendingShift[] = []
  /** Column changes that were not sent yet. */
  columnShifts: readonly PendingShift[] = []

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  /** Rows that are hidden without the active named view. Undefined if no named view is active. */
  baseRows: RowSet | undefined

  rememberShift(range: CellRectangle, { rows, columns }: CellOffset): void {
    if (rows !== 0) this.rowShifts = [...this.rowShifts, { range, offset: rows }]
    else this.columnShifts = [...this.columnShifts, { range, offset: columns }]
  }

  /** Called when the pending changes were sent to other users. */
  forgetShifts(): void {
    this.rowShifts = []
    this.columnShifts = []
  }

  /** The filter of the sheet, followed by the tables. */
  get owners(): readonly FilterOwner[] {
    const { tables } = this.sheet
    const sheetFilter = this.sheetFilter
    const ofTables = tables.flatMap(table => this.ownerOf(table) ?? [])
    return sheetFilter ? [sheetFilter, ...ofTables] : ofTables
  }

  get sheetFilter(): FilterOwner | undefined {
    const { autoFilter } = this.sheet
    const { ref } = autoFilter ?? {}
    return ref && { table: undefined, ref, filter: this.inForce(autoFilter, undefined) }
  }

  private ownerOf(table: Readonly<TablePart>): FilterOwner | undefined {
    const { ref, autoFilter } = table
    return ref && { table, ref, filter: this.inForce(autoFilter, table.name) }
  }

  /** Returns the filter with the columns that the active named view has for it. */
  private inForce(
    filter: Readonly<AutoFilterModel> | undefined,
    tableName: string | undefined,
  ): Readonly<AutoFilterModel> | undefined {
    const view = activeView(this.sheet)
    if (!filter || !view) return filter
    const viewFilter = view.filters?.find(each => isSameName(each.tableName, tableName))
    const filterColumns = viewFilter?.columnFilters?.flatMap(({ filter: column }) => column ?? [])
    return Object.assign(filter.copy(), { filterColumns })
  }

  /** Returns the table with this name. Without a name, returns the filter of the sheet. */
  findByName(displayName: string | undefined): FilterOwner | undefined {
    if (!displayName) return this.sheetFilter
    const table = this.sheet.tables.find(({ name }) => isSameName(name, displayName))
    return table && this.ownerOf(table)
  }

  /** Returns the filter or table that contains all of the cells. Tables are preferred to the filter of the sheet. */
  findByRange(range: CellRectangle): FilterOwner | undefined {
    return this.owners.findLast(({ ref }) => ref.contains(range))
  }

  filterState(tableIndex: number): FilterState {
    const none = { isApplied: false, hasFilter: false, hasSlicer: false }
    const table = this.sheet.tables[tableIndex]
    const owner = tableIndex < 0 ? this.sheetFilter : table && this.ownerOf(table)
    if (!owner?.filter) return none
    const { filter } = owner
    const isApplied = filter.isApplied() || (owner.table !== undefined && (filter.filterColumns?.length ?? 0) > 0)
    const hasSlicer = owner.table !== undefined && sheetSeams.hasSlicers(this.sheet.workbook, owner.table)
    return { isApplied, hasFilter: true, hasSlicer }
  }

  /**
   * Returns the filter or table whose button has the id `cellId`. Without an id, returns the one that contains `range`.
   */
  findFilterByCellId(range: CellRectangle | undefined, cellId?: string): FoundFilter {
    const cells = cellId === undefined ? range : cellOfButton(cellId)
    const filter = cells && this.findByRange(cells)
    if (!filter) return { filter: null, index: null, range: cells, columnId: null, columnOffset: null }
    const columnOffset = cells.c1 - filter.ref.c1
    const columnId = this.filterColumnFor(filter, columnOffset, true)
    const index = filter.filter?.filterColumns?.findIndex(({ colId }) => colId === columnId) ?? -1
    return { filter, index: index < 0 ? null : index, range: cells, columnId, columnOffset }
  }

  /**
   * Returns the column that a header cell filters, as an offset from the first column of the filter. In merged header
   * cells, the last cell has the button, which filters the first of the columns that lost their buttons to it. If
   * `isButton` is false, returns the first column of the merged area.
   */
  filterColumnFor(owner: FilterOwner | undefined, offset: number, isButton: boolean): number | null {
    if (!owner) return null
    const { ref, table, filter } = owner
    const area = table ? undefined : this.sheet.getMergedArea(ref.r1, ref.c1 + offset)
    if (!area) return offset
    const first = Math.max(0, area.c1 - ref.c1)
    if (!isButton) return first
    if (offset === 0 || !isButtonHidden(filter, offset - 1)) return offset
    for (let column = offset - 1; column > first; column--) if (!isButtonHidden(filter, column)) return column + 1
    return isButtonHidden(filter, first) ? first : first + 1
  }
}

/** Returns the named view that is active on the sheet. */
export function activeView({ namedViews, activeNamedViewId }: Worksheet): Readonly<NamedSheetView> | undefined {
  return activeNamedViewId === undefined ? undefined : namedViews.find(({ id }) => id === activeNamedViewId)
}

export function columnWithId(
  filter: Readonly<AutoFilterModel> | undefined,
  columnId: number,
): Readonly<FilterColumn> | undefined {
  return filter?.filterColumns?.find(({ colId }) => colId === columnId)
}

export function isButtonHidden(filter: Readonly<AutoFilterModel> | undefined, columnId: number): boolean {
  return columnWithId(filter, columnId)?.showButton === false
}

/**
 * Whether two table names are the same, ignoring case. Undefined and an empty name both refer to the filter that
 * belongs to no table.
 */
export function isSameName(one: string | undefined, other: string | undefined): boolean {
  return (one ?? '').toLowerCase() === (other ?? '').toLowerCase()
}
