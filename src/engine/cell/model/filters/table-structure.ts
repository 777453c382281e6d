/** Inserts and deletes rows and columns of tables, and resizes tables. Cells beside the table don't move. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { shownParts } from '../lines/filtered-rows'
import { Range } from '../range/range'
import { clearRange } from '../range/range-clear'
import { deleteBlocks } from '../structure/block-deletion'
import { deleteCells, insertCells } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { hasArrayFormula } from '../structure/structure-checks'
import { changeTableRange, replaceTable, tellOfResizedTable } from '../tables/table-changes'
import { keyOf } from '../tables/table-column-names'
import type { TablePart } from '../tables/table-part'
import type { Worksheet } from '../worksheet'
import { reapplyFilter, showFilteredRows } from './filter-rows'
import { tableGrowth } from './filtering-mode'
import { removeFilter } from './filter-removal'
import { copyFormats, copyFormulas, fillInsertedRows } from './new-table-rows'
import { writeTableCells } from './totals-row'

export const TableChangeKind = {
  deleteColumns: 0,
  deleteRows: 1,
  columnLeft: 2,
  columnRight: 3,
  rowAbove: 4,
  rowBelow: 5,
  deleteTable: 6,
} as const
export type TableChangeKind = (typeof TableChangeKind)[keyof typeof TableChangeKind]

type Table = Readonly<TablePart>

export function findTableOf(sheet: Worksheet, name: string): Table | undefined {
  return sheet.tables.find(table => keyOf(table.name) === keyOf(name))
}

/**
 * Whether the cells are empty and belong to no table, filter, merged area or array formula. The contents of the cells
 * in `except` are ignored.
 */
export function isFree(sheet: Worksheet, range: CellRectangle, except?: CellRectangle): boolean {
  const { merges, autoFilter, tables } = sheet
  const isCovered = [autoFilter, ...tables].some(owner => owner?.ref?.intersects(range))
  if (isCovered || merges.meeting(range).length > 0 || hasArrayFormula(sheet, range)) return false
  const others = except ? range.difference(except) : [range]
  return !others.some(cells => sheet.hasContents(cells))
}

/**
 * Inserts or deletes rows or columns of a table at the selected cells, or deletes the table. If `isOutside` is true, a
 * new row is added above or below the whole table and becomes a part of it, unless the header or totals row is on that
 * side. Returns `No`, or an error if the change isn't possible. The caller then has to revert the action.
 */
export function changeTable(
  sheet: Worksheet,
  table: Table,
  kind: TableChangeKind,
  selected: CellRectangle,
  isOutside = false,
): ErrorId {
  const { No, DataRangeError } = c_oZylError.ID
  const { ref, dataRange } = table
  const cells = ref?.intersection(selected)
  if (!ref || !dataRange) return DataRangeError
  if (kind === TableChangeKind.deleteTable) {
    deleteTable(sheet, table, ref)
    return No
  }
  if (!cells) return DataRangeError
  const { c1, r1, c2, r2 } = ref
  switch (kind) {
    case TableChangeKind.deleteColumns:
      if (cells.width === ref.width) deleteTable(sheet, table, ref)
      else return deleteCells(sheet, new CellRectangle(cells.c1, r1, cells.c2, r2), 'left')
      return No
    case TableChangeKind.deleteRows: {
      const rows = dataRange.intersection(new CellRectangle(c1, cells.r1, c2, cells.r2))
      if (!rows) return DataRangeError
      // Rows that are hidden by a filter aren't deleted.
      return deleteBlocks(sheet, shownParts(sheet, rows))
    }
    case TableChangeKind.columnLeft:
    case TableChangeKind.columnRight: {
      const isRight = kind === TableChangeKind.columnRight
      const first = isRight ? cells.c2 + 1 : cells.c1
      const columns = new CellRectangle(first, r1, first + cells.width - 1, r2)
      if (columns.c2 > lastSheetColumn) return c_oZylError.ID.SheetEndError
      const error = insertCells(sheet, columns, 'right')
      if (error) return error
      // Cells that were inserted at the edge of the table don't belong to it yet.
      const moved = findTableOf(sheet, table.name)?.ref
      const whole = new CellRectangle(c1, r1, c2 + cells.width, r2)
      return moved?.isEqual(whole) ? No : growTable(sheet, table, whole)
    }
    case TableChangeKind.rowAbove:
    case TableChangeKind.rowBelow:
      return insertRow(sheet, table, kind === TableChangeKind.rowAbove, cells, isOutside)
  }
}

function insertRow(
  sheet: Worksheet,
  table: Table,
  isAbove: boolean,
  cells: CellRectangle,
  isOutside: boolean,
): ErrorId {
  const { c1, r1, c2, r2 } = table.ref!
  const { dataRange, hasHeaderRow, hasTotalsRow } = table
  const rowOf = (row: number): CellRectangle => new CellRectangle(c1, row, c2, row)
  // The header stays the first row, and the totals row stays the last one.
  const isBeyond = isOutside && !(isAbove ? hasHeaderRow : hasTotalsRow)
  if (!isBeyond) {
    const targetRow = isAbove ? cells.r1 : cells.r2 + 1
    const row = Math.max(dataRange!.r1, Math.min(targetRow, dataRange!.r2 + 1))
    const error = insertCells(sheet, rowOf(row), 'down')
    if (error) return error
    const moved = findTableOf(sheet, table.name)?.ref
    const whole = new CellRectangle(c1, r1, c2, r2 + 1)
    const refusal = moved?.isEqual(whole) ? error : growTable(sheet, table, whole)
    fillInsertedRows(sheet, rowOf(row))
    return refusal
  }
  const row = isAbove ? r1 - 1 : r2 + 1
  const isTaken = row >= 0 && row <= lastSheetRow && isFree(sheet, rowOf(row))
  if (isTaken) return growTable(sheet, table, table.ref!.union(rowOf(row)))
  const error = insertCells(sheet, rowOf(isAbove ? r1 : row), 'down')
  return error || growTable(sheet, table, new CellRectangle(c1, r1, c2, r2 + 1))
}

/**
 * Changes the range of a table. The names of new columns are written into the header. New rows get the formats of
 * their columns and, below the old rows, also the formulas. Returns `No`, or an error if the table doesn't exist.
 */
function growTable(sheet: Worksheet, { name }: Table, range: CellRectangle): ErrorId {
  const table = findTableOf(sheet, name)
  if (!table) return c_oZylError.ID.DataRangeError
  changeTableRange(sheet, table, range)
  const grown = findTableOf(sheet, name)
  if (grown?.hasHeaderRow && range.width > (table.ref?.width ?? 0)) writeTableCells(sheet, grown)
  const before = table.dataRange
  const after = grown?.dataRange
  if (before && after) {
    const { c1, r1, c2, r2 } = before
    if (after.r1 < r1) copyFormats(sheet, new CellRectangle(c1, after.r1, c2, r1 - 1), before)
    if (after.r2 > r2) {
      const rows = new CellRectangle(c1, r2 + 1, c2, after.r2)
      copyFormats(sheet, rows, before)
      copyFormulas(sheet, rows, after)
    }
    if (after.r2 !== r2 || after.c2 !== c2) tellOfResizedTable(sheet, before, after)
  }
  return c_oZylError.ID.No
}

/** Deletes a table and clears its cells. Other cells don't move. */
function deleteTable(sheet: Worksheet, table: Table, ref: CellRectangle): void {
  const owner = sheet.autoFilters.findByName(table.name)
  if (owner) removeFilter(sheet, owner)
  clearRange(new Range(sheet, ref), 'all')
}

/** Whether a row of the typed or pasted cells has contents. */
type RowTest = (row: number) => boolean

/**
 * Returns the table that `typed` extends, and its new range. This is a table whose right or lower edge touches the
 * typed cells, if the cells there are otherwise empty. Rows below a table extend it up to the first blank one. Returns
 * false if there is no such table.
 */
export function autoExpansionFor(
  sheet: Worksheet,
  typed: CellRectangle,
  isRowFilled: RowTest = row => sheet.hasContents(new CellRectangle(typed.c1, row, typed.c2, row)),
): { readonly name: string; readonly range: CellRectangle } | false {
  for (const { ref, name, hasTotalsRow } of sheet.tables) {
    if (!ref) continue
    const { c1, r1, c2, r2 } = ref
    const joins = (line: CellRectangle): boolean => isFree(sheet, line, typed)
    const columns = new CellRectangle(c2 + 1, r1, typed.c2, r2)
    if (typed.c1 === c2 + 1 && r1 <= typed.r1 && typed.r2 <= r2 && joins(columns)) {
      return { name, range: ref.union(columns) }
    }
    if (hasTotalsRow || typed.r1 !== r2 + 1 || typed.c1 < c1 || typed.c2 > c2) continue
    let last = r2
    while (last < typed.r2 && isRowFilled(last + 1)) last++
    const rows = new CellRectangle(c1, r2 + 1, c2, last)
    if (last > r2 && joins(rows)) return { name, range: ref.union(rows) }
  }
  return false
}

/** Returns the name of the table that contains all of the cells, or undefined. */
export type TableFinder = (cells: CellRectangle) => string | undefined

/** Returns a finder for the tables as they will be after cells were filled, which can extend a table. */
export function tablesAfterFilling(sheet: Worksheet, filled: CellRectangle, isRowFilled?: RowTest): TableFinder {
  const overlapped = sheet.tables.find(({ ref }) => ref?.intersects(filled))
  const added = overlapped?.ref ? filled.difference(overlapped.ref) : [filled]
  const mayGrow = tableGrowth.isOn && !sheet.isForbidden()
  const grown = mayGrow ? added.flatMap(cells => autoExpansionFor(sheet, cells, isRowFilled) || []) : []
  return cells =>
    sheet.tables.find(({ ref }) => ref?.contains(cells))?.name ?? grown.find(({ range }) => range.contains(cells))?.name
}

/**
 * Changes the range of a table and moves its totals row to the new last row. Returns `No`, or an error if nothing was
 * changed.
 */
export function resizeTable(sheet: Worksheet, table: Table, range: CellRectangle): ErrorId {
  const { ref, hasTotalsRow } = table
  const { No, DataRangeError } = c_oZylError.ID
  if (!ref) return DataRangeError
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (hasTotalsRow && range.r2 !== ref.r2) {
      const totals = new CellRectangle(ref.c1, ref.r2, ref.c2, ref.r2)
      const error = moveBlock(sheet, totals, { row: range.r2, column: ref.c1 })
      if (error !== No) return error
    }
    const error = growTable(sheet, findTableOf(sheet, table.name) ?? table, range)
    if (error !== No) return error
    if (hasTotalsRow) restoreTotals(sheet, table)
    if (table.autoFilter?.isApplied()) showLeftRows(sheet, ref, range)
    return No
  })
}

/** Restores the totals settings of the columns, which were lost when the totals cells moved. */
function restoreTotals(sheet: Worksheet, { name, columns: before = [] }: Table): void {
  const table = findTableOf(sheet, name)
  if (!table) return
  const columns = table.columns?.map(column => {
    const old = before.find(other => other.name === column.name)
    if (!old) return column
    const { totalsRowFunction, totalsRowFormula, totalsRowLabel } = old
    return Object.assign(column.copy(), { totalsRowFunction, totalsRowFormula, totalsRowLabel })
  })
  replaceTable(sheet, table, Object.assign(table.copy(), { columns }))
}

/** Shows rows that the filter has hidden because of cells that no longer belong to the table. */
function showLeftRows(sheet: Worksheet, before: CellRectangle, after: CellRectangle): void {
  if (after.r2 < before.r2) showFilteredRows(sheet, new CellRectangle(before.c1, after.r2 + 1, before.c2, before.r2))
  const filter = sheet.tables.find(({ ref }) => ref?.isEqual(after))?.autoFilter
  if (filter && after.c2 < before.c2) reapplyFilter(sheet, filter)
}
