import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import type { Worksheet } from '../worksheet'

/**
 * Whether the first row looks like a header. This is so if the type of value in a column differs from that in the
 * second row, or if all values in the first row are emphasized and none in the second.
 */
export function detectHeaderRow(sheet: Worksheet, { r1, c1, c2, height }: CellRectangle): boolean {
  if (height < 2) return false
  const { skipsHiddenRows } = sheet
  sheet.skipsHiddenRows = false
  try {
    const types = new Map<number, CellValueType>()
    let isDistinct = true
    const isDifferent = sheet.visitExistingCells(new CellRectangle(c1, r1, c2, r1 + 1), (cell, row, column) => {
      const { valueType } = cell
      if (valueType === CellValueType.Empty) return undefined
      if (row === r1) types.set(column, valueType)
      if (isEmphasized(cell) !== (row === r1)) isDistinct = false
      return row > r1 && (types.get(column) ?? valueType) !== valueType ? true : undefined
    })
    return isDifferent ?? (isDistinct && types.size > 0)
  } finally {
    sheet.skipsHiddenRows = skipsHiddenRows
  }
}

function isEmphasized({ format }: CellAccess): boolean {
  return format?.font?.bold === true || format?.fill?.hasVisibleFill() === true
}
