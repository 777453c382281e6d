import { type CellValue, emptyValue } from '../../model/cells/cell-value'
import type { AxisLine } from './axis-items'
import type { PivotLayout } from './update-layout'

/** Node of a line or column, and the subtotal function that replaces that of the data field. */
export type LineValue = Pick<AxisLine, 'node' | 'code'>

/**
 * Returns the value of a data field in a line and column, or undefined if no record has the members of both. The value
 * is empty where subtotals with two different functions meet.
 */
export function plainValue(
  { tree }: PivotLayout,
  dataField: number,
  row: LineValue,
  column: LineValue,
): CellValue | undefined {
  if (row.node === undefined || column.node === undefined) return undefined
  if (row.code !== undefined && column.code !== undefined && row.code !== column.code) return emptyValue
  return tree.valueAt(dataField, row.node, column.node, row.code ?? column.code)
}
