/** Finds the filters and tables of a sheet, by their names, their cells and the buttons in their header cells. */
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { sheetSeams } from '../sheet-seams'
import type { NamedSheetView } from '../sheet-views/named-sheet-view'
import type { TablePart } from '../tables/table-part'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import type { FilterColumn } from './filter-column'
import type { RowSet } from './row-set'

/** A table, or what the sheet filters besides its tables. */
export interface FilterOwner {
  /** Undefined for the filter that belongs to no table. */
  readonly table: Readonly<TablePart> | undefined
  /** All of it: with the header row, and with the totals row of a table. */
  readonly ref: CellRectangle
  /** As the named view in force has it. Undefined for a table without buttons. */
  readonly filter: Readonly<AutoFilterModel> | undefined
}

interface FilterState {
  readonly isApplied: boolean
  readonly hasFilter: boolean
  readonly hasSlicer: boolean
}

interface FoundFilter {
  readonly filter: FilterOwner | null
  /** The place of the column's settings in the list of the filter; null when it has none. */
  readonly index: number | null
  readonly range: CellRectangle | undefined
  readonly columnId: number | null
  readonly columnOffset: number | null
}

/** A block of rows or columns that came, or with a negative offset went, while changes wait to be sent. */
export interface PendingShift {
  readonly range: CellRectangle
  readonly offset: number
}

/** The cell of a button; undefined for an id that names none. Behind the cell an id may say more: "B2af0". */
export function cellOfButton(cellId: string): CellRectangle | undefined {
  const cell = CellRectangle.fromA1(cellId.split('af', 1)[0] ?? '')
  return cell?.isOneCell() ? cell : undefined
}

export class AutoFilterManager {
  private readonly sheet: Worksheet
  /** Since changes wait to be sent. */
  rowShifts: readonly PendingShift[] = []
  columnShifts: readonly PendingShift[] = []

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  /** Those that are hidden without the named view in force; undefined while there is none. */
  baseRows: RowSet | undefined

  rememberShift(range: CellRectangle, { rows, columns }: CellOffset): void {
    if (rows !== 0) this.rowShifts = [...this.rowShifts, { range, offset: rows }]
    else this.columnShifts = [...this.columnShifts, { range, offset: columns }]
  }

  /** The changes were sent. */
  forgetShifts(): void {
    this.rowShifts = []
    this.columnShifts = []
  }

  /** The filter of the sheet first, then the tables. */
  get owners(): readonly FilterOwner[] {
    const { tables } = this.sheet
    const own = this.sheetFilter
    const ofTables = tables.flatMap(table => this.ownerOf(table) ?? [])
    return own ? [own, ...ofTables] : ofTables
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

  /** With the columns that the named view in force has for it. */
  private inForce(
    filter: Readonly<AutoFilterModel> | undefined,
    tableName: string | undefined,
  ): Readonly<AutoFilterModel> | undefined {
    const view = activeView(this.sheet)
    if (!filter || !view) return filter
    const kept = view.filters?.find(each => isSameName(each.tableName, tableName))
    const filterColumns = kept?.columnFilters?.flatMap(({ filter: column }) => column ?? [])
    return Object.assign(filter.copy(), { filterColumns })
  }

  /** Without a name, the sheet's own filter. */
  findByName(displayName: string | undefined): FilterOwner | undefined {
    if (!displayName) return this.sheetFilter
    const table = this.sheet.tables.find(({ name }) => isSameName(name, displayName))
    return table && this.ownerOf(table)
  }

  /** The filter that has all of the cells; a table before the sheet's own. */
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

  /** The filter with the button of the id, or without an id the one that has the range. */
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
   * The column that the button of a column filters. Over merged header cells, the last one has the button, which filters the first
   * of the columns whose buttons it has swallowed. `isButton`: otherwise the first column of the merged area is asked for.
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

/** The named view in force. */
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

/** Without a name, the filter that belongs to no table is meant. */
export function isSameName(one: string | undefined, other: string | undefined): boolean {
  return (one ?? '').toLowerCase() === (other ?? '').toLowerCase()
}
