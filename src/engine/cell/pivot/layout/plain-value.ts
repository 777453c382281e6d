import { type CellValue, emptyValue } from '../../model/cells/cell-value'
import type { AxisLine } from './axis-items'
import type { PivotLayout } from './update-layout'

/** Members on an axis, and the function that was chosen for them. */
export type LineValue = Pick<AxisLine, 'node' | 'code'>

/** What the data field comes to in the line and the column; undefined when no record has their members. */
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
