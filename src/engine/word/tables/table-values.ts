/*
 * Gathers what a table and its target cells have in common into one snapshot; row and cell records
 * are intersected, and the result is undefined if there is no row or cell to read.
 */
import type { FieldRecord } from '../../common/base/records/records'
import type { CTableCellProps } from '../text/props/cell-props'
import type { CTableRowProps } from '../text/props/row-props'
import type { CTableProps } from '../text/props/table-props'
import { targetCells } from './selected-cells'
import type { Table } from './table'
import { getCellProps, getRowProps, getTableProps } from './table-formatting'
import type { CTableLook } from './table-look'

/** Table properties that the app's screens show. Those that differ between the selected rows or cells are undefined. */
interface TableValues {
  readonly table: Readonly<CTableProps>
  readonly row: Readonly<CTableRowProps>
  readonly cell: Readonly<CTableCellProps>
  /** Id of the table's style. */
  readonly style: string | undefined
  readonly look: Readonly<CTableLook>
  readonly isFloating: boolean
}

export function getTableValues(table: Table): TableValues | undefined {
  const cells = targetCells(table)
  // The Set counts a row once, however many of its cells are targets, and cells without a row drop
  // out.
  const row = commonOf([...new Set(cells.flatMap(cell => cell.row ?? []))].map(getRowProps))
  const cell = commonOf(cells.map(getCellProps))
  const { styleId: style, look, isFloating } = table
  return row && cell && { table: getTableProps(table), row, cell, style, look, isFloating }
}

/**
 * Intersects a copy, because the first record may be shared and must not change. The Set skips
 * repeated references to one record.
 */
function commonOf<Props extends FieldRecord>(records: readonly Props[]): Props | undefined {
  const [first, ...others] = new Set(records)
  const common = first?.copy()
  for (const other of others) common?.intersect(other)
  return common
}
