/** Selects parts of tables, and checks which changes of tables the selection allows. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import { findTableOf } from '../../model/filters/table-structure'
import type { TablePart } from '../../model/tables/table-part'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'

export type TablePartKind = 'all' | 'data' | 'row' | 'column' | 'columnData'

interface Span {
  readonly first: number
  readonly last: number
}

const rowsOf = ({ r1, r2 }: CellRectangle): Span => ({ first: r1, last: r2 })
const columnsOf = ({ c1, c2 }: CellRectangle): Span => ({ first: c1, last: c2 })
const isSame = (one: Span, other: Span): boolean => one.first === other.first && one.last === other.last
const clipped = ({ first, last }: Span, limit: Span): Span => ({
  first: Math.max(first, limit.first),
  last: Math.min(last, limit.last),
})

/**
 * Selects a part of a table. `row` or `column` is given if it was touched: when it is touched again, the next larger
 * part is selected. Returns false if there is no such table.
 */
export function selectTablePart(
  view: SheetGridView,
  tableName: string,
  kind: TablePartKind,
  row?: number,
  column?: number,
): boolean {
  const { model } = view
  const table = findTableOf(model, tableName)
  const { ref: whole, dataRange: data } = table ?? {}
  if (!whole || !data) return false
  const selected = model.selection.activeRange
  let rows = row === undefined ? rowsOf(selected) : { first: row, last: row }
  let columns = column === undefined ? columnsOf(selected) : { first: column, last: column }
  switch (kind) {
    case 'all':
      ;[rows, columns] = [rowsOf(whole), columnsOf(whole)]
      break
    case 'data':
      rows = row !== undefined && selected.isEqual(data) ? rowsOf(whole) : rowsOf(data)
      columns = row === undefined ? clipped(columnsOf(selected), columnsOf(whole)) : columnsOf(data)
      break
    case 'row':
      columns = columnsOf(whole)
      if (row === undefined) rows = clipped(rows, rowsOf(whole))
      break
    case 'column':
      rows = rowsOf(whole)
      if (column === undefined) columns = clipped(columns, columnsOf(whole))
      break
    case 'columnData':
      rows = rowsOf(data)
      if (row !== undefined && isSame(columnsOf(selected), columns) && isSame(rowsOf(selected), rowsOf(data))) {
        rows = rowsOf(whole)
      }
  }
  if (rows.first > rows.last || columns.first > columns.last) return false
  setSelection(view, new CellRectangle(columns.first, rows.first, columns.last, rows.last))
  return true
}

/**
 * Extends the selection from a header cell to its column. If the selection contains a whole table, it is reduced to the
 * table.
 */
export function selectTableAround(view: SheetGridView, range: CellRectangle): void {
  const { tables } = view.model
  const { c1, r1 } = range
  if (range.isOneCell()) {
    const table = tables.find(({ ref, hasHeaderRow }) => hasHeaderRow && ref?.containsCell(r1, c1) && ref.r1 === r1)
    const column = table?.ref && new CellRectangle(c1, r1, c1, table.ref.r2)
    if (column && !column.isEqual(range)) setSelection(view, column)
    return
  }
  const ref = tables.find(table => table.ref?.intersects(range))?.ref
  if (ref && range.contains(ref)) setSelection(view, ref)
}

/**
 * Whether the range contains only whole tables or overlaps just one table, and `filtered` doesn't cut the filter of the
 * sheet. Otherwise an error is reported. If `skipsFilter` is true, the filter is not checked.
 */
export function checkTablesOverlap(
  { model, bookView }: SheetGridView,
  range: CellRectangle,
  filtered: CellRectangle,
  skipsFilter = false,
): boolean {
  const { DataRangeError, SheetFilterOverlapError } = c_oZylError.ID
  const refuse = (error: ErrorId): false => {
    bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
    return false
  }
  const met = model.tables.flatMap(({ ref }) => (ref?.intersects(range) ? ref : []))
  const cut = met.filter(ref => !range.contains(ref)).length
  if ((cut > 0 && cut < met.length) || cut > 1) return refuse(DataRangeError)
  const filterRange = model.autoFilter?.ref
  const isInConflict =
    filterRange?.intersects(filtered) && !filterRange.isEqual(range) && !filtered.contains(filterRange)
  return skipsFilter || !isInConflict || refuse(SheetFilterOverlapError)
}

// Allowed changes of rows and columns

export interface TableEditOptions {
  readonly rowAboveAllowed: boolean
  readonly rowBelowAllowed: boolean
  readonly columnLeftAllowed: boolean
  readonly columnRightAllowed: boolean
  readonly rowDeleteAllowed: boolean
  readonly columnDeleteAllowed: boolean
  readonly tableDeleteAllowed: boolean
}

/** Returns the changes that the selection allows. Undefined for a table without cells. */
export function fillTableEditOptions(
  { model }: SheetGridView,
  { ref, dataRange, hasHeaderRow, hasTotalsRow }: Readonly<TablePart>,
): TableEditOptions | undefined {
  if (!ref || !dataRange) return undefined
  const { selection } = model
  const { activeRange: selected, activeCell } = selection
  const isInside = selection.isSingleRange() && ref.contains(selected)
  const hasHeader = selected.r1 <= ref.r1 && hasHeaderRow
  const isLastDataRow = (hasHeaderRow || hasTotalsRow) && dataRange.height === 1
  const isOnlyDataRow = isLastDataRow && selected.r1 === dataRange.r1 && selected.r2 === dataRange.r2
  const areAllRows = isSame(rowsOf(selected), rowsOf(ref))
  return {
    rowBelowAllowed: isInside && activeCell.row === dataRange.r2,
    columnRightAllowed: isInside && activeCell.column === ref.c2 && sharedFilteringMode.isOn,
    columnLeftAllowed: isInside && sharedFilteringMode.isOn,
    rowAboveAllowed: isInside && !hasHeader,
    rowDeleteAllowed: areAllRows || (isInside && !isOnlyDataRow && !hasHeader),
    columnDeleteAllowed: sharedFilteringMode.isOn,
    tableDeleteAllowed: true,
  }
}
